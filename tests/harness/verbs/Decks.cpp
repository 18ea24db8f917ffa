// What the deck builder promises.

#include "collection/builder/DeckBuilder.h"
#include "collection/card/CardDataSubject.h"
#include "protocol/collection/DeckCommands.h"
#include "server/Player.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {
const Verb deckIsSaved(
    "deck is saved", "", "the server's selected deck has the cards that the builder shows",
    [](Flow& flow, Step&) {
      Phone& phone = flow.GetPhone();
      const Object& builder = phone.GetWorld().FindAll<DeckBuilder>().at(0)->GetObject();
      flow.GetGame().WaitFor("the server to have the deck on the screen", [&] {
        std::vector<int32_t> shown;
        for (auto* strip : builder.FindByName("ParentForDeckCards")->FindAll<CardDataSubject>()) {
          shown.push_back(strip->CardTemplateId());
        }
        return phone.OnServer().Get<GetPlayerDecksResponse>().SelectedDeck.CardIds == shown;
      });
    });
}  // namespace
}  // namespace harness
