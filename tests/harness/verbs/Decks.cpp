// What the deck builder promises, and what only the account's road shows.

#include "cards/card/CardDataSubject.h"
#include "collection/builder/DeckBuilder.h"
#include "collection/decks/ProDeckScreens.h"
#include "core/scenes/ScreenManager.h"
#include "data/decks/DeckDatabaseService.h"
#include "protocol/collection/DeckCommands.h"
#include "server/Player.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {
// Reads the strips on the screen and the server's answer afresh at each check, until both agree.
const Verb deckIsSaved(
    "deck is saved", "", "the server's selected deck has the cards that the builder shows",
    [](Flow& flow, Step&) {
      Phone& phone = flow.GetPhone();
      // at(0) throws if no deck builder is open, which fails the step at once instead of waiting.
      const Object& builder = phone.GetWorld().FindAll<DeckBuilder>().at(0)->GetObject();
      flow.GetGame().WaitFor("the server to have the deck on the screen", [&] {
        std::vector<int32_t> shown;
        for (auto* strip : builder.FindByName("ParentForDeckCards")->FindAll<CardDataSubject>()) {
          shown.push_back(strip->CardTemplateId());
        }
        // Compares the vectors, so order and duplicates count: 5, 5, 9 on the screen doesn't match
        // 5, 9, 5 on the server.
        return phone.OnServer().Get<GetPlayerDecksResponse>().SelectedDeck.CardIds == shown;
      });
    });

// The selected deck is copied before the wait, so a later change of the selection doesn't alter
// what is looked for. Until the hall has a match for the player the pointer is null and the wait
// goes on. The seat must be his own, compared by address, or an opponent with the same cards would
// do.
void CheckDeckIsPlayed(Flow& flow, Step&) {
  server::Player& player = flow.GetPhone().OnServer();
  const DeckModel deck = flow.GetPhone().Service<DeckDatabaseService>().SelectedDeck();
  flow.GetGame().WaitFor("a match with the selected deck", [&] {
    const auto* match = player.GetHall().MatchOf(player);
    return match && std::ranges::any_of(match->GetPlan().seats, [&](const auto& seat) {
             return seat.player == &player && seat.deck.Id == deck.Id &&
                    seat.deck.CardIds == deck.CardIds;
           });
  });
}
const Verb deckIsPlayed("deck is played", "",
                        "the player's match has the deck that he has selected", CheckDeckIsPlayed);

// Plays the screen's sequence only; the deck isn't unlocked by this. The ID is looked up among the
// decks of type Pro.
const Verb revealDeck("reveal deck", "ID", "shows a ready-made deck as just unlocked",
                      [](Flow& flow, Step& step) {
                        Phone& phone = flow.GetPhone();
                        const DeckModel deck = phone.Service<DeckDatabaseService>().GetDeck(
                            DeckType::Pro, step.Integer());
                        phone.Service<ScreenManager>().Get<ProDeckUnlockedScreen>(
                            [deck](auto& screen) { screen.PlayUnlockSequence(deck); });
                      });
}  // namespace
}  // namespace harness
