// What only other screens start: cutscenes, hints, profiles and the small screens.

#include "cards/rewards/ScreenCurrencyDetails.h"
#include "core/scenes/ScreenManager.h"
#include "data/social/PlayerContactsService.h"
#include "menu/people/ScreenPlayerStatsInspector.h"
#include "modes/bytezone/ScreenCardBytesCollected.h"
#include "tests/harness/Flow.h"
#include "tutorial/CutsceneService.h"
#include "tutorial/FtueService.h"

namespace harness {
namespace {
const Verb playCutscene("cutscene", "ID", "plays it as the account's road does",
                        [](Flow& flow, Step& step) {
                          flow.GetPhone().Service<CutsceneService>().PlayDiscoveryRoadCutscene(
                              uint32_t(step.Integer()), [] { LogInfo("the cutscene is over"); });
                        });

const Verb showHint("hint", "KEY", "shows it, as an info button does", [](Flow& flow, Step& step) {
  flow.GetPhone().Service<FtueService>().ShowFtue(step.Word(), true,
                                                  [] { LogInfo("the hint is over"); });
});

const Verb explainCurrency("explain", "CURRENCY [CARD-ID]", "opens a currency's details",
                           [](Flow& flow, Step& step) {
                             // The currency comes first and must be there; the card ID after it
                             // may be left out.
                             const Currency currency = ParseCurrency(step.Word());
                             // With nothing after the currency, card is 0; with 12 written there,
                             // card is 12.
                             const int card = step.AtEnd() ? 0 : step.Integer();
                             ScreenCurrencyDetails::Show(flow.GetPhone().Service<ScreenManager>(),
                                                         currency, card);
                           });

const Verb collectBytes("collect bytes", "CARD-ID...", "shows ten bytes of each as won",
                        [](Flow& flow, Step& step) {
                          // Each ID becomes a reward of its own, without merging: 4 7 4 gives
                          // three rewards of 10, two of them for card 4.
                          std::vector<Reward> won;
                          while (!step.AtEnd())
                            won.push_back(
                                {.Id = uint32_t(step.Integer()), .Type = "Bytes", .Amount = 10});
                          // The list is copied into the callback, so it doesn't depend on this
                          // step's variables when the screen is handed over.
                          flow.GetPhone().Service<ScreenManager>().Get<ScreenCardBytesCollected>(
                              [won](ScreenCardBytesCollected& screen) {
                                screen.Present(won, [] { LogInfo("the bytes are collected"); });
                              });
                        });

// Asks for the contacts, gathers all known people into one map until the wanted ID is among them,
// then hands that entry to the inspector screen.
void InspectContact(Flow& flow, Step& step) {
  const auto id = uint32_t(step.Integer());
  const bool isBrief = step.Accept("briefly");
  auto& contacts = flow.GetPhone().Service<PlayerContactsService>();
  contacts.Request();
  ContactMap known;
  // The map is built anew at each check, since the lists may fill while the game plays on.
  flow.GetGame().WaitFor("the contact", [&] {
    // Assigning drops what the last check gathered. The inserts below leave an existing entry
    // alone, so someone who is both a friend and a recent opponent keeps the friend's entry.
    known = contacts.Friends();
    known.insert(contacts.PendingReceived().begin(), contacts.PendingReceived().end());
    known.insert(contacts.PendingSent().begin(), contacts.PendingSent().end());
    for (const PlayerInfoAndStats& each : contacts.RecentOpponents())
      known.emplace(each.PlayerId, each);
    // Both are needed: the ID may turn up before the contacts count as loaded, or the contacts may
    // load without it.
    return contacts.IsLoaded() && known.contains(id);
  });
  // The lookup relies on the wait above having ended with the ID in the map. The entry is copied
  // into the callback, because the map is local to this function.
  flow.GetPhone().Service<ScreenManager>().Get<ScreenPlayerStatsInspector>(
      [isBrief, player = known.at(id)](ScreenPlayerStatsInspector& inspector) {
        // Both flags are true by default and false with "briefly"; they are not set apart from
        // each other.
        inspector.Initialize(player, !isBrief, !isBrief);
      });
}
const Verb inspectContact("inspect", "PLAYER-ID [briefly]",
                          "opens a contact's profile; briefly: as in a match", InspectContact);
}  // namespace
}  // namespace harness
