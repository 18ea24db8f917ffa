/*
 * Plays a signed-in player against the test's server and checks his friends, requests and
 * visibility. What he does goes through PlayerContactsService as a request, and the outcome is
 * awaited with PlayUntil; what others do is either dispatched as a message or done by a second
 * client. The fixture counts updates and gathers the names and errors that events carry. Tests
 * switch the server's replies to failure or silence by request name and must clear them before a
 * step that should succeed.
 */
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/social/PlayerContactsService.h"
#include "engine/device/Files.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/LiveMatches.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/session/ChangeScene.h"
#include "tests/harness/Game.h"
#include "tests/net/Neighbour.h"
#include "tests/net/OnlineTest.h"

namespace {
using testing::ElementsAre;
using testing::HasSubstr;
using Reply = server::GameServer::Reply;
using State = ContactUpdateState;

/// A player who looks at his contacts.
class ContactsTest : public OnlineTest {
 protected:
  // Signs in and loads the contacts before it adds its listeners, so the first loading isn't
  // counted in `updates`. `now` has been read from the earlier clock by then, since members are
  // initialised before this body runs.
  ContactsTest() {
    DateTime::SetClock([this] { return now; });
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    contacts.Request();
    EXPECT_TRUE(PlayUntil([this] { return contacts.IsLoaded(); }));
    Listen<PlayerContactsUpdated>([this](const auto&) { ++updates; });
    Listen<FriendRequestSent>(
        [this](const auto& event) { sentTo.push_back(event.PlayerInfo.NameAndHash.Name); });
    Listen<PlayerVisibilityUpdated>(
        [this](const auto& event) { visibilityErrors.push_back(event.Error); });
  }
  // Moves the test's clock, which otherwise stands still. It doesn't let the game run: a PlayUntil
  // must follow for the effect to be seen.
  void Wait(double seconds) { now = now + TimeSpan::FromSeconds(seconds); }
  // Hands the client a message as if the server had sent it. The name serves as the status too, so
  // a test can tell which of the two was taken over.
  void Push(State state, uint32_t id, const char* name = "Zoe") {
    ContactUpdateUserMessage message;
    message.State = state;
    message.SenderContactInfo = {
        .NameAndHash = {.Name = name}, .PlayerId = id, .Presence = {.Status = name}};
    view.DispatchEvent(message);
  }
  /// F for a friend, R and S for a request that was received or sent.
  std::string What(uint32_t id) {
    // A player in none of the lists gives an empty string, and one in several gives several
    // letters, so comparing with "F" also proves that no request is left.
    return std::string(contacts.IsFriend(id) ? "F" : "") + (contacts.IsIncoming(id) ? "R" : "") +
           (contacts.IsOutgoing(id) ? "S" : "");
  }
  bool Becomes(uint32_t id, const char* what) {
    return PlayUntil([=, this] { return What(id) == what; });
  }
  const std::string& LastPopup() { return around.popups.back()->Data.BodyText; }

  DateTime now = DateTime::UtcNow();
  PlayerContactsService& contacts = Service<PlayerContactsService>();
  int updates = 0;
  std::vector<std::string> sentTo, visibilityErrors;
};

TEST_F(ContactsTest, RequestsAreAnsweredAfterAMoment) {
  EXPECT_EQ(contacts.Friends().size(), 9u);
  EXPECT_EQ(contacts.RecentOpponents().size(), 7u);
  EXPECT_EQ(What(110) + What(113) + What(115), "RS");

  constexpr uint32_t kWilling = 115, kUnwilling = 117, kAway = 118;
  contacts.AddContact(kWilling);
  // This one is asked by name and hash rather than by id; the request must still end up with
  // player 117.
  contacts.AddContact(
      {.Name = "BeigeThunder", .HashId = contacts.RecentOpponents().at(2).NameAndHash.HashId});
  contacts.AddContact(kAway);
  for (uint32_t each : {kWilling, kUnwilling, kAway}) EXPECT_TRUE(Becomes(each, "S"));
  EXPECT_THAT(sentTo, ElementsAre("SirLosesALot", "BeigeThunder", "TwoCoinsLeft"));
  // Four seconds on the test's clock are enough for 115 to accept and 117 to refuse, while 118
  // hasn't answered.
  Wait(4);
  EXPECT_TRUE(Becomes(kWilling, "F"));
  EXPECT_TRUE(Becomes(kUnwilling, ""));
  EXPECT_EQ(What(kAway), "S");

  // Both have asked: they are friends at once, and no request is left.
  contacts.AddContact(110);
  EXPECT_TRUE(Becomes(110, "F"));
}

TEST_F(ContactsTest, WhatThePlayerDecidesIsAskedOnce) {
  const struct {
    std::function<void(PlayerContactsService&, uint32_t)> decide;
    uint32_t id;
    const char* request;
    const char* then;
  } cases[] = {
      {&PlayerContactsService::AcceptRequest, 110, "AcceptFriendRequestRequestV2", "F"},
      {&PlayerContactsService::DeclineRequest, 111, "DeclineFriendRequestRequestV2", ""},
      {&PlayerContactsService::CancelRequest, 113, "CancelFriendRequestRequestV2", ""},
      {&PlayerContactsService::Unfriend, 101, "UnfriendRequestV2", ""},
  };
  // Each decision is made four times but reaches the server three times: the second call comes
  // while the first is unanswered and sends nothing. After silence and after a refusal the player
  // may decide again, and the last time it succeeds.
  for (const auto& [decide, id, request, then] : cases) {
    SCOPED_TRACE(request);
    const std::string before = What(id);
    const auto asked = [this, name = request](size_t times) {
      return PlayUntil([&] { return Received(name).size() >= times; });
    };
    server->replies[request] = Reply::None;
    decide(contacts, id);
    decide(contacts, id);
    EXPECT_TRUE(asked(1));
    // Lets the time for an answer run out, which ends the waiting request and makes the first
    // pop-up.
    Skip(11);
    server->replies[request] = Reply::Failure;
    decide(contacts, id);
    EXPECT_TRUE(PlayUntil(
        [&, name = request] { return Logged(fmt::format("failure for request={}", name)) == 1; }));
    EXPECT_EQ(What(id), before);
    server->replies.clear();
    decide(contacts, id);
    EXPECT_TRUE(Becomes(id, then));
    EXPECT_EQ(Received(request).size(), 3u);
    EXPECT_EQ(std::exchange(around.popups, {}).size(), 2u);  // of the silence and of the refusal
  }
}

TEST_F(ContactsTest, WhoeverIsAcceptedIsAFriendBeforeTheNewListComes) {
  // With the contact list withheld, the new friend must be entered without it.
  server->replies["GetContactsDataRequestV2"] = Reply::None;
  contacts.AcceptRequest(110);
  EXPECT_TRUE(Becomes(110, "F"));
}

TEST_F(ContactsTest, RefusalsAreExplained) {
  const char* kTryAgain = "Error sending friend request. Try again later.";
  // Waits for a pop-up, compares it and empties the list, so that the next call can't be satisfied
  // by an old one.
  const auto explains = [this](const std::string& text) {
    EXPECT_TRUE(PlayUntil([this] { return !around.popups.empty(); })) << text;
    EXPECT_EQ(LastPopup(), text);
    EXPECT_EQ(around.popups.back()->Title, "Error");
    around.popups.clear();
  };
  contacts.AddContact({.Name = "No<b>body", .HashId = 12});
  // A word joiner after the opening bracket keeps the name from being read as markup, and the hash
  // 12 is padded to four digits. The escape takes exactly four hex digits, so the b after 2060 is
  // the name's own letter.
  explains("Unable to find player No<\u2060b>body#0012");
  contacts.AddContact(999);
  explains(kTryAgain);
  contacts.AddContact(102);
  explains("You are already friends with GrandmaWatt#1931");
  contacts.AcceptRequest(102);
  explains("You are already friends with GrandmaWatt#1931");
  contacts.CancelRequest(102);  // she has accepted it in the same moment
  explains("You are already friends with GrandmaWatt#1931");
  contacts.DeclineRequest(102);
  explains(kTryAgain);
  EXPECT_EQ(Logged("There is no such request."), 1);
  EXPECT_EQ(What(102), "F");

  contacts.Unfriend(999);  // who has already left him: that is no error
  Play(0.5);               // the lists have been read again
  // Without the pause before it, lists still on their way could count as updates below.
  updates = 0;
  view.DispatchEvent(SendFriendRequestResponseV2{.Pending = true});
  view.DispatchEvent(AcceptFriendRequestResponseV2{});
  EXPECT_EQ(updates, 0);
  EXPECT_TRUE(around.popups.empty() && sentTo.empty());
}

TEST_F(ContactsTest, FollowsWhatOthersDoInWhateverOrder) {
  // Each row is replayed for a new id from 200 on. Repeats don't pile up: two Created and one
  // Canceled leave nothing. Nor does a rejection end a friendship, as the last row shows.
  const struct {
    std::vector<State> pushes;
    const char* what;
  } cases[] = {
      {{State::Created}, "R"},
      {{State::Created, State::Created, State::Canceled}, ""},
      {{State::Canceled, State::Created}, "R"},
      {{State::Rejected, State::Updated, State::None, State(9)}, ""},
      {{State::Accepted}, "F"},
      {{State::Accepted, State::Accepted, State::Removed}, ""},
      {{State::Removed, State::Accepted, State::Rejected}, "F"},
  };
  uint32_t id = 200;
  for (const auto& [pushes, what] : cases) {
    updates = 0;
    for (State state : pushes) Push(state, id);
    EXPECT_EQ(What(id), what) << id;
    // Counted per message, even where the player's letters stay the same: the row of four that
    // leaves no letter still makes four updates.
    EXPECT_EQ(updates, int(pushes.size()));
    ++id;
  }
  Push(State::Accepted, 113);
  // An accepted request leaves the list of sent ones; otherwise this would read "FS".
  EXPECT_EQ(What(113), "F");
  Push(State::Rejected, 114);
  EXPECT_EQ(What(114), "");

  // Only what has changed is taken over.
  Push(State::Created, 110, "Impostor");
  // Player 110 is already waiting, so a second Created must not rename him.
  EXPECT_EQ(contacts.PendingReceived().at(110).NameAndHash.Name, "NotABot");
  Push(State::Updated, 102, "asleep");
  EXPECT_EQ(contacts.Friends().at(102).NameAndHash.Name, "GrandmaWatt");
  EXPECT_EQ(contacts.Friends().at(102).Presence.Status, "asleep");

  updates = 0;
  // None of this may tell of an update: a message with nothing filled in, a push after unloading,
  // and two of the three answers that loading needs. The third answer completes it and tells once.
  view.DispatchEvent(ContactUpdateUserMessage());
  view.DispatchEvent(PlayerLogOut{});
  contacts.Unload();
  Push(State::Created, 300);
  view.DispatchEvent(GetContactsDataResponseV2{});
  view.DispatchEvent(GetPendingContactsDataResponseV2{});
  Push(State::Created, 300);
  EXPECT_EQ(updates, 0);
  EXPECT_EQ(What(300), "");
  view.DispatchEvent(GetSuggestedContactsDataResponseV2{});
  EXPECT_TRUE(contacts.IsLoaded());
  EXPECT_EQ(updates, 1);
}

TEST_F(ContactsTest, PlayersOfTheSameServerMeet) {
  // Runs a second player on this test's own folder, so both share what the server keeps there. The
  // neighbour is player 2, and the player under test is 1, the id that the neighbour's requests
  // use below.
  Neighbour neighbour(folder.path);
  constexpr uint32_t kNeighbour = 2;
  neighbour.Send(SendFriendRequestRequestV2{.PlayerNameAndHash =
                                                PlayerNameAndHash{.Name = "Momo", .HashId = 4207}});
  ASSERT_TRUE(Becomes(kNeighbour, "R"));
  EXPECT_EQ(contacts.PendingReceived().at(kNeighbour).NameAndHash.ToString(), "Momo 2#4208");
  contacts.AcceptRequest(kNeighbour);
  EXPECT_TRUE(Becomes(kNeighbour, "F"));
  EXPECT_TRUE(neighbour.Hears(R"("State":3)"));

  const auto presence = [&] { return contacts.Friends().at(kNeighbour).Presence; };
  const auto isOnline = [&] { return presence().VisibilityId == PlayerVisibility::PlayerOnline; };
  EXPECT_TRUE(PlayUntil(isOnline));
  neighbour.Send(MatchPlayPracticeRequest{});
  EXPECT_TRUE(PlayUntil([&] { return presence().CurrentMatch.GameType == GameType::Practice; }));
  neighbour.Send(PlayerSetVisibilityRequest{.StatusID = PlayerVisibility::PlayerInvisible});
  EXPECT_TRUE(PlayUntil([&] { return !isOnline(); }));
  neighbour.Send(PlayerSetVisibilityRequest{.StatusID = PlayerVisibility::PlayerOnline});
  EXPECT_TRUE(PlayUntil(isOnline));

  neighbour.Send(UnfriendRequestV2{.PlayerId = 1});
  EXPECT_TRUE(Becomes(kNeighbour, ""));
  contacts.AddContact(kNeighbour);
  EXPECT_TRUE(neighbour.Hears(R"("State":1)"));
  neighbour.Send(DeclineFriendRequestRequestV2{.PlayerId = 1});
  EXPECT_TRUE(Becomes(kNeighbour, ""));
}

TEST_F(ContactsTest, FriendsComeAndGoAndPlay) {
  const auto busy = [this](uint32_t id) {
    return !contacts.Friends().at(id).Presence.CurrentMatch.Id.empty();
  };
  const auto online = [this](uint32_t id) {
    return contacts.Friends().at(id).Presence.VisibilityId == PlayerVisibility::PlayerOnline;
  };
  std::vector<MatchInfo> live;
  Listen<LobbyUpdateResponse>([&](const auto& lobby) { live = lobby.match_info_list; });
  // Clears first, so the matches it waits for come from a later answer. A lobby with no match at
  // all would count as no answer.
  const auto look = [&] {
    live.clear();
    Connection().SendCommand(LobbyUpdateRequest{});
    return PlayUntil([&] { return !live.empty(); });
  };
  ASSERT_TRUE(look());
  EXPECT_EQ(live.size(), 5u);
  EXPECT_TRUE(busy(101) && !online(107) && online(109));
  // They don't move before the server has begun to count.
  ASSERT_TRUE(PlayUntil([this] { return server->LatestPlayer()->others.nextMove != DateTime(); }));
  const auto kept = [this] { return ReadWholeFile(folder.path / "players"); };
  const auto before = kept();
  // After 61 seconds 107 has come and 109 has gone; 16 more bring 109 back.
  Wait(61);
  EXPECT_TRUE(PlayUntil([&] { return online(107) && !online(109); }));
  Wait(16);
  EXPECT_TRUE(PlayUntil([&] { return online(109); }));
  EXPECT_EQ(kept(), before) << "nothing of that is worth a write";

  // His match is played to its end, and after a rest he begins the next.
  const auto hisMatch = [&] { return contacts.Friends().at(101).Presence.CurrentMatch.Id; };
  const auto isListed = [&](const std::string& id) {
    return look() && std::ranges::count(live, id, &MatchInfo::id) == 1;
  };
  const std::string first = hisMatch();
  // The comma moves the clock a quarter of a second at each check. Without it the clock would
  // stand still while the game waits.
  EXPECT_TRUE(PlayUntil([&] { return Wait(0.25), !busy(101); }));
  EXPECT_FALSE(isListed(first));
  EXPECT_TRUE(PlayUntil([&] { return Wait(0.25), busy(101); }));
  EXPECT_NE(hisMatch(), first);
  EXPECT_TRUE(isListed(hisMatch()));
}

TEST_F(ContactsTest, ThePlayerCanBeInvisible) {
  auto& state = Service<AppState>();
  contacts.SetVisibility(PlayerVisibility::PlayerInvisible);
  ASSERT_TRUE(PlayUntil([this] { return visibilityErrors.size() == 1; }));
  // Passing the opposite of the expected value means that a value just handed back can't satisfy
  // the check, here and below.
  EXPECT_FALSE(state.GetStateVariable(StateKeys::KOnlineToggleState, true));
  server->replies["PlayerSetVisibilityRequest"] = Reply::Failure;
  contacts.SetVisibility(PlayerVisibility::PlayerOnline);
  ASSERT_TRUE(PlayUntil([this] { return visibilityErrors.size() == 2; }));
  EXPECT_FALSE(state.GetStateVariable(StateKeys::KOnlineToggleState, true));
  server->replies["PlayerSetVisibilityRequest"] = Reply::None;
  contacts.SetVisibility(PlayerVisibility::PlayerOnline);
  // The third request must have arrived before the time is skipped, so that it is the server's
  // silence that ends it.
  ASSERT_TRUE(PlayUntil([this] { return Received("PlayerSetVisibilityRequest").size() == 3; }));
  Skip(11);
  server->replies.clear();
  contacts.SetVisibility(PlayerVisibility::PlayerOnline);
  ASSERT_TRUE(PlayUntil([this] { return visibilityErrors.size() == 4; }));
  EXPECT_TRUE(state.GetStateVariable(StateKeys::KOnlineToggleState, false));
  const char* kFailed = "failed to set visibility";
  // In order: done, refused, unanswered, done. The toggle follows just the two that were done.
  EXPECT_THAT(visibilityErrors, ElementsAre("", kFailed, kFailed, ""));
}

TEST(Watching, AFriendsMatchMayBeOver) {
  harness::Game game;
  auto& contacts = game.Begin().Service<PlayerContactsService>();
  const size_t atTheStart = game.Received("GetContactsDataRequestV2").size();
  const auto readAgain = [&] {
    return game.Received("GetContactsDataRequestV2").size() - atTheStart;
  };
  contacts.SpectateContact("m1");
  game.InHand().ArriveIn("GameSceneContainer");
  EXPECT_TRUE(game.PlayUntil([&] { return game.Received("MatchJoinRequest").size() == 1; }));
  EXPECT_EQ(readAgain(), 0u);
  game.InHand().Service<PresenceManager>().ExitToMainMenu({.inSendMatchQuitCommand = true});
  game.InHand().ArriveIn("MainMenuMapScene");
  game.AllowError("This match is over.");
  // Counted again, since the way back may have read the contacts too. The match that is over must
  // add exactly one reading.
  const size_t before = readAgain();
  contacts.SpectateContact("one of yesterday");
  EXPECT_TRUE(game.PlayUntil([&] { return readAgain() == before + 1; }));
}
}  // namespace
