/*
 * Lists the research packs, shows what is in one, and sells it. A purchase runs from
 * OnClickPurchase through the shop's reply to OpenPack, which shows the reward screen and then
 * reports back to whichever details screen is open for that pack. The reply and the opening can
 * outlive the screen that was tapped, so they work on copies of the pack and find the details
 * again by its id. The flag _rateLimited blocks further purchases until the opening is over or the
 * purchase has failed.
 */
#include "shop/packs/CardPackScreens.h"

#include "cards/card/CardDataSubject.h"
#include "core/ListenToAny.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/NewContent.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/progression/JourneyService.h"
#include "data/rewards/Celebrate.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/reflect/Register.h"
#include "shop/packs/CardPackView.h"
#include "shop/packs/ScreenRewardCardPack.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(ScreenCardPacks);
REGISTER_COMPONENT(ScreenCardPackDetails);

namespace {
/// Those in the pack that the player hasn't got.
std::vector<uint32_t> MissingCards(const Component& context, const ResearchPack& pack) {
  // The ids stay in the pack's order, which OnClickPurchase needs when it compares two of these
  // lists.
  std::vector<uint32_t> ids = pack.Contents.CardIds;
  std::erase_if(ids, [cards = context.GetService<CardDatabaseService>()](uint32_t id) {
    return cards->IsCardPurchased(id);
  });
  return ids;
}
}  // namespace

void ScreenCardPacks::Initialize() {
  // A second call on an open screen does nothing, or it would subscribe to the inventory and open
  // the overlay again.
  if (GetObject().IsActive()) return;
  GetObject().SetActive(true);
  ListPacks();
  ListenToAny<CardShopInventoryUpdated>(*this, &ScreenCardPacks::ListPacks);
  _screen->Open();
}

void ScreenCardPacks::ListPacks() {
  auto packs = GetService<ShopDatabaseService>()->CardShopResearchPacks().value_or(
      std::vector<ResearchPack>());
  // False sorts before true, so packs with something left to find lead. The minus turns the order
  // round: SortOrder 3 and 7 become -3 and -7, and 7 comes first. The cast precedes it, so the
  // negation is done in 64 bits. Packs that are equal in both keep the shop's order.
  std::ranges::stable_sort(packs, {}, [](const ResearchPack& pack) {
    return std::pair(pack.AllContentsOwned, -int64_t(pack.SortOrder));
  });
  SpawnEach(_shopItemTemplate, _cardPacksContainer, packs, &ResearchPack::Id,
            &CardPackShopItem::Initialize);
}

void ScreenCardPacks::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}

void ScreenCardPackDetails::Enabled() {
  ListenToAny<PlayerBalanceUpdated, CardShopInventoryUpdated>(*this,
                                                              &ScreenCardPackDetails::PublishOffer);
}

void ScreenCardPackDetails::Initialize(const ResearchPack& packData, bool isShopDisplay,
                                       bool reachedPackRequirement) {
  _researchPack = packData;
  _isShopDisplay = isShopDisplay;
  _reachedPackRequirement = reachedPackRequirement;
  _cardPackView->Initialize(packData, 1, true);
  const JourneyLocation& place =
      GetService<JourneyService>()->GetDistrictLocation(int32_t(packData.JourneyLocationId));
  Set(StringDataElement(packData.Name), "PackName");
  Set(AssetKeyDataElement(place.BackgroundAssetKey), "LocationBackground");
  PublishOffer();
  ListCards();
}

void ScreenCardPackDetails::PublishOffer() {
  const ResearchPack* sold = GetService<ShopDatabaseService>()->FindPack(_researchPack.Id);
  // A pack that the shop no longer lists keeps its last known name, cost and contents here, but
  // loses the purchase button.
  if (sold) _researchPack = *sold;
  const bool isComplete = _researchPack.AllContentsOwned;
  Set(BoolDataElement(_isShopDisplay && _reachedPackRequirement && sold && !isComplete),
      "ShowPurchaseButton");
  Set(StringDataElement(isComplete ? "You've collected all the cards in this set!"
                                   : "Guaranteed 1 unowned card from this set!"),
      "BodyText");
  const uint32_t cost = _researchPack.Cost;
  Set(StringDataElement(TextAutoStyler::FormatCost(cost, Currency::Token, "FREE")), "Price");
  Set(BoolDataElement(!GetService<PurchaseService>()->CanAffordPurchase(Currency::Token, cost)),
      "TooDear");
  _buttons->SetPrice(cost, Currency::Token);
}

void ScreenCardPackDetails::ListCards() {
  for (Object* card : _cardContainer->GetObject().Children()) card->Discard();
  _cardSubjects.clear();
  for (const uint32_t id : _researchPack.Contents.CardIds) {
    const CardDbRecord* record = GetService<CardDatabaseService>()->TryGetRecord(id);
    // A card that the database doesn't know gets no place in the list, so there may be fewer
    // subjects than ids in the pack.
    if (!record) continue;
    auto& card = *Instantiate(_cardTemplate, _cardContainer).Find<CardDataSubject>();
    card.ParseCardData({.card_db_record = *record});
    card.SetPurchasedState(*record, 0, 0, Currency::Token, false);
    _cardSubjects.push_back(card);
  }
}

void ScreenCardPackDetails::OpenScreen() {
  _screen->Open();
}

void ScreenCardPackDetails::Close() {
  // A player who left now would never see the pack opened.
  if (_buttons->IsBusy()) return;
  _screen->Close([this] { GetObject().Destroy(); });
}

void ScreenCardPackDetails::OnClickPurchase() {
  // The exchange sets the flag and tells whether it was set before, so a second tap does nothing.
  // Each way out of the purchase has to clear it again: SellAgainAfter once the opening has ended,
  // or the reply below when nothing was sold.
  if (std::exchange(_rateLimited, true)) return;
  auto* shop = GetService<ShopDatabaseService>();
  // The reply is bound to the shop service and not to this screen. The pack and the cards missing
  // from it are copied before the answer comes, as the collection may have changed by then and the
  // earlier state couldn't be recovered.
  _buttons->While(shop->PurchaseCardPack(_researchPack))
      .ThenOnce(*shop, [shop, pack = _researchPack,
                        missing = MissingCards(*shop, _researchPack)](const auto& reply) mutable {
        if (reply) {
          const ResearchPack& opened = reply.Answer.ResearchPack;
          if (opened.Id != 0) pack = opened;
          pack.Result = opened.Result;  // it may say no more
        } else {
          // The answer got lost, but not what was in the pack.
          const auto left = MissingCards(*shop, pack);
          // The first place where the lists differ is the card that was gained: with 4, 7, 9
          // missing before and 4, 9 now, they part at 7. If they are equal, or the reply isn't
          // done, the id is 0 and the purchase counts as failed.
          const auto card = std::ranges::mismatch(missing, left).in1;
          pack.Result = {.CardId = reply.IsDone() && card != missing.end() ? *card : 0};
        }
        if (reply || pack.Result.CardId != 0) return OpenPack(*shop, pack);
        if (const auto details = FindOpen(*shop, pack)) details->_rateLimited = false;
      });
}

Ref<ScreenCardPackDetails> ScreenCardPackDetails::FindOpen(const Component& shop,
                                                           const ResearchPack& pack) {
  Ref<ScreenCardPackDetails> found;
  shop.GetService<ScreenManager>()->TryGet<ScreenCardPackDetails>([&](auto& details) {
    // The open details may show another pack, which must neither be unlocked nor updated by this
    // one.
    if (details._researchPack.Id == pack.Id) found = details;
  });
  return found;
}

void ScreenCardPackDetails::OpenPack(const Component& shop, const ResearchPack& pack) {
  // Like those from the road it is new to him until he has looked at it, whatever happens
  // meanwhile.
  if (pack.Result.CardId != 0 && pack.Result.RebateType.empty())
    shop.GetService<NewContentPlayerPreference>()->AddRecords(
        {eNewContentType::Card, int(pack.Result.CardId)});
  Celebrate(shop, [pack, shop = &shop] {
    const Ref<ScreenCardPackDetails> details = FindOpen(*shop, pack);
    const auto onFocus = [details, pack] {
      if (details) details->OnOpened(pack);
    };
    // Called whether the reward screen opens or fails to. On failure it gets null, so the wait in
    // SellAgainAfter has nothing to wait for; without it the button would stay blocked.
    const auto awaitEnd = [details](const Ref<ScreenRewardCardPack>& opening) {
      if (details) details->Run(details->SellAgainAfter(opening));
    };
    shop->GetService<ScreenManager>()->Get<ScreenRewardCardPack>(
        [=](ScreenRewardCardPack& screen) {
          screen.Initialize(pack);
          screen.PresentSequence(onFocus);
          awaitEnd(screen);
        },
        {.Registered = false, .OnFailed = [=] {
           onFocus();
           awaitEnd(nullptr);
         }});
  });
}

Task ScreenCardPackDetails::SellAgainAfter(Ref<ScreenRewardCardPack> opening) {
  // The reference turns null once the reward screen is destroyed, as it is in its OnFinished.
  co_await Until([opening] { return !opening; });
  _rateLimited = false;
}

void ScreenCardPackDetails::OnOpened(const ResearchPack& pack) {
  for (const Ref<CardDataSubject>& card : _cardSubjects) {
    if (uint32_t(card->CardTemplateId()) == pack.Result.CardId) card->SetActivationState(true);
  }
  // The pack with its result is only a fallback: PublishOffer replaces it with the shop's entry if
  // there still is one.
  _researchPack = pack;
  PublishOffer();
}
