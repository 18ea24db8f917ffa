/*
 * Lets two phones play through whole stories together and disturbs one of them at every stage, to
 * see that neither owner gets stuck. A story is a script to begin with and a row of stages; GoOn
 * taps on both phones until each shows what its stage asks for. Then an event strikes, or one
 * phone quits altogether, and the tests look for a button that leads on. GoHome brings both back
 * to their dashboards, which the next story needs as its starting point.
 */
#include "server/match/Hall.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Sight.h"
#include "tests/harness/Trouble.h"

namespace {
using harness::Phone;
using Taps = std::vector<const char*>;

/// How far two people have come together: each has tapped what leads there, and sees it.
struct Stage {
  const char* name;
  // At each go the targets are tried in order and only the first that can be reached is tapped. An
  // empty list means that this person just waits.
  Taps mine, hers;
  const char *iSee, *sheSees;
};

/// They begin at their dashboards, and end there.
struct Story {
  const char* begin;
  std::vector<Stage> stages;
};

const Story kStories[] = {
    {R"(next match from hand Spike; score 19; their score 14; L1 Volt 3; L2 Spike 2; day 6;
          rolls 40 40 40 40)",
     {{"search", {"Play"}, {}, "Looking for an opponent", "HomeTab"},
      {"first turn", {"Play"}, {"Play"}, "EndTurn", "EndTurn"},
      {"night", {"EndTurn"}, {"EndTurn"}, "ENERGIZE", "ENERGIZE"},
      {"results",
       {"EndTurn", "Skip", "Continue"},
       {"EndTurn", "Skip", "Continue"},
       "Leave",
       "Leave"}}},
    {R"(inspect 2
tap Challenge
tap Drafted)",
     {{"invitation", {"Main"}, {}, "TimeLeft", "Notice"},
      {"accepted", {}, {"Notice", "Accept"}, "Sunny Side", "Waiting for opponent*"},
      {"choice of pro", {"Sunny Side", "Plugs and Petals"}, {}, "ProOffer > Max", "ProOffer > Max"},
      {"draft", {"ProOffer > Max"}, {"ProOffer > Max"}, "Left > DraftCard", "Left > DraftCard"}}},
    {R"(client plays MatchPlayPracticeRequest {"GameMode": 1}
see EndTurn within 40
phone anna
inspect 1)",
     {{"watching", {}, {"Watch"}, "EndTurn", "PlayerTray > PlayerName"}}},
};

/// What happens on one of the phones, while the other's owner looks on.
struct Event {
  const char* name;
  const char* phone;
  const char* lines;
  // Holds for the whole server and for all stories played with the event: 2 seconds for the late
  // answers, 0.1 for the others.
  double latency = 0.1;
};
const Event kEvents[] = {
    {"cuts of both lines", "me", "server cuts"},
    {"his restart", "me", "restart"},
    {"her restart", "anna", "restart"},
    {"he is in another app", "me", "background 40"},
    {"she is in another app", "anna", "background 40"},
    {"late answers", "me", "wait 1", 2},
};

/// What looks like a way out; the nearer comes first.
const Taps kWaysOut = {"OK",    "Okay",    "Buttons > Resign", "Quit",
                       "Leave", "Skip",    "Continue",         "CancelSearch",
                       "Close", "HomeTab", "PauseButton"};

class TwoPeopleTest : public testing::Test {
 protected:
  TwoPeopleTest() {
    // Both must have begun before they become friends: anna, who is number 2, asks number 1, and
    // he accepts.
    flow.Play(R"(begin
phone anna
begin
client sends SendFriendRequestRequestV2 {"PlayerId": 1}
phone me
client sends AcceptFriendRequestRequestV2 {"PlayerId": 2}
wait 1)");
    me = &game().Take("me");
    me->OnServer().GetHall().patience = TimeSpan::FromHours(1);
    anna = &game().Take("anna");
    AllowErrorsOfTrouble(game());
  }
  harness::Game& game() { return flow.GetGame(); }

  /// Taps whatever of these is there.
  void Tap(Phone& phone, const Taps& targets) {
    const harness::Sight sight(phone.GetWorld());
    for (const char* target : targets) {
      const auto pixel = sight.Reach(target).pixel;
      if (!pixel) continue;
      // One tap ends the call, because the screen may change with it; the next target is looked
      // for with a new sight.
      phone.Press(*pixel);
      return phone.Release();
    }
  }
  bool HasWayOut(Phone& phone) {
    return game().PlayUntil([&] {
      const harness::Sight sight(phone.GetWorld());
      return std::ranges::any_of(
          kWaysOut, [&](const char* way) { return sight.Reach(way).pixel.has_value(); });
    });
  }
  void GoOn(const Stage& stage) {
    // Up to 300 looks 0.3 seconds apart, about 90 seconds. Whoever is there already isn't tapped
    // again: EndTurn, for example, is what shows the first turn and also what ends it. Tapping
    // anew in each round makes up for a tap that an event has swallowed.
    for (int tries = 0; tries < 300; ++tries) {
      const bool iAmThere = me->Sees(stage.iSee), sheIsThere = anna->Sees(stage.sheSees);
      if (iAmThere && sheIsThere) return;
      if (!iAmThere) Tap(*me, stage.mine);
      if (!sheIsThere) Tap(*anna, stage.hers);
      game().Play(0.3);
    }
    game().Fail(fmt::format("they don't get to: {}", stage.name));
  }
  void GoHome() {
    for (Phone* phone : {me, anna}) {
      const auto isHome = [&] {
        return harness::Sight(phone->GetWorld()).Reach("HomeTab").pixel.has_value();
      };
      // After 100 taps half a second apart, 50 seconds in all, a phone counts as stuck. His is
      // brought home first, then hers.
      for (int tries = 0; !isHome(); ++tries) {
        if (tries == 100) game().Fail(phone->Name() + " has no way out");
        Tap(*phone, kWaysOut);
        game().Play(0.5);
      }
    }
  }

  harness::Flow flow{{.size = {270, 540}, .name = "two people"}};
  Phone *me, *anna;
};

TEST_F(TwoPeopleTest, GoOnWhateverHappensToOneOfThem) {
  // Six events after each of the nine stages make 54 disturbances. The next GoOn shows that the
  // story can still continue after one, and after the last stage GoHome does.
  for (const Event& event : kEvents) {
    game().Server().latency = TimeSpan::FromSeconds(event.latency);
    for (const Story& story : kStories) {
      // The third story's script ends on anna's phone, and an event may too, so his is chosen
      // again before each story.
      flow.Play(fmt::format("phone me\n{}", story.begin));
      for (const Stage& stage : story.stages) {
        SCOPED_TRACE(fmt::format("{}: {}", stage.name, event.name));
        GoOn(stage);
        flow.Play(fmt::format("phone {}\n{}\nwait 4", event.phone, event.lines));
        for (Phone* phone : {me, anna}) {
          EXPECT_TRUE(HasWayOut(*phone)) << phone->Name() << " is held";
          for (const char* untrue : {"Match request declined!", "Match invitation failed.",
                                     "Something Went Wrong", "Too Late", "No Answer"}) {
            EXPECT_FALSE(phone->Sees(untrue)) << phone->Name() << " reads " << untrue;
          }
        }
      }
      GoHome();
    }
  }
}

TEST_F(TwoPeopleTest, NobodyIsHeldByWhoIsGone) {
  for (const Story& story : kStories) {
    // One run for each stage and each person who vanishes there, 18 in all. Every run plays its
    // story from the start up to that stage, and both must get home afterwards, including the one
    // who stayed.
    for (size_t last = 0; last < story.stages.size(); ++last) {
      for (Phone* gone : {me, anna}) {
        SCOPED_TRACE(fmt::format("{}, without {}", story.stages[last].name, gone->Name()));
        flow.Play(fmt::format("phone me\n{}", story.begin));
        for (size_t stage = 0; stage <= last; ++stage) GoOn(story.stages[stage]);
        gone->Quit();
        game().Play(70);  // longer than the server waits for anybody
        game().Take(gone->Name());
        gone->Start();
        GoHome();
      }
    }
  }
}
}  // namespace
