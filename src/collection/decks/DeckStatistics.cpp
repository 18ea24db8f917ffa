/*
 * Computes the figures shown for a deck: columns by cost, average cost, counts by card type and
 * ratings. Each InjectData looks the ids up in the card database and works from the whole list, so
 * nothing is carried over from the call before. The two event managers hand a deck's card ids to
 * the figures below them, one on UpdateEditableDeckUI, the other when it is called.
 * DeckFunctionsGraph needs the pro as well and, if it has a `_deck`, listens for itself.
 */
#include "collection/decks/DeckStatistics.h"

#include <cmath>

#include "collection/decks/Deck.h"
#include "collection/decks/ExpectedCardsOnDayGraph.h"
#include "core/GameEventDispatcher.h"
#include "data/cards/CardDatabaseService.h"
#include "data/decks/CardStatsCalculator.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Format.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "protocol/collection/DeckBuilderEvents.h"

REGISTER_COMPONENT(CardsByCostGraph);
REGISTER_COMPONENT(DeckBuilderAvgCostCounter);
REGISTER_COMPONENT(DeckBuilderCardCounter);
REGISTER_COMPONENT(DeckBuilderWidgetEventManager);
REGISTER_COMPONENT(DeckPreviewerWidgetEventManager);
REGISTER_COMPONENT(DeckFunctionsGraph);

namespace {
constexpr float kRatingPerPip = 100;

void FeedFigures(const Object& root, Search search, const DeckModel& deck) {
  for (auto* figure : root.FindAll<ICardTemplateInjectable>(search)) {
    figure->InjectData(deck.CardIds);
  }
}
}  // namespace

std::vector<PipGraphColumnData> CardsByCostGraph::Columns(const CardList& cards, int count) {
  std::vector<PipGraphColumnData> columns(size_t(count), PipGraphColumnData{});
  for (int cost = 1; cost <= count; ++cost) {
    PipGraphColumnData& column = columns[size_t(cost - 1)];
    for (const CardDbRecord* card : cards) {
      // Reflection has no cost of its own: it may turn out to be any of the cheap ones.
      const bool isReflection = card->canonical_name == "Reflection";
      // The last column is open-ended. With a count of 6, a card that costs 8 lands in column 6,
      // one that costs 0 in none, and Reflection in each of columns 1 to 5. The columns can
      // therefore add up to more than the number of cards.
      const bool belongs =
          cost < count ? card->cost == cost || isReflection : card->cost >= cost && !isReflection;
      // The bool adds 0 or 1. Cards that are neither friends nor powers are left out.
      column.Type1Pips += belongs && card->card_type == CardType::Friend;
      column.Type2Pips += belongs && card->card_type == CardType::Power;
    }
  }
  return columns;
}

void CardsByCostGraph::InjectData(std::span<const int32_t> cardIds) {
  auto* graph = Get<PipGraphWidget>();
  // The widget says how many columns it has, so the open-ended one is always its last.
  graph->DisplayCardData(
      Columns(GetService<CardDatabaseService>()->GetRecords(cardIds), graph->GetNumCategories()));
}

void DeckBuilderAvgCostCounter::InjectData(std::span<const int32_t> cardIds) {
  const float average = ExpectedCardsOnDayGraph::GetAvgAdjustedCoinCostPerCard(
      GetService<CardDatabaseService>()->GetRecords(cardIds));
  // Rounded as the float that it is: a 2.35 is a little less in double precision, and reads "2.4".
  _textMesh->SetText(Format::Number(std::round(average * 10) / 10, "F1"));
}

void DeckBuilderCardCounter::InjectData(std::span<const int32_t> cardIds) {
  const CardList cards = GetService<CardDatabaseService>()->GetRecords(cardIds);
  _textMesh->SetText(
      std::to_string(std::ranges::count(cards, _filterType, &CardDbRecord::card_type)));
}

void DeckBuilderWidgetEventManager::Created() {
  Listen(&DeckBuilderWidgetEventManager::OnEdited);
}

void DeckBuilderWidgetEventManager::OnEdited(const UpdateEditableDeckUI& event) {
  FeedFigures(GetObject(), Search::Active, event.DeckModel);
}

void DeckPreviewerWidgetEventManager::InjectData(const DeckModel& deck) {
  // Hidden figures are fed as well, so they are right when they are switched on later. The
  // builder's manager feeds active ones only.
  FeedFigures(GetObject(), Search::All, deck);
}

void DeckFunctionsGraph::Created() {
  // Without a `_deck` the graph shows just what it is injected with, and OnEdited, which
  // dereferences `_deck`, is never registered.
  if (_deck) Listen(&DeckFunctionsGraph::OnEdited);
}

void DeckFunctionsGraph::OnEdited(const UpdateEditableDeckUI& event) {
  const DeckModel& deck = event.DeckModel;
  // The event reaches the graphs of other banners too; only the one whose deck was edited may take
  // the new cards.
  if (_deck->GetDeckData().Equals(deck)) InjectData(deck.CardIds, deck.ProfessionalId);
}

void DeckFunctionsGraph::InjectData(std::span<const int32_t> cardIds, int32_t proId) {
  const auto* catalogue = GetService<CardDatabaseService>();
  CardList cards = catalogue->GetRecords(cardIds);
  // An empty deck is rated as empty. With the superpowers added, it would show ratings before it
  // had a single card.
  if (!cards.empty()) {
    const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(proId);
    std::ranges::copy(catalogue->GetRecords(pro.DefaultSuperpowers), std::back_inserter(cards));
  }
  const auto rate = [&](PipRatingsGraphWidgetRow& row, float (*rating)(const CardList&, float)) {
    // Rounds to the nearest whole pip, where a bare cast would cut 2.9 down to 2. In the default
    // rounding mode halves go to the even number: 2.5 gives 2 and 3.5 gives 4.
    row.InjectData({int(std::nearbyint(rating(cards, kRatingPerPip)))});
  };
  rate(*_collectionWidget, CardStatsCalculator::GetCollectionRating);
  rate(*_damageWidget, CardStatsCalculator::GetDamageRating);
  rate(*_drawWidget, CardStatsCalculator::GetDrawRating);
  rate(*_wtfWidget, CardStatsCalculator::GetWtfRating);
}
