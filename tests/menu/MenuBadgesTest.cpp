/*
 * Checks the marks on the menu's tabs and tiles against a running game. Each test brings about a
 * cause, either through a service or by dispatching the answer a server would send, and then looks
 * on the phone for the mark to come or go. The fixture begins the game anew for each test, so the
 * marks seen at the start come from the harness's own data.
 */
#include <gtest/gtest.h>

#include "cards/skins/WidgetCosmetic.h"
#include "core/assets/AssetLoader.h"
#include "core/state/AppState.h"
#include "core/state/NewContent.h"
#include "core/state/StateKeys.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/game/NewsFeedService.h"
#include "data/missions/EventMissionService.h"
#include "data/missions/MissionsService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/motion/Animator.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "tests/harness/Game.h"

namespace {
/// Each mark comes with its cause, and goes with it.
class MenuBadgesTest : public testing::Test {
 protected:
  // The game has to be declared before the phone: members are initialised in this order, and the
  // phone comes from game.Begin().
  harness::Game game;
  harness::Phone& phone = game.Begin();
};

TEST_F(MenuBadgesTest, OfTheNews) {
  phone.See("NewsMark");
  auto& news = phone.Service<NewsFeedService>();
  // This is a copy, so the loop doesn't depend on what TrackArticle does to the articles the
  // service holds.
  const NewsFeedService::Articles articles = *news.FeedArticles();
  for (const auto& [id, article] : articles) news.TrackArticle(id);
  phone.DontSee("NewsMark");
}

TEST_F(MenuBadgesTest, OfMissions) {
  phone.See("MissionsMark");
  phone.Container().DispatchEvent(GetActiveMissionsResponse{.Missions = MissionLists()});
  phone.DontSee("MissionsMark");
}

TEST_F(MenuBadgesTest, OfTheCollectionCountsWhatIsNew) {
  // The mark must already show a number here, as std::stoi throws on other text.
  const int before = std::stoi(phone.TextOf("CollectionTab > Mark"));
  auto& content = phone.Service<NewContentPlayerPreference>();
  content.AddRecords({eNewContentType::Card, 9001});
  content.AddRecords({eNewContentType::JourneyLocation, 9001});
  // Two records were added but the tab counts one more: with 3 before, it shows 4, and 3 again
  // once the card is removed. The location shows at JourneyMark instead.
  phone.See(fmt::format("CollectionTab > {}", before + 1));
  phone.See("JourneyMark");
  content.RemoveRecord({eNewContentType::Card, 9001});
  phone.See(fmt::format("CollectionTab > {}", before));
}

TEST_F(MenuBadgesTest, OfAnEvent) {
  auto& event = phone.Service<EventMissionService>();
  const auto see = [&](const std::string& stored) {
    // The event carries no value, so the text has to be stored before it is dispatched.
    phone.Service<AppState>().SetStateVariable(StateKeys::kLastEventMissionExpirationSeen, stored);
    phone.Container().DispatchEvent(EventMissionExpirationSeen{});
  };
  phone.See("LabelClaim");
  see(event.GetExpiration().ToText());
  phone.DontSee("EventMissions > Notification");
  // A stored text that isn't the current expiration counts as not seen, even when it is no time at
  // all.
  see("no time at all");
  phone.See("EventMissions > Notification");

  GetActiveEventMissionsResponse answer;
  answer.EventMissions = event.EventMissions();
  for (EventMission& each : answer.EventMissions) {
    // Reaching the goal alone would leave something to claim. Only with Claimed set as well does
    // the checkmark stand without LabelClaim.
    each.Progress = each.Goal;
    each.Claimed = true;
  }
  phone.Container().DispatchEvent(answer);
  phone.See("EventMissions > Checkmark");
  phone.See("LabelTimer");
  EXPECT_FALSE(phone.Sees("LabelClaim"));
  // Without an end there is nothing for the timer to count down to, while the missions themselves
  // remain.
  for (EventMission& each : answer.EventMissions) each.End = {};
  phone.Container().DispatchEvent(answer);
  phone.DontSee("LabelTimer");

  phone.Container().DispatchEvent(GetActiveEventMissionsResponse());
  phone.DontSee("EventMissions");
}

TEST_F(MenuBadgesTest, TheByteZoneCelebratesOnce) {
  phone.Service<AppState>().SetStateVariable(StateKeys::kTutorialsEnabled, true);
  const auto comeHome = [&] {
    phone.Container().DispatchEvent(
        MainMenuNavigation::TabChangedEvent{MainMenuNavigation::Page::Home});
  };
  const Animator& machine = *phone.See("ByteZone").Get<Animator>();
  comeHome();
  EXPECT_TRUE(machine.IsIn("Unlock"));
  phone.Tap("Got it!");
  // The first celebration gets time to end, otherwise the last check might still find it running.
  game.Play(3);
  comeHome();
  EXPECT_FALSE(machine.IsIn("Unlock"));
}

TEST_F(MenuBadgesTest, OfASkin) {
  auto& skins = phone.Service<CosmeticDatabaseService>();
  const std::vector<int32_t> offered =
      phone.Service<ShopDatabaseService>().GetCalculatedIdsFromCardCosmeticShop();
  // The skin must be on offer and not yet owned, since owning it takes the InShop mark away at the
  // end.
  const auto wanted = std::ranges::find_if(
      offered, [&](int32_t id) { return !skins.GetCosmeticById(id).IsUnlocked; });
  ASSERT_NE(wanted, offered.end());
  const auto source = Assets::Load<TemplateFile>("Cards/SkinWithMarks");
  game.WaitFor("the tile", [&] { return source.Done(); });
  auto& tile = Instantiate(Template<WidgetCosmetic>("Cards/SkinWithMarks"),
                           phone.See("Navigation").Parent());

  // This is a copy: unlocking it further down changes nothing in the service, and the tile learns
  // of it only by the second NetworkInjectData.
  CosmeticPlayerInfo skin = skins.GetCosmeticById(*wanted);
  tile.NetworkInjectData(skin, true, false);
  phone.See("InShop");
  EXPECT_FALSE(phone.Sees("Unseen"));
  // The tile isn't given the skin again here, so it has to follow the service by itself.
  skins.AddNewCosmetics({*wanted});
  phone.See("Unseen");
  skins.DismissUnseenCosmetics({*wanted});
  phone.DontSee("Unseen");
  skin.IsUnlocked = true;
  tile.NetworkInjectData(skin, true, false);
  phone.DontSee("InShop");
}
}  // namespace
