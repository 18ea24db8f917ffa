#pragma once

#include <span>
#include <vector>

#include "ui/screens/WidgetOwner.h"

class CardDataSubject;
class ScrollView;

/// A few cards side by side that a long press shows large: a pro's superpowers.
class CardSubjectGroup : public WidgetOwner {
 public:
  void Initialize(std::span<const int32_t> cardIds);
  /// The same, and each tells whether the player has it.
  void InitializeSuperpowers(std::span<const int32_t> superpowerIds);
  /// In the order of their ids, wherever they stand.
  std::vector<CardDataSubject*> GetCards();
  /// Those that are "Equipped" go first, the legendary one in front; then the others as they are
  /// unlocked, legendary ones last.
  void ReSort();

 private:
  Template<CardDataSubject> _cardTemplate;
  Ref<Rect> _container;
  Ref<ScrollView> _parentScrollRect = MayBeMissing;

  BOOST_DESCRIBE_CLASS(CardSubjectGroup, (WidgetOwner), (), (),
                       (_cardTemplate, _container, _parentScrollRect))
};
