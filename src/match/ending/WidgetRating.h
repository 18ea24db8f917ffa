#pragma once

#include <map>
#include <optional>

#include "engine/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/Event.h"
#include "engine/scene/Task.h"
#include "protocol/progression/Rank.h"
#include "protocol/shop/Currency.h"
#include "ui/kit/Smoothing.h"
#include "ui/screens/Toastable.h"

class Animator;
class Image;
class Text;
class WidgetRanking;
struct PlayerGameResult;
struct Reward;

/// The bar between the player's badge and the next one. After a ranked match it ticks from the old
/// rating to the new, rank by rank, and waits at each border until the player has seen the new
/// flag.
///
///     bar.Initialize(result);
///     co_await bar.Prepare();
///     co_await bar.Present();
class WidgetRating : public Component, public IToastable {
 public:
  void Initialize(const PlayerGameResult& result);
  /// The player has seen the flag of his new rank, and closed its screen.
  Event<> rankSeen;
  /// Shows the old rating.
  Task Prepare();
  Task Present();
  /// Shows the new rating.
  void PresentWithoutAnimation();
  void SetProgressPercentBar(float percent);
  /// The badges change, in the middle of the animation "RankUp".
  void OnRankUpTransition();

  bool SlidesIn() const override { return true; }
  Task PrepareRoutine() override { return Prepare(); }
  Task PresentRoutine() override { return Present(); }
  Object* ViewObject() override { return &GetObject(); }

  void Disabled() override;

 private:
  /// Badges, number and bar.
  void ShowRating(int32_t rating);
  void PlaceNotification(float y);
  /// Within one rank; at the top there is no `step`, and the bar is full.
  Task Rack(int32_t from, int32_t to, std::optional<RankStep> step);
  Task ChangeRank(int32_t from, int32_t to);
  bool WasGiven(const Reward& reward) const;

  // Set in the template.
  Ref<WidgetRanking> _widgetRanking;
  Ref<WidgetRanking> _widgetRankingNext = MayBeMissing;
  Ref<Text> _textNotification = MayBeMissing;
  Color _notificationColor;
  Ref<Image> _fill = MayBeMissing;
  Ref<Animator> _anim = MayBeMissing;

  SmoothingParameters _smoothing;
  int32_t _oldRating = 0;
  int32_t _newRating = 0;
  int32_t _newRank = 0;
  /// Beyond the match's own rewards. The results tell it of these currencies only.
  std::map<Currency, int64_t> _extraGains;
  bool _isBestRating = false;  ///< the player's best so far

  BOOST_DESCRIBE_CLASS(WidgetRating, (Component), (OnRankUpTransition), (),
                       (_widgetRanking, _widgetRankingNext, _textNotification, _notificationColor,
                        _fill, _anim))
};
