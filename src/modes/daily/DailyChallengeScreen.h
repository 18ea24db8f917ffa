#pragma once

#include <functional>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/menu/Carousel.h"

class GameModeScreen;
class Image;
class RewardWidget;
class Text;
struct RewardEntryUpdated;

/// One bar of a histogram, with its count above it. For 0 only a stub is seen.
class GraphBarView : public Component {
 public:
  void NetworkInjectData(const std::string& label, int value, int maxValue, bool highlight);

 private:
  // Set in the template.
  Ref<Text> _label, _value;
  Ref<Rect> _bar;
  Ref<Object> _zeroState;
  Ref<Image> _barImage;
  Color _barColor, _highlightedBarColor;

  BOOST_DESCRIBE_CLASS(GraphBarView, (Component), (), (),
                       (_label, _value, _bar, _zeroState, _barImage, _barColor,
                        _highlightedBarColor))
};

/// Today's challenge with its reward and the time until the next, and how the player has done in
/// those before: his wins, his streaks, and how many tries they took.
class DailyChallengeScreen : public Component, public ICoversMenu {
 public:
  /// `rewardEntry`: what a match has just earned, if one has.
  void NetworkInjectData(const CarouselMessage& challenge, const RewardEntry& rewardEntry,
                         const std::string& buttonText);
  void SetOnClose(std::function<void()> action) { _actionClosed = std::move(action); }
  void Open();
  void Close() override;

  void Enabled() override;

 private:
  void ShowChallenge(const CarouselMessage& challenge);
  void UpdateUI();
  void UpdateHistogram();
  void UpdateButtons(const std::string& buttonText);
  void UpdateRewardEntry(const RewardEntry& entry);
  Task WatchRefreshTimer();
  void OnPlayClick();
  void OnCarousel();
  void OnRewardEntryUpdated(const RewardEntryUpdated& event);

  // Set in the template.
  Ref<GameModeScreen> _screenBase;
  Ref<RewardWidget> _rewardWidget;
  Ref<Text> _winCountText, _currentStreakCountText, _highestStreakCountText, _todaysAttemptsText;
  Ref<Text> _timeResetText;
  Ref<Object> _countdown;  // around that text
  Ref<Object> _bars;
  Template<GraphBarView> _attemptNumberBarTemplate;

  std::function<void()> _actionClosed;
  Reward _reward;
  int32_t _scenario = -1;

  BOOST_DESCRIBE_CLASS(DailyChallengeScreen, (Component), (Close), (),
                       (_screenBase, _rewardWidget, _winCountText, _currentStreakCountText,
                        _highestStreakCountText, _todaysAttemptsText, _timeResetText, _countdown,
                        _bars, _attemptNumberBarTemplate))
};
