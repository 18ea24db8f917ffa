/*
 * Moves the player's rating from its old value to the new one after a match and stops at rank
 * borders to show the change. Initialize comes first, as the other steps use its ratings; Prepare
 * then shows the old rating and writes the notification, and Present animates number, bar and
 * badge. PresentWithoutAnimation goes straight to the end. Steps and borders come from
 * RankService, where a negative progress is taken as the top.
 */
#include "match/ending/WidgetRating.h"

#include "core/ServiceLocator.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/progression/RankService.h"
#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/ending/RankedLevelUp.h"
#include "progression/ranks/WidgetRanking.h"
#include "protocol/match/GameOver.h"

REGISTER_COMPONENT(WidgetRating);

namespace {
constexpr float kChangeStartY = 55;
constexpr float kChangeEndY = 95;
/// The smoothing never quite arrives.
constexpr float kNearEnough = 0.2f;
constexpr int kHighestTick = 20;
// Ends the loop in Present if the borders never lead to the new rating.
constexpr int kMostPasses = 20;
constexpr Seconds kLinger = 3;
}  // namespace

void WidgetRating::Initialize(const PlayerGameResult& result) {
  _oldRating = result.StatsPrev.Rating;
  _newRating = result.StatsCurr.Rating;
  // What each balance has gained beyond the match's own rewards: from 100 to 180 with a match
  // reward of 50 leaves 30. The subtraction is done in 64 bits, so it can't overflow.
  _extraGains = {
      {Currency::Tavo, int64_t(result.TavoBalanceCurr) - result.TavoBalancePrev},
      {Currency::Premium, int64_t(result.PremiumBalanceCurr) - result.PremiumBalancePrev},
      {Currency::Token, int64_t(result.TokenBalanceCurr) - result.TokenBalancePrev},
      {Currency::Activation, int64_t(result.ActivationBalanceCurr) - result.ActivationBalancePrev}};
  for (const Reward& reward : result.MatchRewards) {
    const auto gain = _extraGains.find(RewardType::ToCurrency(reward.Type));
    if (gain != _extraGains.end()) gain->second -= reward.Amount;
  }
  // Equal counts as best, so a highest rating that already includes this match passes too.
  _isBestRating = _newRating >= result.PlayerInfo.Details.HighestRating;
}

/// A rank's reward is given only the first time that the rank is reached.
bool WidgetRating::WasGiven(const Reward& reward) const {
  const auto gain = _extraGains.find(RewardType::ToCurrency(reward.Type));
  // With 30 left over, a reward of 25 counts as given and one of 50 doesn't. A currency that isn't
  // tracked can't be checked like that, so the best rating decides.
  return gain == _extraGains.end() ? _isBestRating : gain->second >= reward.Amount;
}

void WidgetRating::Disabled() {
  PlaceNotification(0);
}

void WidgetRating::PlaceNotification(float y) {
  if (!_textNotification) return;
  // A rise that is still running would move it away from its new place.
  StopTweens(*_textNotification);
  Rect& rect = _textNotification->GetRect();
  rect.SetAnchoredPosition({rect.AnchoredPosition().x, y});
}

void WidgetRating::SetProgressPercentBar(float percent) {
  if (_fill) _fill->SetFillAmount(percent);
}

void WidgetRating::ShowRating(int32_t rating) {
  const auto* ranks = GetService<RankService>();
  const auto [step, progress] = ranks->GetStepForValue(rating);
  // At the top there is no border ahead, so the bar is full.
  SetProgressPercentBar(progress < 0 ? 1 : progress);
  _widgetRanking->Initialize(step, rating);
  const ClientRank* next = ranks->GetRank(uint32_t(step.Rank + 1));
  // Without a higher rank the second badge keeps what it shows.
  if (next && _widgetRankingNext) _widgetRankingNext->Initialize(*next);
}

Task WidgetRating::Prepare() {
  PlaceNotification(kChangeStartY);
  if (_textNotification) _textNotification->GetObject().SetActive(false);
  co_await NextFrame();
  ShowRating(_oldRating);
  if (!_textNotification) co_return;
  const int64_t change = int64_t(_newRating) - _oldRating;
  // Also brings back the opacity that the fade of an earlier Present took away.
  _textNotification->SetColor(_notificationColor);
  // A loss carries its own minus sign. No change at all takes the second form too, and reads 0.
  _textNotification->SetText(change > 0 ? fmt::format("+{}", change)
                                        : fmt::format("<color=#FFA3CB>{}</color>", change));
}

void WidgetRating::PresentWithoutAnimation() {
  ShowRating(_newRating);
}

Task WidgetRating::Present() {
  if (_textNotification) {
    _textNotification->GetObject().SetActive(true);
    MoveTo(*_textNotification, {0, kChangeEndY}, 1.5).Along(Axis::Vertical);
    // Slowly at first: the number is to be read.
    FadeTo(*_textNotification, 0, 5).Ease(Ease::InQuint);
  }
  const auto* ranks = GetService<RankService>();
  const bool falls = _newRating < _oldRating;
  int32_t rating = _oldRating;
  bool heldOn = false;
  // Each pass goes to the new rating, or to the border of the rank before that.
  for (int passes = 1;; ++passes) {
    const auto [step, progress] = ranks->GetStepForValue(rating);
    const bool isTop = progress < 0;
    const int32_t lower = isTop ? step.ThresholdUpper : step.ThresholdLower;
    // With a border at 200, a rise from 180 to 230 first goes to 200 and needs another pass for
    // the rest. A rise to 190 is final at once, and so is any rise at the top.
    const bool isFinal = falls ? _newRating >= lower : isTop || _newRating <= step.ThresholdUpper;
    const int32_t target = isFinal ? _newRating : falls ? lower : step.ThresholdUpper;
    // The fall has stopped exactly on the border, so the rank is just kept; the shake at the end
    // tells of it.
    heldOn = falls && _newRating == lower;

    co_await Rack(rating, target, isTop ? std::nullopt : std::optional(step));
    // The bar has filled up to a border. It is emptied for the next step, unless the border leads
    // to the top, where it stays full.
    if (target == step.ThresholdUpper && ranks->GetStepForValue(target).Progress >= 0) {
      GetService<AudioManagerService>()->PlayerSfxUIPostGameScreen("Rank Bar Full");
      SetProgressPercentBar(0);
    }
    _widgetRanking->UpdateRating(target);
    // The border itself still belongs to the upper step. In a fall from 210 to 190 past a border
    // at 200, the next pass starts from 199 and so finds the step below.
    rating = falls && !isFinal ? target - 1 : target;

    const int32_t rank = ranks->GetStepForValue(rating).Step.Rank;
    if (rank != step.Rank) {
      if (falls) SetProgressPercentBar(1);  // that of the rank below
      co_await ChangeRank(step.Rank, rank);
    }
    ShowRating(rating);
    if (rank != step.Rank && ranks->IsTopRank(rank)) co_return;
    if (passes == kMostPasses) LogError("Aborting out of rackup for unusual iteration count");
    if (isFinal || passes == kMostPasses) break;
  }
  if (heldOn) PunchMove(*this, {6, 0}, 0.5, 10, 1);
  co_await Pause(kLinger);
}

// Runs the number smoothly to its target, one step a frame, with the bar and the ticks. Without a
// step, as at the top, the bar stays full.
Task WidgetRating::Rack(int32_t from, int32_t to, std::optional<RankStep> step) {
  const std::string tick = to > from ? "Rank Tick Up" : "Rank Tick Down";
  const float lower = step ? float(step->ThresholdLower) : 0;
  const float span = step ? float(step->ThresholdUpper) - lower : 0;
  // The speed of the last pass would otherwise carry over into this one.
  _smoothing.CurrentVelocity = 0;
  int32_t heard = from;
  for (float shown = float(from); std::abs(shown - float(to)) > kNearEnough;) {
    shown = _smoothing.Step(shown, float(to), GetWorld().Time().delta);
    _widgetRanking->UpdateRating(int(std::nearbyint(shown)));
    const auto whole = int32_t(std::floor(shown));
    // At most one tick a frame, however many whole numbers the frame has passed.
    if (std::exchange(heard, whole) != whole) {
      // Rising from 100, the number 105 gives 105 - 100 + 1 = 6; from 119 on it stays at 20.
      GetService<AudioManagerService>()->PlayerSfxUIPostGameScreen(tick).SetParameter(
          tick, float(std::min(std::abs(whole - from + 1), kHighestTick)));
    }
    SetProgressPercentBar(span > 0 ? std::clamp((shown - lower) / span, 0.f, 1.f) : 1);
    co_await NextFrame();
  }
}

Task WidgetRating::ChangeRank(int32_t from, int32_t to) {
  GetService<AudioManagerService>()->PlayerSfxUIPostGameScreen(to < from ? "Rank Down" : "Rank Up");
  // Set before the trigger, because OnRankUpTransition takes the rank from here.
  _newRank = to;
  if (_anim) _anim->Trigger("RankUp");

  const ClientRank* rank = GetService<RankService>()->GetRank(uint32_t(to));
  Reward reward =
      rank && !rank->RewardData.Rewards.empty() ? rank->RewardData.Rewards[0] : Reward{};
  if (!WasGiven(reward)) reward = {};
  co_await GetService<ScreenManager>()->Show<RankedLevelUp>(
      [&](RankedLevelUp& screen) { screen.Init(from, to, reward, {}); }, {.Registered = false});
  // Raised only for the rank in which the new rating lies, not for those passed on the way.
  if (to == GetService<RankService>()->GetStepForValue(_newRating).Step.Rank) rankSeen.Raise();
}

void WidgetRating::OnRankUpTransition() {
  _widgetRanking->TransitionRanks(_newRank);
  const ClientRank* next = GetService<RankService>()->GetRank(uint32_t(_newRank + 1));
  if (!next || !_widgetRankingNext) return;
  _widgetRankingNext->TransitionRanks(int(next->BadgeIndex));
  _widgetRankingNext->UpdateRating(int(next->Rating));
}
