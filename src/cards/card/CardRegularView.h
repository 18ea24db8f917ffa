#pragma once

#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/PictureLoad.h"

class Image;

/// The looks that screens switch on a card: dark, chosen, not to be had.
class CardRegularView : public Component {
 public:
  void ToggleDarken(bool inState);
  void ToggleSelected(bool inState);
  void ToggleDisabled(bool inState);

 private:
  // Set in the template.
  Ref<Object> _selectedOverlay = MayBeMissing;
  Ref<Object> _disabledOverlay = MayBeMissing;
  /// What gets dark; by default all of it. Its expanded view stays bright.
  Ref<Object> _face = MayBeMissing;
  Color _darkTint{0.5f, 0.5f, 0.5f, 1};
  /// To get dark or bright, and for a `_selectedOverlay` with a `GroupFade`. 0: at once, as in
  /// lists, whose cells show one card after the other.
  Seconds _fadeTime = 0;

  BOOST_DESCRIBE_CLASS(CardRegularView, (Component), (ToggleDarken, ToggleSelected, ToggleDisabled),
                       (), (_selectedOverlay, _disabledOverlay, _face, _darkTint, _fadeTime))
};

/// Dresses a card by its class and type, so that one template serves them all. It finds what the
/// template has of these nodes below it: `Art`, `Frame` and `Emblem`; the `Star` of legendary ones,
/// the `Friend` and its `Health`, or else the `Power`; the `Cost` of all but superpowers and the
/// `Bolt` of those; the `Back` that covers a card whose face is unknown. No picture of a former
/// card stays while one is loaded.
class CardFaceObserver : public DataObserver<CardDataElement> {
  void UpdateState() override;
  void Show(PictureLoad& picture, const Ref<Image>& image, const std::string& key);

  Ref<Image> _art = MayBeMissing, _frame = MayBeMissing, _emblem = MayBeMissing;
  Ref<Object> _friend = MayBeMissing, _power = MayBeMissing;
  Ref<Object> _star = MayBeMissing, _health = MayBeMissing, _cost = MayBeMissing,
              _bolt = MayBeMissing, _back = MayBeMissing;
  /// "{0}" is the class; for frames also "Legendary" and "Superpower".
  std::string _artKey = "CardArt[{0}]";
  std::string _frameKey = "CardFrames[{0}]";
  /// Instead of the class's art, if it is given.
  std::string _superpowerArt;
  /// Without a heart the `Name` reaches this much further to the left (x) and right (y).
  Vec2 _heartRoom;
  Ref<Rect> _name = MayBeMissing;

  bool _nameIsWide = false;
  PictureLoad _artPicture, _framePicture, _emblemPicture;

  BOOST_DESCRIBE_CLASS(CardFaceObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _art, _frame, _emblem, _friend, _power, _star, _health, _cost,
                        _bolt, _back, _heartRoom, _name, _artKey, _frameKey, _superpowerArt))
};
