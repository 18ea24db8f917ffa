#pragma once

#include "engine/motion/Tween.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

class Image;
class LayoutElement;
class Text;

// How far the player has got with a card or a pro, and what that has opened.

/// A card's level, and a bar with how many of the bytes for the next one it has. Once the bar is
/// full on a card that the player owns, the `Animator` beside it is told "Ready".
class CardLevelObserver : public DataObserver<PlayerCardDataElement> {
  void UpdateState() override;
  /// An animator forgets what it was told when it is switched off.
  void ObserverOnEnable() override { SetReady(_isReady); }
  void FillBar(float amount, bool isReadyThen, Seconds duration);
  void SetReady(bool ready);

  Ref<Text> _levelText, _bytesText;
  Ref<Text> _nextLevelText = MayBeMissing;
  Ref<Image> _progressBarFill;
  /// Follows the fill.
  Ref<Image> _progressBarFillLine = MayBeMissing;
  Ref<Object> _levelUpParticles = MayBeMissing;
  Seconds _fillAnimateDuration = 0;

  Sequence _filling;
  bool _isReady = false;

  BOOST_DESCRIBE_CLASS(CardLevelObserver, (DataObserver<PlayerCardDataElement>), (), (),
                       (_dataTag, _levelText, _bytesText, _nextLevelText, _progressBarFill,
                        _progressBarFillLine, _levelUpParticles, _fillAnimateDuration))
};

/// The level of the account at which a card is discovered, from its "ResearchRequirement".
class CardDetailActivationRequirement : public DataObserver<IntDataElement> {
 public:
  /// Strikes the line out once the player has got there.
  void UpdateResearched(bool researched);

 private:
  void UpdateState() override;

  Ref<Text> _valueText = MayBeMissing, _rrIconText = MayBeMissing;
  Ref<Object> _researchedIcon = MayBeMissing, _notResearchedIcon = MayBeMissing,
              _rrIcon = MayBeMissing;
  Ref<LayoutElement> _layoutElement = MayBeMissing;

  BOOST_DESCRIBE_CLASS(CardDetailActivationRequirement, (DataObserver<IntDataElement>),
                       (UpdateResearched), (),
                       (_dataTag, _valueText, _rrIconText, _researchedIcon, _notResearchedIcon,
                        _rrIcon, _layoutElement))
};

/// Which extra of a card or a pro a lock is on.
enum class LevelLockType : int32_t { Undefined, FlavorText1, FlavorText2, Missions };

/// Shows an extra that comes with a level, or in its place which level that is.
template <class Element>
class LevelLockedItem : public DataObserver<Element> {
 public:
  using LockType = LevelLockType;

  void SetType(LockType type) {
    _type = type;
    UpdateState();
  }

 protected:
  void UpdateState() override {
    if (_type != LockType::Undefined && this->TypedData()) UpdateUI();
  }
  /// A level may be reached while it is looked at.
  void ObserverAwake() override;
  virtual void UpdateUI() = 0;
  void ShowLock(bool locked, const std::string& text);

  LockType _type = LockType::Undefined;
  Ref<Object> _unlockedObject, _lockedObject;
  Ref<Text> _lockedText = MayBeMissing;
};

/// A card's field notes and missions, which its own level opens.
class CardLevelLockedItem : public LevelLockedItem<CardDataElement> {
  void UpdateUI() override;

  BOOST_DESCRIBE_CLASS(CardLevelLockedItem, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _type, _unlockedObject, _lockedObject, _lockedText))
};

/// The field notes of the pro with this id, which the level of the pro's class opens.
class ProLevelLockedItem : public LevelLockedItem<IntDataElement> {
  void UpdateUI() override;

  BOOST_DESCRIBE_CLASS(ProLevelLockedItem, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _type, _unlockedObject, _lockedObject, _lockedText))
};
