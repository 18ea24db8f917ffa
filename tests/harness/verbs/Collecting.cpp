// Short ways to the screens of cards, pros and skins, which many others open.

#include "collection/details/CardDetailsLevel.h"
#include "collection/pros/ProSelectScreen.h"
#include "collection/pros/ProfessionalSelectorList.h"
#include "collection/skins/CardCosmeticInspectorScreen.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {
// The card's ID must be read before "in" is looked for, as the step hands out its words in order.
const Verb openCardDetails("details", "CARD-ID [in deck]",
                           "opens a card's details, or those of the deck editor",
                           [](Flow& flow, Step& step) {
                             auto& cards = flow.GetPhone().Service<CardDatabaseService>();
                             const CardDbRecord& card = cards.GetRecord(step.Integer());
                             if (!step.Accept("in"))
                               return CardDetailsLevel::OpenDetails(cards, card, nullptr, nullptr,
                                                                    {});
                             // The word is optional: "in" alone already chooses the editor.
                             step.Accept("deck");
                             CardDetailsLevel::OpenDetailsDeckEditor(cards, card, nullptr, nullptr,
                                                                     {.Id = 1});
                           });

const Verb listPros("list pros", "[PRO-ID...]", "opens the list of all pros, or of these",
                    [](Flow& flow, Step& step) {
                      // Without IDs the set is empty and the last argument of Initialize is true;
                      // "list pros 3 7" gives the set of 3 and 7, and false. An ID that is given
                      // twice counts once.
                      std::set<int32_t> forced;
                      while (!step.AtEnd()) forced.insert(step.Integer());
                      flow.GetPhone().Service<ScreenManager>().Get<ProfessionalSelectorList>(
                          [forced](ProfessionalSelectorList& list) {
                            // The choice has no effect but this line in the log, which the verb
                            // "logged" can wait for.
                            const auto tell = [](int32_t id) { LogInfo("pro {} is chosen", id); };
                            list.Initialize(3, tell, forced, forced.empty());
                          });
                    });

// Builds a deck that has nothing but the pro and his default superpowers, and opens the screen on
// it. The deck is captured by value, so the callbacks don't depend on this function's locals,
// however late they run. What the player then changes is only logged, not saved to a deck here.
void ChooseProOfDeck(Flow& flow, Step& step) {
  const auto& pro =
      flow.GetPhone().Service<ProfessionalDatabaseService>().GetRecord(step.Integer());
  const DeckModel deck{.SuperpowerIds = pro.DefaultSuperpowers, .ProfessionalId = pro.id};
  flow.GetPhone().Service<ScreenManager>().Get<ProSelectScreen>([deck](ProSelectScreen& screen) {
    screen.Initialize(deck, [](const DeckModel& edited) {
      LogInfo("the deck has pro {} with {}", edited.ProfessionalId,
              fmt::join(edited.ChosenSuperpowers(), " "));
    });
  });
}
const Verb chooseProOfDeck("choose pro", "PRO-ID", "opens the pros of a deck that has this one",
                           ChooseProOfDeck);

// Sends just the event that listeners would get; the level itself isn't changed here. "class rises
// 2 4 5" reports class 2 going from 4 to 5.
const Verb raiseClass("class rises", "CLASS FROM TO", "as if the player's level in it had risen",
                      [](Flow& flow, Step& step) {
                        // The braces matter: they evaluate the three reads from left to right,
                        // whereas the arguments of a call in parentheses have no fixed order.
                        flow.GetPhone().Service<CardDatabaseService>().DispatchEvent(
                            CardClassLeveled{CardClass(step.Integer()), uint32_t(step.Integer()),
                                             uint32_t(step.Integer())});
                      });

// Goes through the shop's card cosmetics in their order and opens the inspector for the first skin
// that isn't unlocked yet. If there is none, it opens nothing and the step still passes, so a flow
// should look for the screen afterwards.
void OfferSingleSkin(Flow& flow, Step&) {
  Phone& phone = flow.GetPhone();
  const auto& shelf = phone.Service<ShopDatabaseService>().InventoryCardCosmetics();
  for (const auto& offer : shelf->GetShopProducts()) {
    // Must come before the cosmetic's ID is dereferenced below, which is meant for skins.
    if (offer->ProductType != ShopProductType::CardCosmeticSkin) continue;
    const auto skin =
        phone.Service<CosmeticDatabaseService>().GetCosmeticById(*offer->GetCosmeticId());
    if (skin.IsUnlocked) continue;
    // The return ends the search: one inspector is opened, with its own copies of skin and offer.
    return phone.Service<ScreenManager>().Get<CardCosmeticInspectorScreen>(
        [=](auto& inspector) { inspector.Initialize(skin, offer, false, true, false); });
  }
}
const Verb offerSingleSkin("offer skin", "", "opens the first skin of the shop, to be bought there",
                           OfferSingleSkin);
}  // namespace
}  // namespace harness
