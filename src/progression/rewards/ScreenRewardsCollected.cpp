/*
 * Shows granted rewards as a row of tiles until the player closes it. Present adds to the lists of
 * rewards, gains and callbacks, builds the tiles anew and starts the Presentation task, which
 * fades in, waits for the closing flag, fades out, calls back and destroys the screen. Present may
 * come again at any point before that: it stops the running task and starts another on the same
 * lists. What the task has cleared by then decides whether the new rewards join the old row or
 * stand alone.
 */
#include "progression/rewards/ScreenRewardsCollected.h"

#include "cards/rewards/RewardWidget.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/currency/CurrencyService.h"
#include "data/rewards/RewardService.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "protocol/shop/CurrencyWidgets.h"
#include "shop/currency/RaisedCounters.h"

REGISTER_COMPONENT(ScreenRewardsCollected);

namespace {
/// More counters don't fit side by side.
constexpr size_t kMostRaisedCounters = 4;
constexpr size_t kLongRow = 4;
/// A long row starts this far to the right, and its scroll view pulls it in.
constexpr float kLongRowStart = 10000;
}  // namespace

void ScreenRewardsCollected::Present(const std::vector<Reward>& rewards, bool hideCurrencyWidgets,
                                     bool disableCurrencyDetails,
                                     std::function<void()> onCloseComplete) {
  // Another claim may be answered while it shows. Whoever waits for the first is told at the end,
  // too.
  StopTasks();
  // A fade out may be under way from the task that was just stopped, and would work against the
  // new fade in.
  StopTweens(*_screenFadeGroup);
  StopTweens(*_continueText);
  if (onCloseComplete) _onCloseComplete.push_back(std::move(onCloseComplete));

  // If the screen was already closing, the flag is still set, and the new task would end as soon
  // as it waited for it.
  _closing = false;
  // Taps count again once Presentation has faded the screen in.
  _fullscreenSkipBtn->SetInteractable(false);
  _continueText->SetAlpha(0);
  // What joins doesn't let the player see through the screen again.
  if (!GetObject().IsActive()) _screenFadeGroup->SetAlpha(0);
  // New rewards go to the end, so the places that earlier gains have stored still point to the
  // right tiles.
  _shown.insert(_shown.end(), rewards.begin(), rewards.end());
  for (Object* tile : _rewardsLayoutRoot->GetObject().Children()) tile->Discard();
  _tiles.clear();
  // The size depends on how many there are in all, which is why the old tiles are made again, too:
  // two stand at scale 2, and a third brings each of them to 2 * _crowdedScale.
  for (const Reward& reward : _shown) {
    _tiles.emplace_back(
        AddTile(reward, _shown.size() < 3 ? 2 : 2 * _crowdedScale, !disableCurrencyDetails));
  }
  // The first new reward's place in the whole row. With three shown, two of them new, it is 1, and
  // the new ones get 1 and 2.
  size_t place = _shown.size() - rewards.size();
  for (const Reward& reward : rewards) {
    _isGrandPrize |= reward.Metadata.IsGrandPrize;
    const Currency currency = RewardService::RewardTypeToCurrency(reward.Type);
    if (CurrencyService::HasBalance(currency) && !hideCurrencyWidgets) {
      _currencies.push_back({currency, reward.Amount, place});
    }
    ++place;
  }
  // There is room for one remark: the first in the row that isn't empty.
  const auto remark = std::ranges::find_if(
      _shown, [](const Reward& reward) { return !reward.Metadata.SubDescription.empty(); });
  _remark->SetText(remark == _shown.end() ? "" : remark->Metadata.SubDescription);
  _grandPrizeLook->SetActive(_isGrandPrize);
  GetObject().SetActive(true);
  PlaceRow(_shown.size());
  Run(Presentation());
}

// More can join while this is the last of the covers. The test for an empty list has to come
// first, since back() needs an element.
bool ScreenRewardsCollected::TakesMore() const {
  const std::vector<Object*> covers = GetService<ScreenManager>()->Covers();
  return !covers.empty() && covers.back() == &GetObject();
}

RewardWidget& ScreenRewardsCollected::AddTile(const Reward& reward, float scale, bool takesTaps) {
  RewardWidget& tile =
      Instantiate(reward.Metadata.IsGrandPrize ? _rewardTemplateGrandPrize : _rewardTemplate,
                  _rewardsLayoutRoot);
  tile.GetRect().SetSize(tile.GetRect().Size() * scale);
  tile.Initialize(reward);
  // Without details a tap on it is for the whole screen.
  if (auto* button = tile.Get<Button>()) button->SetEnabled(takesTaps && tile.HasDetails());
  return tile;
}

void ScreenRewardsCollected::PlaceRow(size_t tiles) {
  auto& list = *_rewardsLayoutRoot->FindAbove<ScrollView>();
  // Where a wide window shows it whole, it stands in the middle like a short one.
  const bool isLong = tiles >= kLongRow && _rewardsLayoutRoot->Size().x > list.Viewport().Size().x;
  list.SetEnabled(isLong);
  // Anchors and pivot at x 0 hold the row by its left edge, for scrolling; at 0.5 they centre it.
  const Vec2 start{isLong ? 0 : 0.5f, 0.5f};
  _rewardsLayoutRoot->SetAnchors(start, start);
  _rewardsLayoutRoot->SetPivot(start);
  _rewardsLayoutRoot->SetAnchoredPosition({isLong ? kLongRowStart : 0, 0});
}

Task ScreenRewardsCollected::Presentation() {
  PopIn();
  co_await FadeTo(*_screenFadeGroup, 1, 0.5).Ease(Ease::OutCirc);
  // The counters come up before the currencies set out for them.
  RaiseCounters();
  FlyCurrencies();
  // Not awaited, so a tap already counts while the text fades in.
  FadeTo(*_continueText, 1, 0.5).Ease(Ease::InOutCirc);
  _fullscreenSkipBtn->SetInteractable(true);

  co_await Until([this] { return _closing; });
  // Emptied before the fade out: rewards that arrive during it start a new row, without those the
  // player has tapped away. The callbacks stay until after the fade, so they aren't lost if the
  // task is stopped in between.
  _shown.clear();
  _currencies.clear();
  GetService<AudioManagerService>()->PlaySfxUI(std::exchange(_isGrandPrize, false)
                                                   ? "Challenge Mode/Grand Prize Collect"
                                                   : "Challenge Mode/Regular Prize Collect");
  Get<RaisedCounters>()->Raise({});  // they would lie on what comes to light
  co_await FadeTo(*_screenFadeGroup, 0, 0.3).Ease(Ease::OutQuad);
  // The list is taken out before the loop, so a callback that adds another doesn't change the
  // vector being walked.
  for (const auto& callback : std::exchange(_onCloseComplete, {})) callback();
  GetObject().Destroy();
}

void ScreenRewardsCollected::PopIn() {
  const float width = _frameRect->SizeDelta().x;
  ResizeTo(*_frameRect, {width, _frameHeight}, 0.4)
      .From(Vec2{width, _frameStartHeight})
      .Ease(Ease::OutCirc);
  ScaleTo(*_rewardsLayoutRoot, 1, 0.4)
      .From(0.5f)
      .Delay(0.1)
      .Ease(Ease::OutBack)
      .OnComplete(this, [this] {
        GetService<AudioManagerService>()->PlaySfxUI("Shop/Unlock Friend Cosmetic");
      });
  // The row has a fade of its own. When rewards join a visible screen, the screen keeps its alpha
  // and the row alone appears anew.
  FadeTo(_rewardsLayoutRoot->GetObject().GetOrAdd<GroupFade>(), 1, 0.25)
      .From(0.f)
      .Delay(0.1)
      .Ease(Ease::OutCirc);
  _rewardParticleSystem->Clear();
  _rewardParticleSystem->Play();
}

void ScreenRewardsCollected::FlyCurrencies() {
  bool isFirst = true;
  for (Gain& gain : _currencies) {
    // Gains stay listed until the screen closes, and this runs again whenever rewards join. The
    // mark keeps earlier ones from flying twice.
    if (std::exchange(gain.hasFlown, true)) continue;
    DispatchEvent(FlyCurrencyToBank{.AmountGained = gain.amount,
                                    .CurrencyType = gain.currency,
                                    .Context = _tiles[gain.place],
                                    .PlayAudio = std::exchange(isFirst, false)});
  }
}

void ScreenRewardsCollected::RaiseCounters() {
  std::vector<Currency> currencies;
  for (const Gain& gain : _currencies) {
    // One counter for each currency, in the order of the gains: Tavo, Token, Tavo raises two.
    // Gains that have flown count as well, so their counters stay up when more joins.
    if (std::ranges::count(currencies, gain.currency) == 0) currencies.push_back(gain.currency);
  }
  // With five different currencies none is raised, rather than an arbitrary four.
  if (currencies.size() > kMostRaisedCounters) currencies.clear();
  GetObject().GetOrAdd<RaisedCounters>().Raise(std::move(currencies));
}
