/*
 * Builds the shop's card page from what the services hold at the moment. Events from the shop, the
 * player and his cards lead to `UpdateRows`, which starts one fill at a time; the fill waits for
 * its data and then builds the level-up row, the activation row and the packs in one go.
 * `CardOfferRow` compares offers by a content string, so unchanged tiles survive a refill. The
 * shown pack ids are the one choice the screen remembers between fills, and a new visit to the
 * shop clears it.
 */
#include "shop/cards/CardShopScreen.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTouchController.h"
#include "cards/rewards/RewardWidget.h"
#include "core/AfterEvents.h"
#include "core/ListenToAny.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyExchangeService.h"
#include "data/currency/CurrencyService.h"
#include "data/player/PlayerInfoService.h"
#include "data/progression/MilestoneService.h"
#include "data/rewards/DailyDripService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "shop/cards/CardLevelUpConfirmationShop.h"
#include "shop/packs/CardPackScreens.h"
#include "shop/packs/CardPackView.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/ScrollRectUtilities.h"
#include "ui/ways/Explain.h"
#include "ui/ways/GoTo.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(CardOfferRow);
REGISTER_COMPONENT(CardShopScreen);

namespace {
constexpr size_t kMostUnscrolledCards = 6;
constexpr size_t kMostShownPacks = 2;
}  // namespace

// The key by which a tile is kept or replaced. Since a filled tile isn't filled again, whatever
// should change its look has to change this string; hence the level's data and the purchased flag
// are part of it, though they aren't in the offer. The offer is copied because the shared one is
// const.
std::string CardOfferRow::ContentOf(const CardShopProduct& offer) const {
  const auto* cards = GetService<CardDatabaseService>();
  CardShopProduct shown = offer;
  shown.ShopSlot.RefreshTime = {};  // isn't seen on a tile
  return fmt::format("{} {} {}", ToJson(shown), ToJson(cards->GetCardLevel(offer.LevelOffer)),
                     cards->IsCardPurchased(uint32_t(offer.CardId)));
}

void CardOfferRow::Show(Offers<CardShopProduct> offers, bool forcePurchasable,
                        const Complete& complete) {
  const auto* cards = GetService<CardDatabaseService>();
  // Done before the counting, so dropped offers affect neither the layout nor the empty message.
  // `Fill` looks up the record of each offer that is left.
  std::erase_if(offers, [cards](const Offer& offer) {
    return offer->CardId == 0 || !cards->TryGetRecord(uint32_t(offer->CardId));
  });
  const bool scrolls = offers.size() > kMostUnscrolledCards;
  // Stores the new mode and compares it with the old one. Going from 6 offers to 7 turns false
  // into true, and the tiles must move from the grid to the scroller.
  if (std::exchange(_scrolls, scrolls) != scrolls) RecycleAllWidgets();  // they lie elsewhere
  _scroller->GetObject().SetActive(scrolls);
  _noScrollRoot->GetObject().SetActive(!scrolls);
  _availableUI->SetActive(!offers.empty());
  _noCardsUI->SetActive(offers.empty());
  SpawnEach(
      _cardTemplate, scrolls ? *_scroller->Content() : *_noScrollRoot, offers,
      [this](const Offer& offer) { return ContentOf(*offer); },
      [&](CardDataSubject& tile, const Offer& offer) {
        // A tile with this element was filled by an earlier call and stays untouched, including
        // its purchase state.
        if (tile.Get<ShopProductDataElement>()) return;
        Fill(tile, offer, forcePurchasable);
        if (complete) complete(tile, *offer);
      });
}

void CardOfferRow::Fill(CardDataSubject& tile, const Offer& offer, bool forcePurchasable) {
  const auto* cards = GetService<CardDatabaseService>();
  const CardDbRecord& record = cards->GetRecord(offer->CardId);
  tile.ParseCardData({.card_db_record = record});
  const bool isActivated = cards->GetPlayerCardData(uint32_t(offer->CardId)).Activated;
  // Without stock nothing is for sale. With stock, a card that is already activated can be bought
  // in the level-up row, which forces it, but not in the activation row.
  const bool purchasable = offer->ShopSlot.Stock > 0 && (forcePurchasable || !isActivated);
  const int32_t cost = AsPrice(offer->Cost);
  const PurchaseState state = tile.SetPurchasedState(record, cost, 0, offer->Currency, purchasable);
  tile.Set(BoolDataElement(purchasable), "CanPurchase");
  tile.SetTimeRemainingState(0);
  tile.Set(IntDataElement(offer->LevelOffer), "OfferLevel");
  // Carries the state worked out above to the buttons on the tile, and also marks the tile as
  // filled for `Show`.
  tile.Set(ShopProductDataElement(offer, {record.card_template_id, state, offer->Currency, cost}));
  tile.Set(BoolDataElement(true), "Purchasable");
  tile.Get<CardTouchController>()->SetupDetailsShop(tile);
  // The day may have ended under a thumb.
  if (auto* price = tile.GetObject().Find<BusyGroup>()) price->Rest();
}

void CardOfferRow::SetMessage(std::string_view whyEmpty) {
  _message->SetText(whyEmpty);
}

void CardShopScreen::Enabled() {
  UpdateRows();
  UpdateDailyDrip();
  ListenToAny<LocalPlayerInfoUpdated, CardShopInventoryUpdated>(*this, &CardShopScreen::UpdateRows);
  // After a pack his cards come later than the shop's offers, one of which may be his by now.
  ListenToAny<PlayerCardsUpated>(*this, &CardShopScreen::UpdateRows);
  ListenToAny<DailyDripUpdated>(*this, &CardShopScreen::UpdateDailyDrip);
  ListenToAny<CurrencyExchangePurchaseCalculatedProduct>(*this, &CardShopScreen::OnExchanged);
  ListenToAny<SetFocused>(*this, &CardShopScreen::OnFocus);
  Listen(&CardShopScreen::OnTabChanged);
}

void CardShopScreen::OnTabChanged(const TabChangedEvent& event) {
  if (event.newPage != MenuPage::Shop) return;
  _shownPacks.clear();  // others at each visit
  UpdateRows();
}

void CardShopScreen::UpdateRows() {
  // Several events in a row share one fill. A request dropped while the fill still waits loses
  // nothing, because the data is read after the waits.
  if (!_filling.Running()) _filling = Run(FillRows());
}

Task CardShopScreen::FillRows() {
  co_await AfterEvents();
  const auto* shop = GetService<ShopDatabaseService>();
  const auto* cards = GetService<CardDatabaseService>();
  // The rows need both: the inventory is dereferenced without a further check, and the offers are
  // matched against the card records.
  co_await Until([=] { return shop->InventoryCardShopActivate() && cards->IsLoaded(); });
  UpdateLevelUpCards();
  UpdateActivateCards();
  UpdatePacks();
}

void CardShopScreen::UpdateLevelUpCards() {
  auto offers = GetService<ShopDatabaseService>()->InventoryCardShopLevelUp()->GetShopProducts();
  // The message may arrive later than the row itself, as it depends on the milestones being
  // loaded.
  DatabaseSeviceMethods::WhenLoaded(
      *GetService<MilestoneService>(), *this, [this](const MilestoneService& road) {
        _levelUpCards->SetMessage(MilestoneExtensionMethods::GetNextMilestone(
                                      road.OrderedMilestones(), road.CurrentResearchPoints())
                                      ? "Play matches to research new cards!"
                                      : "You’ve reached the end of <b>Ruzarerar Urov</b>.");
      });
  // A level-up starts from a level the player has, so an offer of level 1 or less is logged and
  // dropped. Offers with card 0 pass here without a log entry and are removed by `Show`.
  std::erase_if(offers, [](const auto& offer) {
    if (offer->CardId == 0 || offer->LevelOffer > 1) return false;
    LogError(
        "[CardShopScreen](UpdateLevelUpCards) ERROR : Unpurchased card populated in Level Up "
        "Shop CardId : {} LevelOffer: {}",
        offer->CardId, offer->LevelOffer);
    return true;
  });
  // Forced, because cards to level up are normally activated, which would otherwise bar their
  // sale. An offer of level 5 is shown as going from 4 to 5.
  _levelUpCards->Show(offers, true, [this](CardDataSubject& tile, const CardShopProduct& offer) {
    const auto& level = GetService<CardDatabaseService>()->GetCardLevel(offer.LevelOffer);
    tile.Set(IntDataElement(level.ResearchPointsAwarded), "RP");
    tile.Set(IntDataElement(offer.LevelOffer - 1), "LevelFrom");
    tile.Set(IntDataElement(offer.LevelOffer), "LevelTo");
    // A sold-out tile keeps the touch behaviour that `Fill` gave it; the others have their short
    // press replaced by the confirmation.
    if (offer.ShopSlot.Stock == 0) return;
    tile.Get<CardTouchController>()->OnShortPress = [this, &tile] { ConfirmLevelUp(tile); };
  });
}

void CardShopScreen::ConfirmLevelUp(const CardDataSubject& card) {
  if (card.Get<CardTouchController>()->IsDragging()) return;
  // Card data and offer are captured by value, so the screen doesn't depend on the tile, which may
  // have been replaced by the time the callback runs.
  const PlayerCardDataElement copy(
      GetService<CardDatabaseService>()->GetPlayerCardData(uint32_t(card.CardTemplateId())),
      GetService<CurrencyService>()->WildByteBalance(), false);
  GetService<ScreenManager>()->Get<CardLevelUpConfirmationShop>(
      [copy, offer = card.Get<ShopProductDataElement>()](CardLevelUpConfirmationShop& screen) {
        DataSubject& subject = *screen.GetObject().Get<DataSubject>();
        subject.Set(copy);
        subject.Set(*offer);
        // Activated last: the screen gives up its setup if the card data isn't on the subject yet.
        screen.GetObject().SetActive(true);
      });
}

void CardShopScreen::UpdateActivateCards() {
  const auto* cards = GetService<CardDatabaseService>();
  // Friend and Power cards alone are counted; a card of another type passes whether activated or
  // not.
  const bool hasAll = std::ranges::all_of(cards->Cards(), [cards](const CardDbRecord& card) {
    return (card.card_type != CardType::Friend && card.card_type != CardType::Power) ||
           cards->GetPlayerCardData(uint32_t(card.card_template_id)).Activated;
  });
  _activateCards->SetMessage(hasAll ? "You’ve activated all available cards!"
                                    : "Level up cards to research new cards!");
  _activateCards->Show(
      GetService<ShopDatabaseService>()->InventoryCardShopActivate()->GetShopProducts(), false);
}

void CardShopScreen::UpdatePacks() {
  auto packs = GetService<ShopDatabaseService>()->CardShopResearchPacks().value_or(
      std::vector<ResearchPack>());
  // Decided before the owned packs are removed. If the shop has packs but the player owns all
  // their contents, the section stays visible and shows its text instead.
  _cardPacksSectionRoot->SetActive(!packs.empty());
  std::erase_if(packs, [](const ResearchPack& pack) { return pack.AllContentsOwned; });
  _cardPacksRoot->GetObject().SetActive(!packs.empty());
  _noPacksText->SetActive(packs.empty());
  // Those that lie there stay under the player's finger; others come in empty places only.
  std::erase_if(_shownPacks,
                [&](uint32_t id) { return std::ranges::count(packs, id, &ResearchPack::Id) == 0; });
  // Shuffled just when a place is free. With pack 7 shown and the order now 9, 7, 3, the loop adds
  // 9 and stops at two; 7 keeps its first place.
  if (_shownPacks.size() < kMostShownPacks) Random::Current().Shuffle(packs);
  for (const ResearchPack& pack : packs) {
    if (_shownPacks.size() == kMostShownPacks) break;
    if (std::ranges::count(_shownPacks, pack.Id) == 0) _shownPacks.push_back(pack.Id);
  }
  SpawnEach(_cardPackShopItemTemplate, _cardPacksRoot, _shownPacks, std::identity(),
            [&packs](CardPackShopItem& item, uint32_t id) {
              // The search finds its pack, since ids missing from `packs` were erased above and
              // the added ones came from it.
              item.Initialize(*std::ranges::find(packs, id, &ResearchPack::Id));
            });
}

void CardShopScreen::UpdateDailyDrip() {
  const auto& present = GetService<DailyDripService>()->InventoryDailyDrip();
  // Without a present the widget is left as it is.
  if (present) _dailyDripProduct->Initialize(present->Item, present->Claimed);
}

void CardShopScreen::OnExchanged() {
  GetService<ShopDatabaseService>()->RefreshCardLevelShop();
}

void CardShopScreen::OnFocus() {
  Run(ScrollToTodaysOffers());
}

Task CardShopScreen::ScrollToTodaysOffers() {
  // On the way back from a match the shelves are still empty.
  co_await _filling;
  // Gives the freshly filled rows the rest of the frame before the page snaps to them. Without a
  // scroll view above, nothing moves.
  co_await EndOfFrame();
  if (auto* page = FindAbove<ScrollView>()) {
    ScrollRectUtilities::SnapTo(*page, *_todaysOffersRoot, true);
  }
}

void CardShopScreen::OnClickInfoButton() {
  Explain(*this, "FtueCardActivatorInfo", true);
}

void CardShopScreen::OnClickMorePacks() {
  GetService<ScreenManager>()->Get<ScreenCardPacks>(&ScreenCardPacks::Initialize);
}
