#pragma once

#include <optional>

#include "core/scenes/CoversMenu.h"
#include "data/progression/DiscoveryRoad.h"
#include "engine/scene/Template.h"
#include "ui/screens/WidgetOwner.h"

class DataSubject;
class DiscoveryRoadDynamicContainer;
class DiscoveryRoadLine;
class DiscoveryRoadRewardGroup;
class DiscoveryRoadSmartScrollRect;
class MilestoneRewardSequence;
class OverlayScreen;
class Text;
class Tween;
struct PlayerMilestone;
struct PlayerMilestonesUpdated;

/// The account's level as a road that climbs from stop to stop, coloured as far as the player has
/// come. After a gain the colour runs on to where he is now; then he is shown what he has reached,
/// and only then can he close it.
class ScreenDiscoveryRoad : public WidgetOwner,
                            public ICoversMenu,
                            public ISetsScreensAside,
                            public IDiscoveryRoad {
 public:
  /// With points, it shows the way from them to those that the player has now. It waits for its
  /// turn among the presentations of rewards.
  void Open(std::optional<uint32_t> previousPoints = {}) override;
  /// After the player has seen what he has reached.
  void Close() override;

  // For the template.
  void ScrollToCurrent(bool animate);
  void OnClickInfo();
  void OnAnimateDiscoveryRoadOpen();
  void OnAnimateDiscoveryRoadClose();

  void Created() override;

 private:
  const std::vector<PlayerMilestone>& Milestones() const;
  void SetResearchPoints();
  void OnPoints(const PlayerMilestonesUpdated& event);
  Task FollowPoints(uint32_t points);
  /// A stop may give something else now, or stand elsewhere.
  void FollowMilestones();
  Task SetUp(std::optional<uint32_t> previousPoints);
  void LayOutRoad();
  /// The last one that the line's colour has reached.
  int CurrentStop() const;
  void UpdateMilestoneData(int index, Rect& cell);
  /// Brings this height of the road into the middle of the screen.
  Task ScrollToHeight(float height, int index, bool animate);
  Task ScrollTo(float height, int index, bool animate);
  Task ShowProgressSequence();
  Tween RunLineTo(uint32_t points);
  void Celebrate(int stop);
  Task ShowFtue();
  void UpdateMainButton();

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<DataSubject> _subject;
  Ref<Text> _totalText;
  Ref<Object> _closeButton;
  /// Leads back to the player; it is there while he is further than the dead zone from the middle.
  Ref<Object> _mainButton;
  float _buttonEffectDeadzone = 5;
  Ref<DiscoveryRoadSmartScrollRect> _smartScroll;
  Ref<DiscoveryRoadLine> _line;
  Ref<Object> _traveller;  // the player's face at the end of his way
  Ref<MilestoneRewardSequence> _rewards;
  Template<DiscoveryRoadDynamicContainer> _cellTemplate;
  /// One group of each kind, switched off: the road is measured by them.
  Ref<DiscoveryRoadRewardGroup> _milestoneExample, _locationExample;
  Seconds _scrollToDuration = 0.5;
  /// A longer way is jumped.
  float _scrollDistanceThreshold = 1000;
  Seconds _stepDuration = 1.25;

  /// The milestones by which the road is laid out.
  std::string _shownMilestones;
  /// How far the line is coloured.
  uint32_t _shownPoints = 0;
  bool _closed = false;
  bool _closesAfterwards = false;

  BOOST_DESCRIBE_CLASS(ScreenDiscoveryRoad, (WidgetOwner),
                       (Close, ScrollToCurrent, OnClickInfo, OnAnimateDiscoveryRoadOpen,
                        OnAnimateDiscoveryRoadClose),
                       (),
                       (_screen, _subject, _totalText, _closeButton, _mainButton,
                        _buttonEffectDeadzone, _smartScroll, _line, _traveller, _rewards,
                        _cellTemplate, _milestoneExample, _locationExample, _scrollToDuration,
                        _scrollDistanceThreshold, _stepDuration))
};
