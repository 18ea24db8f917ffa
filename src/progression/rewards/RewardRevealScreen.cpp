/*
 * Shows a set of rewards as tiles on one summary and reveals them one after another. Initialize
 * clears what an earlier run left and builds the tiles, StartSequence fits them into the view and
 * triggers the summary animation, and OnSummaryOpen brings in the back button and runs RevealAll.
 * The list of tiles is shared by these steps, so Initialize has to come first. Skip rushes the
 * tile that was started last.
 */
#include "progression/rewards/RewardRevealScreen.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "data/currency/CurrencyService.h"
#include "data/rewards/RewardService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "progression/rewards/RevealWidgets.h"
#include "shop/currency/RaisedCounters.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/layout/SpanGridLayoutGroup.h"
#include "ui/screens/FadesAway.h"

REGISTER_COMPONENT(RewardRevealScreen);
REGISTER_COMPONENT(VendingMachineRewardRevealScreen);

namespace {
/// With more tiles no counter is raised.
constexpr size_t kMostRaisedTiles = 4;

/// A heap of it, where there is a picture of one.
std::string HeapOf(const Reward& reward, Currency currency) {
  return currency == Currency::Unknown ? reward.GetIconAssetKey()
                                       : fmt::format("Exchange/{}Medium", EnumName(currency));
}
}  // namespace

void RewardRevealScreen::Initialize(const std::vector<Reward>& rewards,
                                    const std::map<uint32_t, PlayerCardData>& playerCards) {
  // It may be left over from a sequence that was broken off.
  StopTasks();
  GetObject().GetOrAdd<RaisedCounters>().Raise({});
  // The list is emptied before its tiles are discarded, so it never holds a discarded one.
  for (const auto& tile : std::exchange(_reveals, {})) tile->GetObject().Discard();

  for (const Reward& prize : AddUp(rewards)) {
    RevealWidget& tile = AddTile(prize.Type);
    if (auto* bytes = tile.As<CardByteRevealWidget>()) {
      // The cards are given as they were before the rewards, hence the simulated total: the tile
      // adds the bytes itself. A card that is not in the map starts from empty data.
      const auto owned = playerCards.find(prize.Id);
      bytes->Initialize(prize.Id, prize.Amount,
                        owned == playerCards.end() ? PlayerCardData() : owned->second, true);
    } else {
      const Currency currency = RewardService::RewardTypeToCurrency(prize.Type);
      tile.Subject().Set(CurrencyDataElement(currency, prize.Amount, 0));
      tile.Subject().Set(AssetKeyDataElement(HeapOf(prize, currency)), "Heap");
      tile.Subject().Set(StringDataElement(CurrencyService::GetNameFromCurrency(currency)), "Name");
    }
    // There is no separate unwrapping stage here: tiles are put in the summary from the start, so
    // this step comes before their reveal.
    tile.OnMoveToSummary();
  }
}

RevealWidget& RewardRevealScreen::AddTile(const std::string& rewardType) {
  const auto own = _rewardMap.find(rewardType);
  // A reward type without a template of its own gets the currency tile. The template chosen here
  // also decides which branch Initialize takes.
  return *_reveals.emplace_back(
      Instantiate(own == _rewardMap.end() ? _currencyTemplate : own->second, _rootSummary));
}

void RewardRevealScreen::StartSequence() {
  GetObject().SetActive(true);
  // All of them are seen at once.
  _rootSummary->LayoutNow();
  const float room = _rootSummary->FindAbove<ScrollView>()->GetRect().Height();
  // Shrinks the tiles to the height of the view but never enlarges them: 600 of room for 900 of
  // tiles gives a scale of 2/3, and for 400 it stays 1. The layout has to be up to date before the
  // height is read.
  _rootSummary->SetScale(std::min(room / _rootSummary->Height(), 1.f));
  _screenAnim->Trigger("Summary");
  GetService<AudioManagerService>()->PlaySfxUI(
      "Vending Machine/Vending Machine Prize Screen Pop Up");
}

void RewardRevealScreen::OnSummaryOpen() {
  _rootSummary->FindAbove<ScrollView>()->StopMovement();
  // A summary that was scrolled glides back to its start, after any leftover movement has been
  // stopped.
  if (_rootSummary->AnchoredPosition().y > 0) MoveTo(*_rootSummary, {}, 0.3).Along(Axis::Vertical);
  // Only now: it stands where the machine was pulled, and a thumb that taps on there would close
  // what nobody has seen.
  _backButton->GetObject().SetActive(true);
  FadeTo(*_summaryBackBtnFadeGroup, 1, 0.3);
  Run(RevealAll());
}

Task RewardRevealScreen::RevealAll() {
  std::vector<Currency> currencies;
  for (const auto& tile : _reveals) {
    const auto prize = tile->Subject().Get<CurrencyDataElement>();
    // Bytes belong to their card, and have no counter.
    if (prize && CurrencyService::HasBalance(prize->Type())) currencies.push_back(prize->Type());
  }
  // Done before the first reveal, so that the counters are up when amounts fly to them. What
  // counts is the tiles with a balance: 4 raise their counters, 5 raise none.
  if (currencies.size() <= kMostRaisedTiles) Get<RaisedCounters>()->Raise(std::move(currencies));

  _rootSummary->LayoutNow();
  const auto* grid = _rootSummary->Get<SpanGridLayoutGroup>();
  const auto columns = size_t(grid->CellCountX());
  // The last row comes first, and within a row the tiles go by index: 5 tiles in 3 columns are
  // revealed as 3, 4, 0, 1, 2. The test comes before the decrement, so the unsigned row stops at 0
  // without wrapping, and the minimum below ends a row that is not full.
  for (auto row = size_t(grid->CellCountY()); row-- > 0;) {
    for (size_t i = row * columns; i < std::min((row + 1) * columns, _reveals.size()); ++i) {
      _currentWidget = _reveals[i];
      // Not awaited, so reveals overlap; the pause alone sets the distance between their starts.
      Run(_currentWidget->Reveal());
      co_await Pause(_revealOffsetDuration);
    }
  }
}

// Before the first reveal there is no current tile. The pauses in RevealAll are not shortened, and
// tiles that start later play at their own speed.
void RewardRevealScreen::Skip() {
  if (_currentWidget) _currentWidget->Skip();
}

void RewardRevealScreen::Close() {
  GetObject().GetOrAdd<RaisedCounters>().Raise({});  // they would lie on what comes to light
  FadesAway::Begin(GetObject());
}
