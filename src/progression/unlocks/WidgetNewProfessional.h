#pragma once

#include "engine/scene/Template.h"
#include "ui/screens/WidgetOwner.h"

class Animator;
class CardDataSubject;
class DataSubject;
class Image;
class Text;
struct ProfessionalDbRecord;

/// A new pro steps forward in the colours of his class, and his superpowers follow one by one. It
/// begins when his picture and effects are loaded or have failed, and is gone when it is closed.
class WidgetNewProfessional : public WidgetOwner {
 public:
  void Show(int32_t proId);

  // For the template.
  void Skip();
  void OnClickContinue();
  void DestroySelf();

 private:
  static constexpr int NumItemsToLoad = 3;

  void LoadHero(const ProfessionalDbRecord& pro);
  Task LoadEffect(std::string key, Ref<Rect> root);
  void ShowSuperpowers(const ProfessionalDbRecord& pro);
  Task Reveal();

  // Set in the template.
  Ref<DataSubject> _subject;
  Ref<Text> _textName;
  Ref<Image> _imageHero, _imageClassIcon;
  std::vector<Ref<Rect>> _superpowerParents;
  Template<CardDataSubject> _superpowerTemplate;
  Ref<Animator> _animator;
  Ref<Rect> _particleUpsRoot, _particleAbsorbRoot;

  int _itemsLoaded = 0;
  bool _skipRequested = false;

  BOOST_DESCRIBE_CLASS(WidgetNewProfessional, (WidgetOwner), (Skip, OnClickContinue, DestroySelf),
                       (),
                       (_subject, _textName, _imageHero, _imageClassIcon, _superpowerParents,
                        _superpowerTemplate, _animator, _particleUpsRoot, _particleAbsorbRoot))
};
