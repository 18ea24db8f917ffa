/*
 * Checks how the deck service keeps its list, the selected deck and the server's verdict on it in
 * step. Offline tests dispatch answers by hand and compare the events that follow; online tests
 * let a test server answer and look at requests and popups too. A change is shown at once and
 * taken back if it can't be saved. Starting a match depends on this state, so the last tests
 * combine saving, reloading and playing. The events collected by the shared base have to be
 * emptied between steps, or an old one would satisfy a later check.
 */
#include "data/decks/DeckDatabaseService.h"
#include "data/decks/DeckEvents.h"
#include "engine/ui/UiRoot.h"
#include "tests/net/OfflineTest.h"
#include "tests/net/OnlineTest.h"
#include "ui/popups/PopUpScreen.h"
#include "ui/ways/Play.h"

namespace {
using testing::ElementsAre;
using testing::UnorderedElementsAre;

// A name that ends in "Copy" gets an A, and a character after " Copy" is counted on from A to Z, a
// to z and 0 to 9, then from A again. Anything else gets " Copy". "Copy1" has no space before the
// word, so its 1 isn't taken for a counter.
TEST(DeckNames, CopiesAreCounted) {
  const std::pair<const char*, const char*> cases[] = {
      {"Deck", "Deck Copy"},
      {"Deck Copy", "Deck CopyA"},
      {"Deck CopyA", "Deck CopyB"},
      {"Deck CopyZ", "Deck Copya"},
      {"Deck Copyz", "Deck Copy0"},
      {"Deck Copy9", "Deck CopyA"},
      {"Copy", "CopyA"},
      {"Copy1", "Copy1 Copy"},
      {"My Deck", "My Deck Copy"},
      {"", " Copy"},
      {"Naps, Punches and Other Hobbies!", "Naps, Punches and Other Hob Copy"},
      {"Naps, Punches and Other Hob Copy", "Naps, Punches and Other Ho CopyA"},
      {"Naps, Punches and Other Ho CopyA", "Naps, Punches and Other Ho CopyB"},
      {"Käse, Käse, Käse, Käse, Käse, Käse", "Käse, Käse, Käse, Käse, Käs Copy"},
  };
  // The long names show a limit of 32 characters, kept by shortening the front and never the
  // ending: "Naps, Punches and Other Hob" has 27, and " Copy" adds 5. Characters count, not bytes,
  // or the names with an ä would come out shorter.
  for (const auto& [name, copy] : cases) EXPECT_EQ(DeckDatabaseService::NameOfCopy(name), copy);
}

/// Writes down what the service tells the others.
template <class Base>
class WithDecks : public Base {
 protected:
  // The base is a template parameter, so its members are found through "this->", and "template" is
  // needed for the compiler to read the angle bracket as the start of a type list.
  WithDecks() {
    this->template Listen<DecksUpdated>([this](const auto&) { events.push_back("decks"); });
    this->template Listen<DeckSelected>([this](const auto&) { events.push_back("selected"); });
    this->template Listen<DeckCreated>([this](const auto& event) { Note("created", event.Deck); });
    this->template Listen<DeckUpdated>([this](const auto& event) { Note("updated", event.Deck); });
    this->template Listen<DeckDeleted>([this](const auto&) { events.push_back("deleted"); });
  }
  // The id is written down too. A deck that couldn't be created has the id 0.
  void Note(const char* what, const DeckModel& deck) {
    events.push_back(fmt::format("{} {}", what, deck.Id));
  }
  // Hands over the events and empties the list, so the next check sees what has come since.
  std::vector<std::string> Events() { return std::exchange(events, {}); }

  DeckDatabaseService& decks = this->template Service<DeckDatabaseService>();
  std::vector<std::string> events;
};

using DeckDatabaseTest = WithDecks<OfflineTest>;

TEST_F(DeckDatabaseTest, FollowsWhatTheServerSays) {
  const auto at = [](int hour) { return DateTime::From({2026, 12, 24, hour, 0, 0}); };
  // Before there are decks, nothing can be done with them.
  view.DispatchEvent(CreateDeckResponse{.Deck = {.Id = 9}});
  view.DispatchEvent(DeleteDeckResponse{.DeckId = 9});
  EXPECT_TRUE(events.empty());

  // Neither sorted by time nor unique by number: two decks have the id 1 and differ in their type.
  // The newest, 2, must end up in front.
  view.DispatchEvent(GetPlayerDecksResponse{
      .Decks = {{{.Id = 1, .Timestamp = at(10)},
                 {.Id = 2, .Timestamp = at(12)},
                 {.Id = 1, .DeckType = DeckType::Pro, .Timestamp = at(11)}}}});
  EXPECT_THAT(Events(), ElementsAre("decks", "selected"));
  EXPECT_EQ(decks.Decks().front().Id, 2u);
  // This list named no selected deck. IsLoaded() is true after the updates below, which do name
  // one.
  EXPECT_FALSE(decks.IsLoaded());

  // Valid but not marked as successfully updated, so it changes nothing and nobody is told.
  view.DispatchEvent(UpdateDeckResponse{
      .Deck = {.Id = 2, .Name = "Cats"}, .Valid = true, .SelectedDeck = {.Id = 2}});
  EXPECT_TRUE(events.empty());
  // The same answer twice: "updated" comes both times, "selected" just the first time, because
  // deck 2 already is the selected one at the second.
  for (int time = 0; time < 2; ++time) {
    view.DispatchEvent(UpdateDeckResponse{.Deck = {.Id = 2, .Name = "Cats"},
                                          .Valid = true,
                                          .SuccessfullyUpdated = true,
                                          .SelectedDeck = {.Id = 2}});
  }
  EXPECT_THAT(Events(), ElementsAre("updated 2", "selected", "updated 2"));
  EXPECT_EQ(decks.SelectedDeck().Name, "Cats");
  EXPECT_TRUE(decks.IsLoaded());
  EXPECT_TRUE(decks.PreMatchDeckValidation());

  // The player has no deck 7, so there is nothing to change.
  view.DispatchEvent(SetFavoriteDeckResponse{.Deck = {.Id = 7}});
  EXPECT_TRUE(events.empty());
  view.DispatchEvent(CreateDeckResponse{.Deck = {.Id = 2}});  // it has come with the list already
  view.DispatchEvent(CreateDeckResponse{.Error = "Too many decks."});
  // The failed creation is announced as well, with an empty deck, but it isn't added to the list.
  // Deck 2 isn't added a second time either, so there are still three.
  EXPECT_THAT(Events(), ElementsAre("created 2", "created 0"));
  EXPECT_EQ(decks.Decks().size(), 3u);

  // A ready-made deck with the same number stays.
  view.DispatchEvent(DeleteDeckResponse{.DeckId = 1});
  EXPECT_EQ(Logged("Expected to remove"), 0);
  // The player's own deck 1 went with the first answer. This one finds nothing to remove, since
  // the Pro deck doesn't count, and is logged but still announced.
  view.DispatchEvent(DeleteDeckResponse{.DeckId = 1});
  EXPECT_EQ(Logged("Expected to remove exactly one deck with id 1, instead remove count was 0"), 1);
  EXPECT_THAT(Events(), ElementsAre("deleted", "deleted"));
  EXPECT_EQ(decks.GetDeck(DeckType::Pro, 1).Id, 1u);
}

TEST_F(DeckDatabaseTest, NobodyPlaysWithADeckThatCannotBePlayed) {
  bool wantsToEdit = false;
  Listen<DeckValidationFailed>([&](const auto&) { wantsToEdit = true; });
  // No deck has been selected yet, which gives the general text. The second popup has the server's
  // reason.
  EXPECT_FALSE(decks.PreMatchDeckValidation());
  view.DispatchEvent(GetPlayerDecksResponse{.Decks = {{{.Id = 1, .InvalidReason = "Too heavy."}}},
                                            .SelectedDeck = {.Id = 1}});
  EXPECT_FALSE(decks.PreMatchDeckValidation());
  ASSERT_EQ(around.popups.size(), 2u);
  EXPECT_THAT(around.popups[0]->Data.BodyText, testing::StartsWith("Your deck is invalid!"));
  EXPECT_EQ(around.popups[1]->Data.BodyText, "Too heavy.");
  ASSERT_EQ(around.popups[1]->Data.ButtonActions.size(), 1u);
  // Presses the popup's button. The action expects a popup to work on, so it gets a new one.
  around.popups[1]->Data.ButtonActions[0](view.GetObject().Add<PopUp>());
  EXPECT_TRUE(wantsToEdit);
}

using DeckActionsTest = WithDecks<OnlineTest>;

TEST_F(DeckActionsTest, ADeckIsCopiedChangedPlayedAndThrownAway) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  decks.Load();
  ASSERT_TRUE(PlayUntil([this] { return decks.IsLoaded(); }));
  // Throws away what loading has told.
  Events();
  // Waits for an event and then forgets all that came, so the next call can't be satisfied by an
  // old one.
  const auto comes = [this](const std::string& event) {
    const auto came = [&] { return std::ranges::count(events, event) != 0; };
    EXPECT_TRUE(PlayUntil(came)) << event << " after " << testing::PrintToString(events);
    events.clear();
  };
  const size_t before = decks.Decks().size();

  // Each second tap comes before the answer.
  decks.DuplicateDeck(decks.GetDeck(DeckType::Pro, 1));
  decks.DuplicateDeck(decks.GetDeck(DeckType::Pro, 1));
  comes("created 104");
  // The copy of a ready-made deck belongs to the player, so it is found under the default type,
  // and being the newest it is in front.
  DeckModel deck = decks.GetDeck(DeckType::Default, 104);
  EXPECT_EQ(deck.Name, "Fully Charged Copy");
  EXPECT_TRUE(deck.IsValid) << deck.InvalidReason;
  EXPECT_EQ(decks.Decks().front().Id, 104u);

  decks.SetSelectedDeck(deck);
  comes("selected");
  deck.CardIds.pop_back();
  decks.UpdateDeck(deck, true);
  comes("updated 104");
  // The server has judged the 11 cards, and its words must reach the selected deck, not just the
  // copy in the list.
  EXPECT_EQ(decks.SelectedDeck().InvalidReason, "A deck has 12 cards. This one isn't finished.");
  EXPECT_FALSE(decks.PreMatchDeckValidation());
  deck.Metadata.IsFavorite = true;
  decks.SetFavoriteDeck(deck);
  comes("updated 104");
  EXPECT_TRUE(decks.SelectedDeck().Metadata.IsFavorite);

  decks.DeleteDeck(104);
  decks.DeleteDeck(104);
  // The deleted deck was the selected one, so the service has to choose another, and that one must
  // be playable.
  comes("selected");
  EXPECT_EQ(decks.Decks().size(), before);
  EXPECT_TRUE(decks.SelectedDeck().IsValid);
  // The failed check before the match left a popup behind, which would end the wait below too
  // early.
  around.popups.clear();
  decks.DeleteDeck(104);
  ASSERT_TRUE(PlayUntil([this] { return !around.popups.empty(); }));
  EXPECT_EQ(around.popups[0]->Title, "Deck Deletion Failed");
  EXPECT_EQ(Received("DuplicateDeckRequest").size(), 1u);
  // The second tap sent nothing while the first was unanswered. The third came after the answer,
  // was sent, and was refused because the deck is gone.
  EXPECT_EQ(Received("DeleteDeckRequest").size(), 2u);

  // No change fails in silence.
  using Serves = server::GameServer::Reply;
  for (const Serves serves : {Serves::Error, Serves::Failure, Serves::None}) {
    for (const char* change : {"Create", "Duplicate", "Update", "Delete"}) {
      server->replies[fmt::format("{}DeckRequest", change)] = serves;
    }
    around.popups.clear();
    // All four changes are under way together, so the popups may come in any order, and one
    // failure must not hide another.
    decks.CreateDeck();
    decks.DuplicateDeck(decks.SelectedDeck());
    decks.UpdateDeck(decks.SelectedDeck(), true);
    decks.DeleteDeck(decks.SelectedDeck().Id);
    if (serves == Serves::None) Skip(10.5);
    ASSERT_TRUE(PlayUntil([this] { return around.popups.size() >= 4; }));
    std::vector<std::string> titles;
    for (const auto& popup : around.popups) titles.push_back(popup->Title);
    EXPECT_THAT(titles, UnorderedElementsAre("Cannot Create Deck", "Cannot Duplicate Deck",
                                             "Cannot Save Deck", "Deck Deletion Failed"));
    // The server's own words, where it has some.
    EXPECT_EQ(around.popups[0]->Data.BodyText == "Please try again.", serves != Serves::Error);
  }
}

TEST_F(DeckActionsTest, ADeckCountsAsThePlayerHasMadeItUntilItCantBeSaved) {
  container.Add<UiRoot>();  // or the player would be nowhere
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  decks.Load();
  ASSERT_TRUE(PlayUntil([this] { return decks.IsLoaded(); }));
  int matches = 0;
  const auto play = [&] { PlayWhenReady(view, [&] { ++matches; }); };
  // Counts since the events were last emptied, so the second save waits for two and not for one
  // more.
  const auto answered = [&](size_t times) {
    return PlayUntil([&] { return std::ranges::count(events, "updated 101") == long(times); });
  };
  const DeckModel full = decks.SelectedDeck();
  DeckModel lacking = full;
  lacking.CardIds.pop_back();
  const auto shown = [this] { return decks.SelectedDeck().CardIds.size(); };

  // The list is older than the save that is under way, and so is its verdict.
  server->delays["UpdateDeckRequest"] = TimeSpan::FromSeconds(1);
  Events();
  decks.UpdateDeck(lacking, true);
  EXPECT_EQ(shown(), 11u);
  // This answer overtakes the delayed save and still holds the deck with 12 cards. It must not
  // replace the 11 the player sees.
  decks.GetPlayerDecks();
  ASSERT_TRUE(PlayUntil([this] { return std::ranges::count(events, "decks") == 1; }));
  EXPECT_EQ(shown(), 11u);
  // With a save under way the match is neither started nor refused. The decision waits for the
  // server, which then finds 11 cards too few and gives one popup.
  play();
  EXPECT_TRUE(around.popups.empty());
  ASSERT_TRUE(answered(1));
  Play(0.1);
  EXPECT_EQ(matches, 0);
  EXPECT_EQ(around.popups.size(), 1u);

  decks.UpdateDeck(full, true);
  // Two taps during one save must lead to one match.
  play();
  play();
  ASSERT_TRUE(answered(2));
  Play(0.1);
  EXPECT_EQ(matches, 1);

  // What can't be saved isn't played either.
  server->delays.clear();
  server->replies["UpdateDeckRequest"] = server::GameServer::Reply::Failure;
  decks.UpdateDeck(lacking, true);
  play();
  EXPECT_EQ(shown(), 11u);
  // The refused save brings back the 12 cards. That deck could be played, but the waiting match
  // was meant for the other one and is dropped.
  ASSERT_TRUE(PlayUntil([&] { return shown() == 12; }));
  EXPECT_EQ(matches, 1);
}

TEST_F(DeckActionsTest, ADeckThatHasntComeIsNotCalledInvalid) {
  SignIn();
  ASSERT_TRUE(PlayUntilConnected());
  int matches = 0;
  const auto play = [&] { PlayWhenReady(view, [&] { ++matches; }); };
  // Without decks there is no verdict, so the popup mustn't blame the deck. The tap isn't kept for
  // later either: the count is still 0 after loading, and it takes a second tap to play.
  play();
  ASSERT_TRUE(PlayUntil([this] { return decks.IsLoaded(); }));
  ASSERT_EQ(around.popups.size(), 1u);
  EXPECT_EQ(around.popups[0]->Title, "Something Went Wrong");
  EXPECT_EQ(matches, 0);
  play();
  EXPECT_TRUE(PlayUntil([&] { return matches == 1; }));
}
}  // namespace
