#pragma once

#include "engine/scene/Component.h"
#include "shop/currency/WidgetCurrencyVisibilityController.h"
#include "ui/kit/Smoothing.h"
#include "ui/screens/Toastable.h"

class Animator;
class DataSubject;
class GroupFade;
class Image;
class Particles;
class Text;
struct PlayerMilestonesUpdated;
struct SequenceEnded;

/// The account's level, and a bar from its quota to the next. Points that come in are announced as
/// "+30" and fill the bar; each time it is full the level goes up, with sparks and a pause.
class DiscoveryRoadBar : public Component {
 public:
  /// Opens the road.
  void OnClick();

 protected:
  enum class Ticking { No, Yes };
  /// Hides the words of the last gain.
  void Prepare();
  void SetPoints(uint32_t previous, uint32_t current);
  void SetFill(uint32_t points);
  /// From the previous points to the current ones. Points that fell are simply shown.
  Task AnimateFill(Ticking ticking);
  void EndFlourish();

  uint32_t _xpPrevious = 0, _xpCurrent = 0;

 private:
  void ShowNotification();
  void PlayTick(float gained) const;
  void ShowLevelUp(uint32_t points);

  // Set in the template. The words move around the middles of their parents.
  Ref<Image> _fill;
  Ref<Text> _textNotification, _textLevel;
  Ref<GroupFade> _textLevelUp;
  Ref<Particles> _particleFX;
  /// Has a state "LevelUp".
  Ref<Animator> _lvUp = MayBeMissing;

  SmoothingParameters _smoothing;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadBar, (Component), (OnClick), (),
                       (_fill, _textNotification, _textLevel, _textLevelUp, _particleFX, _lvUp))
};

/// Follows the player's points by itself.
class DiscoveryRoadWidgetShort : public DiscoveryRoadBar {
 public:
  void Initialize(uint32_t points);
  void Started() override;

 protected:
  virtual void OnPlayerMilestonesUpdated(const PlayerMilestonesUpdated& event);

  TaskHandle _animatingFill;

 private:
  Task Present();

  BOOST_DESCRIBE_CLASS(DiscoveryRoadWidgetShort, (DiscoveryRoadBar), (), (), ())
};

/// The ring of the top bar. It is seen where the page wants it or a screen raises it, and above
/// everything while points come in.
class DiscoveryRoadWidgetShortTopNav : public DiscoveryRoadWidgetShort {
 public:
  void Created() override;

 private:
  void OnPlayerMilestonesUpdated(const PlayerMilestonesUpdated& event) override;
  void OnHideAllCurrencyWidgets(const HideAllCurrencyWidgets& event);
  void OnToggleResearchRoadTopNavWidget(const ToggleResearchRoadTopNavWidget& event);
  void OnToggleWidgetAboveUI(const ToggleWidgetAboveUI& event);
  void OnSequenceEnded(const SequenceEnded& event);
  Task PresentAboveAll();
  void ApplyStatus();

  /// The last one counts.
  std::vector<WidgetVisibilityStatus> _visibilityStatus;
  bool _isPresenting = false;
  TaskHandle _presenting;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadWidgetShortTopNav, (DiscoveryRoadWidgetShort), (), (), ())
};

/// Comes in, shows one gain, leaves, and is gone.
class DiscoveryRoadWidgetShortToast : public DiscoveryRoadBar {
 public:
  void Present(uint32_t previousXp, uint32_t currentXp);

  // For the animations.
  void OnInComplete();
  void OnOutComplete() { GetObject().Destroy(); }

 private:
  Task ShowGain();

  Ref<Animator> _animator;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadWidgetShortToast, (DiscoveryRoadBar),
                       (OnInComplete, OnOutComplete), (), (_animator))
};

/// The bar with a look at what the next milestone brings. On the dashboard it follows the player's
/// points without ado; given a gain, it is a toast that shows that.
class WidgetDiscoveryRoad : public DiscoveryRoadBar, public IToastable {
 public:
  void Initialize(uint32_t points);
  void Initialize(uint32_t previous, uint32_t current);
  void Started() override;

  bool SlidesIn() const override { return true; }
  Task PrepareRoutine() override;
  Task PresentRoutine() override;
  Object* ViewObject() override { return &GetObject(); }

 private:
  void OnPlayerInfoAndStatsUpdated();
  void SetNextData();

  Ref<Object> _nextLevelText, _maxLevelText;
  Ref<DataSubject> _dataSubjectNext = MayBeMissing;

  bool _showsGain = false;

  BOOST_DESCRIBE_CLASS(WidgetDiscoveryRoad, (DiscoveryRoadBar), (), (),
                       (_nextLevelText, _maxLevelText, _dataSubjectNext))
};
