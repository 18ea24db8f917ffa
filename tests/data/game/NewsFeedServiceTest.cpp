/*
 * Checks which pop-up NewsFeedService shows, in what order and at what time. The fixture sets up a
 * menu in which news may show, plays the server by dispatching responses on view, and reads the
 * outcome by closing pop-ups until none is left. News() is called before the first response, so
 * that the service is there to hear it. Dashboard articles come from the server, while ShowArticle
 * takes pop-ups from elsewhere in the game; the tests cover both and how they mix. The last
 * fixture uses a real connection, to see when read articles are reported.
 */
#include "core/scenes/CoversMenu.h"
#include "core/scenes/SceneContainer.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/game/NewsFeedService.h"
#include "data/player/TutorialService.h"
#include "engine/assets/Assets.h"
#include "engine/ui/UiRoot.h"
#include "net/presence/PresenceManager.h"
#include "tests/core/EmptyScenes.h"
#include "tests/net/OfflineTest.h"
#include "tests/net/OnlineTest.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

struct PagesOfMenu : Component, IMenuPages {
  bool isHome = true;
  int CurrentPage() const override { return 0; }
  bool IsHome() const override { return isHome; }
};

class NewsFeedServiceTest : public OfflineTest {
 protected:
  // Meets the conditions for showing news: a first match played, the menu open and the tutorials
  // over. Tests break them one at a time. The members declared further down are already built when
  // this body runs.
  NewsFeedServiceTest() {
    Service<AppState>().SetStateVariable(StateKeys::kPlayedFirstMatch, true);
    // The clock reads the member on each call, so a test moves time by assigning to now.
    DateTime::SetClock([this] { return now; });
    EnterMenu();
    CompleteTutorials(true);
  }
  ~NewsFeedServiceTest() override {
    // The clock holds a pointer to this fixture and must be taken back before the fixture is gone.
    DateTime::SetClock({});
    Assets::Close();  // the screens' content may still be on its way
  }

  // Also serves as the way back from a match. It builds a new page component each time and points
  // menu at it, so isHome has to be set on the latest one.
  void EnterMenu() {
    scenes.Enter(SceneLoader::kMenuSceneName);
    Object& scene = view.GetObject().Root().Find<SceneContainer>()->GetObject();
    scene.Add<UiRoot>();
    menu = Object::Create("Menu", &scene).Add<PagesOfMenu>();
  }
  void CompleteTutorials(bool completed) {
    // The service has to exist before the event is sent, or nobody would hear that the tutorials
    // are completed.
    Service<TutorialService>();
    view.DispatchEvent(GetPlayerTutorialStateResponseV4{.Completed = completed});
  }
  NewsFeedService& News() { return Service<NewsFeedService>(); }

  /// One that the server has, made this many days after the first of February.
  static Popup Article(uint32_t id, int day) {
    Popup popup;
    popup.Id = id;
    // Day 0 is 1 February and day 29 is 1 March, as 2024 is a leap year.
    popup.Start = DateTime::From({.year = 2024, .month = 2}) + TimeSpan::FromDays(day);
    return popup;
  }
  void ServerSays(std::vector<Popup> popups, std::string error = "") {
    GetDashboardArticlesResponse response{.Error = std::move(error)};
    // The response is keyed by id, so of two popups with the same id only the later would be sent.
    for (const Popup& popup : popups) response.Popups[popup.Id] = popup;
    view.DispatchEvent(response);
  }
  /// Closes what shows until nothing does, and says what it was.
  std::vector<uint32_t> ReadAll() {
    // Popups without an id are listed as 0. The loop ends only because CloseArticle moves on to
    // the next one.
    std::vector<uint32_t> read;
    while (News().CurrentArticle()) {
      read.push_back(News().CurrentArticle()->Id);
      News().CloseArticle();
    }
    return read;
  }

  DateTime now = DateTime::From({.year = 2024, .month = 6});
  EmptyScenes scenes{view};
  Ref<PagesOfMenu> menu;
};

TEST_F(NewsFeedServiceTest, TheMainMenuShowsTheLatestFirst) {
  // 7 and 9 start on the same day, so the higher id goes first. 12 has the highest id but starts
  // earlier, and comes last.
  const std::vector<Popup> popups = {Article(12, 0), Article(7, 29), Article(9, 29)};
  News();
  ServerSays(popups);
  EXPECT_THAT(ReadAll(), ElementsAre(9, 7, 12));
  // An answer with an error is not taken in, even though it carries an article: the three from
  // before stay.
  ServerSays({Article(1, 0)}, "no news today");
  EXPECT_EQ(News().DashboardArticles()->size(), 3u);
  News().DispatchDashboardArticles();  // this once they don't come again
  EXPECT_THAT(ReadAll(), IsEmpty());
  News().DispatchDashboardArticles();
  EXPECT_THAT(ReadAll(), ElementsAre(9, 7, 12));
}

TEST_F(NewsFeedServiceTest, TheMainMenuShowsNothingAtTheWrongTime) {
  // Each case makes one condition wrong and then right again. The article must be held back the
  // first time and come out the second, without another answer from the server.
  const struct {
    const char* when;
    std::function<void(bool wrong)> set;
  } cases[] = {
      {"in a match", [&](bool wrong) { wrong ? scenes.Enter("GameSceneContainer") : EnterMenu(); }},
      {"over another page", [&](bool wrong) { menu->isHome = !wrong; }},
      {"on the way",
       [&](bool wrong) {
         auto& presence = Service<PresenceManager>();
         // One without a name ends the way that was begun.
         presence.Transition(wrong ? PresenceManager::GameSceneInfo : SceneInfo());
       }},
      {"before the first match",
       [&](bool wrong) {
         Service<AppState>().SetStateVariable(StateKeys::kPlayedFirstMatch, !wrong);
       }},
      {"before the tutorials are over", [&](bool wrong) { CompleteTutorials(!wrong); }},
      {"for two days after the last one",
       [&](bool wrong) {
         // The last pop-up counts from now. After 47 hours the two days aren't over; the 2 hours
         // added when the case is set right make it 49, past the 48.
         if (wrong) News().SetPopUpsActiveTime();
         now = now + TimeSpan::FromHours(wrong ? 47 : 2);
       }},
  };
  // A new id for each case, so that an article left over from an earlier one would be noticed.
  uint32_t id = 0;
  for (const auto& [when, set] : cases) {
    set(true);
    News();
    ServerSays({Article(++id, 0)});
    EXPECT_THAT(ReadAll(), IsEmpty()) << when;
    set(false);
    News().DispatchDashboardArticles();
    EXPECT_THAT(ReadAll(), ElementsAre(id)) << when;
  }
  // A time that can't be read keeps nothing back.
  Service<AppState>().SetStateVariable(StateKeys::kPopUpsActiveTimestamp, "soon");
  ServerSays({Article(++id, 0)});
  EXPECT_THAT(ReadAll(), ElementsAre(id));
}

TEST_F(NewsFeedServiceTest, WhatTheMainMenuStillHadToShowWaitsForTheWayBack) {
  News();
  ServerSays({Article(1, 0), Article(2, 1)});
  scenes.Enter("GameSceneContainer");
  // 2 starts later and was showing when the menu went, so this closes it for good. Only 1 is left
  // for the way back.
  News().CloseArticle();  // it went with the menu
  EXPECT_THAT(ReadAll(), IsEmpty());
  EnterMenu();
  News().DispatchDashboardArticles();
  EXPECT_THAT(ReadAll(), ElementsAre(1));
}

TEST_F(NewsFeedServiceTest, WhatOthersTellKeepsItsTurnWhenTheNewsChange) {
  News();
  ServerSays({Article(1, 0), Article(2, 1)});
  const auto hint = std::make_shared<Popup>(Article(5, 0));
  hint->Data.IsHint = true;
  News().ShowArticle(hint);
  News().ShowArticle(std::make_shared<Popup>(Article(6, 0)));
  // The new list replaces the old news: 1 is gone, 2 stays and 3 joins. 5 and 6 came through
  // ShowArticle, so they are kept, in their order, behind the news.
  ServerSays({Article(2, 1), Article(3, 0)});
  EXPECT_THAT(ReadAll(), ElementsAre(2, 3, 5, 6));
}

TEST_F(NewsFeedServiceTest, APopUpOnTheWayWaitsForTheArrivalUnlessItTellsWhyThatTakesLong) {
  auto& presence = Service<PresenceManager>();
  presence.Transition(PresenceManager::GameSceneInfo);
  News().ShowArticle(std::make_shared<Popup>(Article(1, 0)));
  const auto alert = std::make_shared<Popup>(Article(2, 0));
  alert->Data.IsAlert = true;
  // An alert shows even on the way, while popup 1, handed in earlier, has to wait.
  News().ShowArticle(alert);
  EXPECT_THAT(ReadAll(), ElementsAre(2));
  presence.Transition(SceneInfo());  // one without a name ends the way
  // The popup that waited needn't show in the same moment as the arrival, so the game is played on
  // until it does.
  ASSERT_TRUE(PlayUntil([&] { return News().CurrentArticle() != nullptr; }));
  EXPECT_THAT(ReadAll(), ElementsAre(1));
}

TEST_F(NewsFeedServiceTest, AlertsComeBeforeTheNewsThatAreRead) {
  News();
  ServerSays({Article(1, 0), Article(2, 1)});
  std::vector<std::shared_ptr<Popup>> alerts;
  // Different titles keep these apart, since none of them has an id.
  for (const char* title : {"No internet", "No server", "No scene"}) {
    alerts.push_back(std::make_shared<Popup>());
    alerts.back()->Title = title;
    alerts.back()->Data.IsAlert = true;
    News().ShowArticle(alerts.back());
  }
  for (const auto& alert : alerts) {
    // Alerts come in the order they were told, ahead of 2, which was already showing. 2 isn't
    // lost: it returns once they are closed.
    EXPECT_EQ(News().CurrentArticle(), alert);
    News().CloseArticle();
  }
  EXPECT_THAT(ReadAll(), ElementsAre(2, 1));
}

TEST_F(NewsFeedServiceTest, OnlyArticlesWithAnIdCanBeTheSame) {
  const auto waiting = std::make_shared<Popup>();
  // Of the five, two are dropped: the second waiting is the same object, and Article(7, 1) repeats
  // an id. The last has no id and is another object, so it counts as new.
  for (const auto& popup : {std::make_shared<Popup>(Article(7, 0)), waiting, waiting,
                            std::make_shared<Popup>(Article(7, 1)), std::make_shared<Popup>()}) {
    News().ShowArticle(popup);
  }
  EXPECT_THAT(ReadAll(), ElementsAre(7, 0, 0));
}

TEST_F(NewsFeedServiceTest, ADoubleClickAsksOnce) {
  auto& presence = Service<PresenceManager>();
  // Once with the popups showing at once and once with them held back on the way; repeats must be
  // caught in both.
  for (const SceneInfo& way : {SceneInfo(), PresenceManager::GameSceneInfo}) {
    presence.Transition(way);
    // Without ids the title decides: the second "Delete Account?" is dropped, which leaves two
    // popups, both read as 0.
    for (const char* title : {"Delete Account?", "Delete Account?", "Log Out?"}) {
      const auto popup = std::make_shared<Popup>();
      popup->Title = title;
      News().ShowArticle(popup);
    }
    presence.Transition(SceneInfo());  // one without a name ends the way
    ASSERT_TRUE(PlayUntil([&] { return News().CurrentArticle() != nullptr; }));
    EXPECT_THAT(ReadAll(), ElementsAre(0, 0)) << way.Scene;
  }
}

TEST_F(NewsFeedServiceTest, WhoeverWaitsForAPopUpLearnsThatItWasDropped) {
  const auto popup = std::make_shared<Popup>();
  News().ShowArticle(popup);
  // Only a weak pointer comes out of the lambda, so the service's queue is the last owner. The
  // pointer expires exactly when the queue lets the popup go.
  const std::weak_ptr<ArticleBase> queued = [&] {
    const auto waiting = std::make_shared<Popup>();
    waiting->Title = "Another";
    News().ShowArticle(waiting);
    return waiting;
  }();
  EXPECT_FALSE(queued.expired());
  News().Unload();  // he has logged out; what shows stays
  EXPECT_TRUE(queued.expired());
  EXPECT_EQ(News().CurrentArticle(), popup);
}

TEST_F(NewsFeedServiceTest, TheGameGoesOnWithoutNews) {
  int answers = 0;
  News().Request([&] { ++answers; });
  EXPECT_FALSE(News().IsLoaded());
  EXPECT_EQ(News().GetUnreadCount(), 0);
  // A refusal is an answer too: whoever asked is called back and the feed counts as loaded, so
  // nothing waits for it forever.
  view.DispatchEvent(GetFeedArticlesResponse{.Error = "no news today"});
  EXPECT_EQ(answers, 1);
  EXPECT_TRUE(News().IsLoaded());
  view.DispatchEvent(
      GetFeedArticlesResponse{.Popups = {{3, Article(3, 0)}}, .Error = "no news today"});
  // Article 3 was taken in although its answer had an error. This one brings none and must not
  // wipe it, so the unread count stays 1.
  view.DispatchEvent(GetFeedArticlesResponse{.Error = "no news today"});
  EXPECT_EQ(News().GetUnreadCount(), 1);
  EXPECT_EQ(Logged("no news today"), 3);
}

class NewsOnlineTest : public OnlineTest {};

TEST_F(NewsOnlineTest, ReadArticlesAreToldOnceTheServerCanBeReached) {
  auto& news = Service<NewsFeedService>();
  std::vector<uint32_t> tracked;
  Listen<ArticleTracked>([&](const ArticleTracked& event) { tracked.push_back(event.ArticleId); });
  // Id 0 is not an article and is never reported. 901 is kept until there is a connection.
  news.TrackArticle(0);
  news.TrackArticle(901);
  Play(0.1);
  EXPECT_THAT(tracked, IsEmpty());
  SignIn();
  Connection().ToggleAutoConnect(true);
  ASSERT_TRUE(PlayUntilConnected());
  bool loaded = false;
  news.Request([&] { loaded = true; });
  ASSERT_TRUE(PlayUntil([&] { return loaded && !tracked.empty(); }));
  EXPECT_THAT(tracked, ElementsAre(901));
  const int unread = news.GetUnreadCount();
  EXPECT_GT(unread, 0);
  news.TrackArticle(902);
  // The first request was for 901, the second is for 902. Reading 902 takes one off the unread
  // count without the feed being asked for again.
  ASSERT_TRUE(PlayUntil([&] { return Received("TrackArticleRequest").size() == 2; }));
  EXPECT_EQ(news.GetUnreadCount(), unread - 1);
}
}  // namespace
