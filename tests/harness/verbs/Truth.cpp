// Whether what stands on the screen is what the services have.

#include "collection/builder/DeckBuilder.h"
#include "collection/card/CardDataSubject.h"
#include "collection/decks/Deck.h"
#include "collection/decks/ShowCardsScreen.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "engine/reflect/Json.h"
#include "server/Cards.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Sight.h"
#include "ui/binding/CardElements.h"

namespace harness {
namespace {
/// The first view that holds another copy than its service. Empty: none.
std::string OldCopy(Phone& phone) {
  const auto& cards = phone.Service<CardDatabaseService>();
  const auto& decks = phone.Service<DeckDatabaseService>();
  for (CardDataSubject* view : phone.GetWorld().FindAll<CardDataSubject>()) {
    const auto own = view->Get<PlayerCardDataElement>();
    if (!own || own->TutorialSimulation() || own->PlayerCardData().CardId == 0) continue;
    const std::string held = ToJson(own->PlayerCardData());
    const std::string real = ToJson(cards.GetPlayerCardData(own->PlayerCardData().CardId));
    if (held != real) {
      return fmt::format("{} shows {}, not {}", PathOf(view->GetObject()), held, real);
    }
  }
  const auto differs = [&](const DeckModel& deck) {
    const DeckModel real = decks.GetDeck(deck.DeckType, deck.Id);
    return deck.Id != 0 && real.Id != 0 && deck.PlayerId == real.PlayerId &&
           (deck.CardIds != real.CardIds || deck.Name != real.Name ||
            deck.IsValid != real.IsValid || deck.Metadata.IsFavorite != real.Metadata.IsFavorite ||
            ToJson(deck.Metadata.DeckCosmetics) != ToJson(real.Metadata.DeckCosmetics) ||
            deck.ProfessionalId != real.ProfessionalId);
  };
  for (const ShowCardsScreen* view : phone.GetWorld().FindAll<ShowCardsScreen>()) {
    if (differs(view->ShownDeck())) return "the preview of " + view->ShownDeck().Name;
  }
  for (const Deck* view : phone.GetWorld().FindAll<Deck>()) {
    if (differs(view->GetDeckData())) {
      return "the banner of " + view->GetDeckData().Name + " " + PathOf(view->GetObject());
    }
  }
  return {};
}

const Verb viewsAreTrue("views are true", "",
                        "no view shows an older card or deck than its service has",
                        [](Flow& flow, Step&) {
                          Phone& phone = flow.GetPhone();
                          std::string old;
                          if (flow.GetGame().PlayUntil(
                                  [&] { return (old = OldCopy(phone)).empty(); }, 3))
                            return;
                          flow.GetGame().Fail(old);
                        });
}  // namespace
}  // namespace harness
