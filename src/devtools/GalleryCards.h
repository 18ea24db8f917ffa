#pragma once

#include <string>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Template.h"

class Image;
class SmartScrollRect;
class Text;

/// How the cards of one class look.
struct GalleryCardClass {
  std::string Title;
  Sprite Art, Frame, Emblem;
  std::vector<Sprite> Friends;
};

/// A card of `GalleryCards`.
class GalleryCard : public Component {
 public:
  void Show(const GalleryCardClass& look, int number);

 private:
  Ref<Image> _art, _friend, _frame, _emblem;
  Ref<Text> _name, _costLabel, _healthLabel;

  BOOST_DESCRIBE_CLASS(GalleryCard, (Component), (), (),
                       (_art, _friend, _frame, _emblem, _name, _costLabel, _healthLabel))
};

/// A page of the gallery: two thousand cards, a section for each class, to fling about.
class GalleryCards : public Component {
 public:
  void Created() override;

 private:
  void ShowCard(int index, Rect& cell);
  int SectionLength() const;

  Ref<SmartScrollRect> _list;
  Template<GalleryCard> _card;
  Template<> _title;
  std::vector<GalleryCardClass> _classes;
  int _count = 2000;

  BOOST_DESCRIBE_CLASS(GalleryCards, (Component), (), (), (_list, _card, _title, _classes, _count))
};
