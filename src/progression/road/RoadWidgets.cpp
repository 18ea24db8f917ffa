/*
 * Turns a count of research points into a level and a filled share of the bar between two
 * milestone quotas, and animates the way from an older count to a newer one. Prepare clears the
 * words of the last gain, SetPoints stores both counts and draws the older, and AnimateFill runs
 * on from there, so they are called in that order. The ring of the top bar also keeps a stack of
 * visibility states, which a running gain overrules.
 */
#include "progression/road/RoadWidgets.h"

#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "data/progression/MilestoneService.h"
#include "engine/device/Format.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "progression/road/ScreenDiscoveryRoad.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ProgressElements.h"

REGISTER_COMPONENT(DiscoveryRoadWidgetShort);
REGISTER_COMPONENT(DiscoveryRoadWidgetShortTopNav);
REGISTER_COMPONENT(DiscoveryRoadWidgetShortToast);
REGISTER_COMPONENT(WidgetDiscoveryRoad);

namespace {
/// While a level is filled to its end.
constexpr float kPointsPerSecond = 40;
constexpr float kHighestTick = 20;
constexpr Vec2 kNotificationStart{0, -15}, kNotificationEnd{0, 2};
constexpr Vec2 kLevelUpStart{0, -24}, kLevelUpEnd{0, 28};

/// The points that a level reaches over.
struct LevelSpan {
  float lower = 0;
  std::optional<float> upper;  // none in the last one

  // With quotas of 100 and 300, 150 points fill 50 / 200 = 0.25. The divisor is at least 1, so two
  // equal quotas don't divide by zero, and the clamp holds a value that has run past the quota at
  // a full bar. Without an upper quota the bar is full.
  float Share(float points) const {
    return upper ? std::clamp((points - lower) / std::max(*upper - lower, 1.f), 0.f, 1.f) : 1;
  }
};

// With no milestone before, the lower end stays 0; with none after, the upper end stays empty,
// which also ends the loop in AnimateFill.
LevelSpan SpanAround(uint32_t points, const Component& view) {
  const MilestoneBounds bounds = MilestoneExtensionMethods::GetBounds(
      view.GetService<MilestoneService>()->OrderedMilestones(), points);
  LevelSpan span;
  if (bounds.Previous) span.lower = float(bounds.Previous->Quotas.ResearchPoints);
  if (bounds.Next) span.upper = float(bounds.Next->Quotas.ResearchPoints);
  return span;
}

std::string LevelText(uint32_t points, const Component& view) {
  return Format::Number(MilestoneExtensionMethods::GetLevel(
                            view.GetService<MilestoneService>()->OrderedMilestones(), points),
                        "N0");
}
}  // namespace

void DiscoveryRoadBar::OnClick() {
  GetService<ScreenManager>()->Get<ScreenDiscoveryRoad>(
      [](ScreenDiscoveryRoad& road) { road.Open(); });
}

void DiscoveryRoadBar::Prepare() {
  // Stopped first, or a fade still running would write its own alpha over the zero.
  StopTweens(*_textNotification);
  StopTweens(*_textLevelUp);
  _textNotification->SetAlpha(0);
  _textLevelUp->SetAlpha(0);
}

void DiscoveryRoadBar::SetPoints(uint32_t previous, uint32_t current) {
  _xpPrevious = previous;
  _xpCurrent = current;
  SetFill(previous);
}

void DiscoveryRoadBar::SetFill(uint32_t points) {
  _fill->SetFillAmount(SpanAround(points, *this).Share(float(points)));
  _textLevel->SetText(LevelText(points, *this));
}

void DiscoveryRoadBar::ShowNotification() {
  _textNotification->SetText(fmt::format("+{}", _xpCurrent - _xpPrevious));
  FadeTo(*_textNotification, 1, 0.25).From(0.f);
  MoveTo(*_textNotification, kNotificationEnd, 0.5).From(kNotificationStart);
}

Task DiscoveryRoadBar::AnimateFill(Ticking ticking) {
  // This also keeps the unsigned difference in ShowNotification from wrapping round.
  if (_xpCurrent <= _xpPrevious) co_return SetFill(_xpCurrent);
  ShowNotification();
  // In the top bar a large gain fills on beside whatever the player does next.
  if (ticking == Ticking::No) FadeTo(*_textNotification, 0, 0.25).Delay(2);
  const auto from = float(_xpPrevious), to = float(_xpCurrent);
  LevelSpan level = SpanAround(_xpPrevious, *this);
  for (float current = from; current < to && level.upper;) {
    const Seconds delta = GetWorld().Time().delta;
    // A level that will be filled runs at an even pace; the one in which the points come to rest
    // is eased. From 80 to 150 with quotas at 100 and 300, the first 20 points take half a second,
    // then the rest slows down towards 150.
    if (to < *level.upper) {
      current = _smoothing.Step(current, to, delta);
      // Smoothing only creeps up on its target, so the last half point is jumped to end the loop.
      if (to - current < 0.5f) current = to;
    } else {
      _smoothing.CurrentVelocity = 0;
      current = std::min(current + kPointsPerSecond * float(delta), to);
    }
    if (ticking == Ticking::Yes) PlayTick(current - from);
    _fill->SetFillAmount(level.Share(current));
    if (current >= *level.upper) {
      // A frame can carry the value past the quota, say to 100.4, and the surplus counts in the
      // next level. The quota is a whole number, so rounding can't fall back below it.
      const auto reached = uint32_t(std::nearbyint(current));
      ShowLevelUp(reached);
      co_await Pause(1);
      FadeTo(*_textLevelUp, 0, 0.25);
      level = SpanAround(reached, *this);
      _fill->SetFillAmount(level.Share(current));
    }
    co_await NextFrame();
  }
}

// Counts from the start of the whole gain, not of the level: 0 points give 1, 4.2 give 5, and from
// 19 on the value stays at 20.
void DiscoveryRoadBar::PlayTick(float gained) const {
  GetService<AudioManagerService>()
      ->PlayerSfxUIPostGameScreen("Rank Tick Up")
      .SetParameter("Rank Tick Up", std::min(std::nearbyint(gained + 1), kHighestTick));
}

void DiscoveryRoadBar::ShowLevelUp(uint32_t points) {
  GetService<AudioManagerService>()->PlayerSfxUIPostGameScreen("Rank Bar Full");
  _textLevel->SetText(LevelText(points, *this));
  FadeTo(*_textLevelUp, 1, 0.25).From(0.f);
  MoveTo(*_textLevelUp, kLevelUpEnd, 0.5).From(kLevelUpStart);
  _particleFX->GetObject().SetActive(true);
  _particleFX->Play();
  if (_lvUp) _lvUp->Play("LevelUp");
}

void DiscoveryRoadBar::EndFlourish() {
  _particleFX->StopEmitting();
  FadeTo(*_textLevelUp, 0, 0.25);
}

void DiscoveryRoadWidgetShort::Started() {
  // The handler is virtual, so the call through this pointer reaches the top bar's override
  // without a Listen of its own.
  Listen(&DiscoveryRoadWidgetShort::OnPlayerMilestonesUpdated);
  Initialize(GetService<MilestoneService>()->CurrentResearchPoints());
}

void DiscoveryRoadWidgetShort::Initialize(uint32_t points) {
  // A fill that is still running would go on drawing its own points over these.
  _animatingFill.Stop();
  Prepare();
  SetPoints(points, points);
}

void DiscoveryRoadWidgetShort::OnPlayerMilestonesUpdated(const PlayerMilestonesUpdated& event) {
  // News of the same points must not cut short the fill that is showing them.
  if (event.CurrentXp == event.PreviousXp && _animatingFill.Running()) return;
  // The final state is drawn first, which is all that a hidden widget or a loss of points needs. A
  // visible gain, say 100 to 130, is then set back to 100 within the same call and runs from
  // there.
  Initialize(event.CurrentXp);
  if (event.CurrentXp <= event.PreviousXp || !IsActiveAndEnabled()) return;
  SetPoints(event.PreviousXp, event.CurrentXp);
  _animatingFill = Run(Present());
}

Task DiscoveryRoadWidgetShort::Present() {
  co_await AnimateFill(Ticking::No);
  EndFlourish();
}

void DiscoveryRoadWidgetShortTopNav::Created() {
  Listen(&DiscoveryRoadWidgetShortTopNav::OnHideAllCurrencyWidgets);
  Listen(&DiscoveryRoadWidgetShortTopNav::OnToggleResearchRoadTopNavWidget);
  Listen(&DiscoveryRoadWidgetShortTopNav::OnToggleWidgetAboveUI);
  Listen(&DiscoveryRoadWidgetShortTopNav::OnSequenceEnded);
}

void DiscoveryRoadWidgetShortTopNav::OnPlayerMilestonesUpdated(
    const PlayerMilestonesUpdated& event) {
  // The base starts _animatingFill, which PresentAboveAll waits for, so it goes first.
  DiscoveryRoadWidgetShort::OnPlayerMilestonesUpdated(event);
  if (event.CurrentXp <= event.PreviousXp || !IsActiveAndEnabled()) return;
  // Otherwise the end of an earlier gain would lower the ring while this one still runs.
  _presenting.Stop();
  _presenting = Run(PresentAboveAll());
}

Task DiscoveryRoadWidgetShortTopNav::PresentAboveAll() {
  _isPresenting = true;
  ApplyStatus();
  co_await _animatingFill;
  co_await Pause(2);
  _isPresenting = false;
  ApplyStatus();
}

void DiscoveryRoadWidgetShortTopNav::OnSequenceEnded(const SequenceEnded&) {
  // It would lie on the cost of the card whose details are seen again.
  _presenting.Stop();
  // The stopped task can't clear this any more. The fill itself isn't stopped and runs on.
  _isPresenting = false;
  ApplyStatus();
}

void DiscoveryRoadWidgetShortTopNav::OnHideAllCurrencyWidgets(const HideAllCurrencyWidgets&) {
  _visibilityStatus.clear();
  ApplyStatus();
}

void DiscoveryRoadWidgetShortTopNav::OnToggleResearchRoadTopNavWidget(
    const ToggleResearchRoadTopNavWidget& event) {
  _visibilityStatus = {{.IsPresentInUI = event.IsVisible}};
  ApplyStatus();
}

void DiscoveryRoadWidgetShortTopNav::OnToggleWidgetAboveUI(const ToggleWidgetAboveUI& event) {
  if (!event.Target || *event.Target != typeid(DiscoveryRoadWidgetShortTopNav)) return;
  if (event.IsEnabled) {
    _visibilityStatus.push_back(WidgetVisibilityStatus::Above(event.Context));
  } else if (!_visibilityStatus.empty() && _visibilityStatus.back().OverrideSortingOrder) {
    _visibilityStatus.pop_back();
  }
  ApplyStatus();
}

void DiscoveryRoadWidgetShortTopNav::ApplyStatus() {
  WidgetVisibilityStatus status;
  if (_isPresenting) {
    status = {.OverrideSortingOrder = true, .SortingLayerName = "ResearchPoints"};
  } else if (!_visibilityStatus.empty()) {
    status = _visibilityStatus.back();
  }
  status.Sort(GetObject());
  auto* group = Get<GroupFade>();
  if (!group) return;
  const bool isVisible = status.IsPresentInUI || status.OverrideSortingOrder;
  group->SetAlpha(isVisible ? 1 : 0);
  // While a gain is shown the ring is seen but takes no touches, so what lies under it can still
  // be used.
  group->SetInteractable(isVisible && !_isPresenting);
  group->SetBlocksTouches(isVisible && !_isPresenting);
}

void DiscoveryRoadWidgetShortToast::Present(uint32_t previousXp, uint32_t currentXp) {
  Prepare();
  SetPoints(previousXp, currentXp);
  GetObject().SetActive(true);
}

void DiscoveryRoadWidgetShortToast::OnInComplete() {
  Run(ShowGain());
}

Task DiscoveryRoadWidgetShortToast::ShowGain() {
  co_await AnimateFill(Ticking::Yes);
  co_await Pause(0.2);
  _animator->Trigger("TriggerOut");
}

void WidgetDiscoveryRoad::Started() {
  // Either may be the first to tell of new points.
  ListenToAny<LocalPlayerInfoUpdated, PlayerMilestonesUpdated>(
      *this, &WidgetDiscoveryRoad::OnPlayerInfoAndStatsUpdated);
  OnPlayerInfoAndStatsUpdated();
}

void WidgetDiscoveryRoad::OnPlayerInfoAndStatsUpdated() {
  // An event during a gain would otherwise put the bar at its end before the gain is shown. The
  // same holds for the call from Started.
  if (!_showsGain) Initialize(GetService<MilestoneService>()->CurrentResearchPoints());
}

void WidgetDiscoveryRoad::Initialize(uint32_t points) {
  Initialize(points, points);
  _showsGain = false;
}

void WidgetDiscoveryRoad::Initialize(uint32_t previous, uint32_t current) {
  _showsGain = true;
  Prepare();
  SetPoints(previous, current);
  SetNextData();
}

Task WidgetDiscoveryRoad::PrepareRoutine() {
  Prepare();
  co_return;
}

Task WidgetDiscoveryRoad::PresentRoutine() {
  co_await AnimateFill(Ticking::Yes);
  co_await Pause(0.5);
}

void WidgetDiscoveryRoad::SetNextData() {
  if (!_dataSubjectNext) return;
  // Looked up from the current points, so a gain already previews what comes after it while the
  // bar still stands at the old count.
  const PlayerMilestone* next = MilestoneExtensionMethods::GetNextMilestone(
      GetService<MilestoneService>()->OrderedMilestones(), _xpCurrent);
  _nextLevelText->SetActive(next);
  _maxLevelText->SetActive(!next);

  const MilestoneRewards rewards = next ? next->Rewards : MilestoneRewards();
  std::vector<uint32_t> cards;
  for (const ResearchPack& pack : rewards.ResearchPacks) {
    std::ranges::copy(pack.Contents.CardIds, std::back_inserter(cards));
  }
  int32_t juice = 0;
  for (const GrantCurrency& grant : rewards.GrantCurrencies) {
    if (ParseCurrency(grant.CurrencyType) == Currency::Tavo) juice += grant.Amount;
  }
  _dataSubjectNext->Set(MilestoneCardsDataElement(cards));
  _dataSubjectNext->Set(MilestoneProsDataElement(rewards.GrantPros));
  _dataSubjectNext->Set(MilestoneGameModeDataElement(rewards.GrantGameTypes));
  _dataSubjectNext->Set(CurrencyDataElement(Currency::Tavo, juice, 0));
}
