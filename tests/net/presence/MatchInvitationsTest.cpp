/*
 * Checks how a challenge between two players is sent, answered, called off and left to run out,
 * seen from either end. One fixture plays the whole game against a harness server and looks at
 * what the server received and which scene the phone is in. The other dispatches messages straight
 * into the view and reads the log and the events that follow. Both keep a count of log lines since
 * their last question, so asking twice about the same thing gives a different answer the second
 * time.
 */
#include <boost/json/value.hpp>

#include "core/GameEventDispatcher.h"
#include "engine/assets/Assets.h"
#include "engine/sound/Sound.h"
#include "net/presence/InvitingPlayer.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/players/ContactCommands.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/harness/Game.h"
#include "tests/net/Neighbour.h"
#include "tests/net/OfflineTest.h"

namespace {
using testing::ElementsAre;
using State = InvitationState;

constexpr MatchPreferences kTimed{.GameMode = GameMode::Constructed, .TimerOn = true};

MatchInvitationUserMessage Invitation(State state, int sender, int target,
                                      const char* uuid = "one") {
  MatchInvitationUserMessage message;
  message.State = state;
  message.SenderPlayerId = sender;
  message.TargetPlayerId = target;
  message.Uuid = uuid;
  message.Preferences.GameMode = GameMode::Constructed;
  return message;
}

/// The player challenges friends of whom the server knows.
class ChallengeTest : public testing::Test {
 protected:
  // Begins in the menu and ends in the match's scene, where the player waits for the answer. It
  // waits for the menu itself, so it can be called again while he is still on his way there.
  void Challenge(uint32_t friendId) {
    phone.ArriveIn("MainMenuMapScene");
    Presence().SendMatchInvitation({.PlayerId = friendId}, kTimed);
    phone.ArriveIn("GameSceneContainer");
  }
  /// Whether he has set out for the menu since the last question.
  bool Leaves() {
    // True for exactly one new line in the log: with 1 counted before and 2 now, the old 1 equals
    // 2 - 1, but with none or two new ones it doesn't. The count is renewed either way, so each
    // departure has to be asked about before the next.
    const int exits = game.Logged("[PRS] Exiting to main menu.");
    return std::exchange(_exits, exits) == exits - 1;
  }
  /// What the server has heard, latest.
  State LastWord() {
    // There must be a message already, as back() of an empty list is undefined; the tests wait for
    // the first one before they ask. The invitation lies in the envelope's command_data and is
    // read by way of its reflected type.
    MatchInvitationUserMessage message;
    const std::string text = game.Received("MatchInvitationUserMessage").back();
    const JsonDocument envelope(text);
    ReadJson(*envelope.Root().Find("command_data"), *FindType(typeid(message)), &message);
    return message.State;
  }
  PresenceManager& Presence() { return phone.Service<PresenceManager>(); }
  NetworkedConnection& Online() { return phone.Service<NetworkedConnection>(); }

  harness::Game game;
  harness::Phone& phone = game.Begin();

 private:
  int _exits = 0;
};

TEST_F(ChallengeTest, AFriendWhoHasTimePlays) {
  Challenge(102);
  ASSERT_TRUE(
      game.PlayUntil([this] { return Presence().ActiveGameType == GameType::FriendMatch; }));
  EXPECT_FALSE(Presence().HasMatchInvitation());
}

TEST_F(ChallengeTest, AFriendWhoDoesntAnswerIsWaitedForInVain) {
  constexpr int kBusy = 101;
  // His match would end after a minute.
  phone.OnServer().others.nextMove = DateTime::Max();
  Challenge(kBusy);
  EXPECT_EQ(phone.TextOf("Status"), "Challenge sent. Now we look casual");
  ASSERT_TRUE(
      game.PlayUntil([this] { return !game.Received("MatchInvitationUserMessage").empty(); }));
  // A fresh challenge leaves the phone with None; the friend gets another number, as the test with
  // a neighbour shows.
  EXPECT_EQ(LastWord(), State::None);
  phone.Tap("Cancel");
  ASSERT_TRUE(game.PlayUntil([this] { return !game.Received("MatchQuitCommand").empty(); }));
  EXPECT_EQ(LastWord(), State::Canceled);
  EXPECT_TRUE(Leaves());

  Challenge(kBusy);
  // The invitation runs out between 64 and 66 seconds after he has arrived: at 64 it is still
  // there, at 66 it is gone and he is leaving.
  game.Play(64);
  EXPECT_TRUE(Presence().HasMatchInvitation());
  game.Play(2);
  EXPECT_FALSE(Presence().HasMatchInvitation());
  EXPECT_TRUE(Leaves());
  ASSERT_TRUE(game.PlayUntil([this] { return LastWord() == State::Canceled; }));

  const struct {
    State answer;
    const char* button;
  } bad[] = {{State::Rejected, "Leave"}, {State::Failed, "Okay"}};
  for (const auto& [answer, button] : bad) {
    Challenge(kBusy);
    ASSERT_TRUE(Presence().HasMatchInvitation());
    // A copy with only the state changed, so that the answer carries the id and the players of the
    // challenge that is still open.
    MatchInvitationUserMessage message = *Presence().MatchInvitation();
    message.State = answer;
    phone.OnServer().Send(message);
    phone.Tap(button);
    EXPECT_TRUE(Leaves());
    EXPECT_FALSE(Presence().HasMatchInvitation());
  }
  phone.ArriveIn("MainMenuMapScene");
}

TEST_F(ChallengeTest, PlayersOfTheSameServerPlayEachOther) {
  Neighbour neighbour(game.Folder());
  neighbour.Send(SendFriendRequestRequestV2{.PlayerId = 1});
  neighbour.Send(GetContactsDataRequestV2{});
  ASSERT_TRUE(neighbour.Hears("GetContactsDataResponseV2"));
  Online().SendCommand(AcceptFriendRequestRequestV2{.PlayerId = 2});
  ASSERT_TRUE(neighbour.Hears("ContactUpdateUserMessage"));

  Challenge(2);
  // The neighbour hears raw JSON, so states are looked for by number: 1 when the challenge
  // arrives, 4 once it is called off, and 3 further down when the player accepts.
  ASSERT_TRUE(neighbour.Hears(R"("State":1)"));
  Presence().CancelMatchInvitation(*Presence().MatchInvitation());
  ASSERT_TRUE(neighbour.Hears(R"("State":4)"));
  Presence().ExitToMainMenu({});
  phone.ArriveIn("MainMenuMapScene");

  // Now the other way round: the neighbour is number 2 and challenges number 1, with the same None
  // that the phone sends.
  neighbour.Send(Invitation(State::None, 2, 1));
  ASSERT_TRUE(game.PlayUntil([this] { return Presence().HasMatchInvitation(); }));
  Presence().AcceptMatchInvitation(*Presence().MatchInvitation());
  EXPECT_TRUE(
      game.PlayUntil([this] { return Presence().ActiveGameType == GameType::FriendMatch; }));
  EXPECT_TRUE(neighbour.Hears(R"("State":3)") && neighbour.Hears("GameModeSelectedCommand"));
}

/// What the data services know of the player.
struct LocalPlayer : Component, ILocalPlayer, IDeckValidation {
  const PlayerInfoAndStats& LocalPlayerInfo() const override { return info; }
  bool PreMatchDeckValidation() override { return hasDeck; }
  PlayerInfoAndStats info{.NameAndHash = {.Name = "Momo"}, .PlayerId = 1};
  bool hasDeck = true;
};

/// Somebody else challenges the player, who is number 1.
class InvitationTest : public OfflineTest {
 protected:
  InvitationTest() {
    Service<PresenceManager>();
    // Records the states of the messages that got as far as an event, so an ignored message shows
    // as an empty list.
    Listen<ReceivedMatchInvitationUserMessage>(
        [this](const auto& event) { heard.push_back(event.Message.State); });
  }
  ~InvitationTest() override { Assets::Close(); }
  void Receive(const MatchInvitationUserMessage& message) { view.DispatchEvent(message); }
  /// Whether the player has answered since the last question. Nothing leaves this test.
  bool Answered() {
    // Any number of new lines counts as an answer: 2 before and 3 or 4 now are both true. A second
    // question with no new message between is false.
    const int answers = Logged("command MatchInvitationUserMessage");
    return std::exchange(_answers, answers) != answers;
  }

  LocalPlayer& me = container.Add<LocalPlayer>();
  PresenceManager& presence = Service<PresenceManager>();
  std::vector<State> heard;

 private:
  int _answers = 0;
};

TEST_F(InvitationTest, OnlyTheOtherPlayersWordCounts) {
  // Each row is a message about an open invitation: whether an event comes of it, whether the
  // phone sends something back, and whether the invitation outlives it. A refusal or an acceptance
  // counts when player 1 was the sender, a cancellation when he was the target.
  const struct {
    State state;
    int sender;
    bool counts, answered, stays;
  } cases[] = {
      {State::Rejected, 1, true, true, false},  {State::Accepted, 1, true, false, false},
      {State::Canceled, 1, false, false, true}, {State::Rejected, 2, false, false, true},
      {State::Accepted, 2, false, false, true}, {State::Canceled, 2, true, false, false},
      {State::Created, 2, false, false, true},  {State::None, 2, false, false, true},
      {State(6), 2, false, false, true},
  };
  for (const auto& [state, sender, counts, answered, stays] : cases) {
    SCOPED_TRACE(testing::Message() << int(state) << " of " << sender);
    // The two numbers add up to 3, so sender 1 gives target 2 and sender 2 gives target 1.
    const int target = 3 - sender;
    // Each row has an id of its own, because the phone remembers challenges that were called off
    // and calls them off again.
    const std::string uuid = fmt::format("{} of {}", int(state), sender);
    view.DispatchEvent(RestoreInvitationCommand{
        .Invitation = Invitation(State::Created, sender, target, uuid.c_str())});
    heard.clear();
    Receive(Invitation(state, 3, target, "another"));
    EXPECT_TRUE(heard.empty());
    Receive(Invitation(state, sender, target, uuid.c_str()));
    EXPECT_EQ(heard, counts ? std::vector{state} : std::vector<State>());
    EXPECT_EQ(Answered(), answered);
    EXPECT_EQ(presence.HasMatchInvitation(), stays);
    presence.CleanUpInvitation();
  }
  Receive(Invitation(State::Created, 1, 2));
  EXPECT_FALSE(presence.HasMatchInvitation()) << "his own";
}

TEST_F(InvitationTest, WhatWasCalledOffUnheardIsCalledOffAgain) {
  const RestoreInvitationCommand restored{.Invitation = Invitation(State::None, 1, 2)};
  view.DispatchEvent(restored);
  ASSERT_TRUE(presence.HasMatchInvitation());
  presence.CancelMatchInvitation(*presence.MatchInvitation());
  EXPECT_TRUE(Answered());
  // Here the server acts as if it hadn't heard the cancellation: it sends him to the match's scene
  // and brings the same challenge back. Neither holds, and the phone calls the challenge off a
  // second time.
  view.DispatchEvent(ChangeSceneCommand{.Scene = PresenceManager::GameSceneInfo,
                                        .Reason = ChangeSceneReason::RejoinInvitation});
  view.DispatchEvent(restored);
  EXPECT_FALSE(presence.IsTransitioning() || presence.HasMatchInvitation());
  EXPECT_TRUE(Answered());

  const auto received = Invitation(State::Created, 2, 1, "another");
  Receive(received);
  presence.RejectMatchInvitation(received);
  EXPECT_TRUE(Answered());
  heard.clear();
  Receive(received);
  EXPECT_TRUE(heard.empty() && !presence.HasMatchInvitation());
  EXPECT_TRUE(Answered());
}

TEST_F(InvitationTest, RunsOutWhenThePlayerDoesntAnswer) {
  SoundSystem sound{
      {.folder = SOURCE_DIR "/content/sounds", .output = SoundOptions::Output::Offline}};
  const auto warned = [&] {
    // Half a second of sound is made offline, and a single sample other than 0 means that
    // something was played.
    sound.Step(0.5);
    return std::ranges::any_of(sound.Heard(), [](float sample) { return sample != 0; });
  };
  Receive(Invitation(State::Created, 2, 1));
  EXPECT_THAT(heard, ElementsAre(State::Created));
  bool closed = false;
  presence.StartMatchInvitationTimeout(
      PresenceManager::KInviteReceiveDuration,
      PresenceManager::KInviteReceiveDuration - PresenceManager::KInviteEndWarning,
      [&] { closed = true; });
  // Frames of one second close in on both moments: silence after 49, sound by 51, still open at
  // 59, and closed by 62 with an answer sent.
  for (int second = 0; second < 49; ++second) Frame(1);
  EXPECT_FALSE(warned());
  for (int second = 0; second < 2; ++second) Frame(1);
  EXPECT_TRUE(warned());
  for (int second = 0; second < 8; ++second) Frame(1);
  EXPECT_TRUE(presence.HasMatchInvitation() && !closed);
  for (int second = 0; second < 3; ++second) Frame(1);
  EXPECT_TRUE(Answered() && !presence.HasMatchInvitation() && closed);
}

TEST_F(InvitationTest, NobodyPlaysWithoutADeck) {
  me.hasDeck = false;
  presence.SendMatchInvitation({.PlayerId = 2}, kTimed);
  EXPECT_FALSE(presence.HasMatchInvitation());

  const auto invitation = Invitation(State::Created, 2, 1);
  Receive(invitation);
  presence.AcceptMatchInvitation(Invitation(State::Created, 2, 1, "another"));
  EXPECT_FALSE(Answered());
  // Without a deck, accepting ends the invitation: a message goes out, but the player doesn't set
  // out for the match.
  presence.AcceptMatchInvitation(invitation);
  EXPECT_TRUE(Answered() && !presence.HasMatchInvitation() && !presence.IsTransitioning());

  me.hasDeck = true;
  const auto next = Invitation(State::Created, 2, 1, "next");
  Receive(next);
  presence.AcceptMatchInvitation(next);
  EXPECT_TRUE(presence.IsTransitioning());
  EXPECT_EQ(presence.MatchInvitation()->State, State::Accepted);
  EXPECT_EQ(presence.PreMatchInfoCache.StatusKey, "game.matchmaking.matchRequestAccepted");

  // The next account has nothing to do with it.
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(presence.HasMatchInvitation());
}
}  // namespace
