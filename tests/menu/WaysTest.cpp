/*
 * Opens every screen that can cover the menu, found by its template on disk, and checks two
 * promises. The first test lays them all over the menu and takes each way in kWays, after which
 * none may still be active. The second asks for each screen again while it is open, covered,
 * closing or below the road, and counts that it is there once with as many usable controls as at
 * first. A new screen template is picked up by itself and must keep both promises, unless it is
 * named in kStay.
 */
#include <filesystem>
#include <set>

#include "collection/details/CardDetailsLevel.h"
#include "core/scenes/ScreenManager.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/progression/DiscoveryRoad.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "menu/news/NewsFeedScreen.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "progression/rewards/ScreenRewardsCollected.h"
#include "tests/harness/Game.h"
#include "tests/harness/Sight.h"

namespace {
namespace fs = std::filesystem;
using Menu = MainMenuNavigation;

/// These stay when the player is led to a page of the menu.
const std::set<std::string> kStay{
    // The menu itself, and what tells him something wherever he is.
    "MainMenuNavigation", "DivudaMap", "ChallengeNotificationScreen", "PopUp", "ToastScreen",
    "CharacterDialogScreen",
    // What celebrates ends by itself, or with his tap.
    "CardLevelUpRewardScreen", "EmoteUnlockedScreen", "ProDeckUnlockedScreen",
    "ScreenArcadeRewardReveal", "ScreenBackgroundReward", "ScreenRewardsCollectedCard",
    "ScreenProLevelUp", "ScreenRandomResearcherReward", "ScreenRewardCardPack",
    "WidgetItemUnlocked", "WidgetNewGameMode", "WidgetNewProfessional",
    // Only in a match.
    "ProfessionalSelectorList", "RankedLevelUp", "JourneyNodeDetailsScreen",
    "SpeechBubbleShapeless"};

std::vector<const ComponentType*> CoveringScreens() {
  std::vector<const ComponentType*> screens;
  // The path is relative, so the tests have to run from the folder that holds content.
  for (const auto& feature : fs::directory_iterator("content/templates")) {
    if (!fs::exists(feature.path() / "Screens")) continue;
    for (const auto& file : fs::directory_iterator(feature.path() / "Screens")) {
      // The file name without its ending must be the name of the component type. A template
      // without such a type is passed over, as is one named in kStay.
      const ComponentType* screen = ComponentType::Find(file.path().stem().string());
      if (screen && !kStay.contains(screen->name)) screens.push_back(screen);
    }
  }
  return screens;
}

// The order counts: all ways are taken in the same game, and the second finds the shop open only
// because the first has just led there.
const std::pair<const char*, std::function<void(Menu&)>> kWays[] = {
    {"to the shop", [](Menu& menu) { menu.OpenPage(Menu::Page::Shop); }},
    {"to the page that is open", [](Menu& menu) { menu.OpenPage(Menu::Page::Shop); }},
    {"to a deck",
     [](Menu& menu) {
       menu.OpenCollectionDeckBuilder(menu.GetService<DeckDatabaseService>()->SelectedDeck());
     }},
    {"to a card in the deck",
     [](Menu& menu) { menu.OpenCollectionDeckBuilder(CardDbRecord{.card_template_id = 2}); }},
    {"to the skins", &Menu::OpenCollectionSkins},
    {"to the decks", &Menu::OpenCollectionDecks},
    {"to a class", [](Menu& menu) { menu.OpenCollectionCardsWithClassSort("Duvo"); }},
};

/// Shows the screen as far as it does by itself.
void SwitchOn(Component& screen) {
  if (auto* arcade = screen.As<ByteZoneScreen>()) arcade->Open();
  screen.GetObject().SetActive(true);
  if (auto* article = screen.As<ArticleScreen>()) article->Open();
  if (auto* card = screen.GetObject().Get<CardDetailsLevel>()) card->OpenAnimation(nullptr);
  if (auto* prizes = screen.As<ScreenRewardsCollected>()) prizes->Present({}, true, true);
}

TEST(Ways, LeadThroughAllThatCoversTheMenu) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  for (const auto& [where, lead] : kWays) {
    std::map<std::string, Ref<Object>> covers;
    for (const ComponentType* type : CoveringScreens()) {
      const auto open = [&covers](Component& screen) {
        // The reference may become empty later, when the way destroys the screen, so isGone asks
        // for that before it looks whether the object is active.
        covers[screen.GetType().name] = screen.GetObject();
        SwitchOn(screen);
      };
      phone.Service<ScreenManager>().Get(*type, open, {.Registered = false});
    }
    // Screens may arrive after Get has returned, so they get time to fill covers before they are
    // counted.
    game.Play(2);
    // Without this, an empty folder or screens that never load would let the test pass with
    // nothing checked.
    EXPECT_GT(covers.size(), 50u);
    lead(*phone.GetWorld().Find<Menu>());
    const auto isGone = [](const auto& cover) {
      return !cover.second || !cover.second->IsActive();
    };
    // The result isn't looked at, because the loop below names each screen that has stayed.
    game.PlayUntil([&] { return std::ranges::all_of(covers, isGone); });
    for (const auto& cover : covers) {
      EXPECT_TRUE(isGone(cover)) << cover.first << " stays on the way " << where;
    }
  }
}

/// Whoever asks for a screen again, wherever it is by then, has it in front of him, once and
/// usable.
TEST(Ways, LeadToAScreenThatIsAskedForAgain) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  auto& screens = phone.Service<ScreenManager>();
  const auto ask = [&](const ComponentType& type) {
    Ref<Component> got;
    // The assignment yields the reference, which is then followed to the screen. As got is a local
    // variable, the wait below has to see the callback before this function returns.
    screens.Get(type, [&](Component& screen) { SwitchOn(*(got = screen)); });
    game.WaitFor(type.name, [&] { return bool(got); });
    game.Play(1);
    return got;
  };
  const auto close = [](const Ref<Component>& screen) {
    // The reference may be empty by now, but a screen that is still there must have an
    // ICoversMenu.
    if (screen) screen->GetObject().Get<ICoversMenu>()->Close();
  };
  const auto countOpen = [&](const ComponentType& type) {
    // Counting goes by name and not by the instance, so a second copy of the same screen would be
    // noticed. One that was set aside doesn't count.
    return std::ranges::count_if(screens.SafeAreaParent()->Children(), [&](const Object* each) {
      return each->IsActive() && each->Name() == type.name && !screens.IsSetAside(*each);
    });
  };
  const auto countUsable = [&](const Component& screen) {
    // Only controls that Sight reports are counted, so a screen that is wholly covered comes to 0.
    // The test relies on this to tell whether the road hides it.
    const auto controls = harness::Sight(phone.GetWorld()).Controls();
    // What hurries a sum is there only while that runs.
    return std::ranges::count_if(controls, [&](const auto& each) {
      return each.first->IsBelow(screen.GetObject()) && each.first->Name() != "Hurry";
    });
  };

  int below = 0;
  for (const ComponentType* type : CoveringScreens()) {
    Ref<Component> screen = ask(*type), cover;
    ASSERT_TRUE(screen) << type->name;
    // This first count is the measure for all later ones.
    const auto usable = countUsable(*screen);
    // The cover must be another screen than the one tested, so the settings are covered by the
    // contacts.
    const ComponentType& other = *ComponentType::Find(
        type->name == "ScreenSettings" ? "ScreenContactsList" : "ScreenSettings");
    // These run in this order and build on one another: "closing" closes the cover that "covered"
    // has opened.
    const std::pair<const char*, std::function<void()>> times[] = {
        {"open", [] {}},
        {"covered", [&] { cover = ask(other); }},
        {"closing",
         [&] {
           close(cover);
           close(screen);
           // So short a time leaves the closing unfinished, which is the moment to ask again.
           game.Play(0.07);
         }},
    };
    for (const auto& [when, happen] : times) {
      happen();
      // The answer may be another instance than before, so the reference is renewed on each round.
      screen = ask(*type);
      ASSERT_TRUE(screen) << type->name << " is lost when it is asked for while " << when;
      EXPECT_EQ(countOpen(*type), 1) << type->name << ", " << when;
      EXPECT_EQ(countUsable(*screen), usable) << type->name << ", " << when;
    }
    // He asks for it from the road, which has opened over it. Afterwards the first is as before.
    const Ref<Component> before = screen;
    const Ref<Component> road = ask(*ComponentType::Find(IDiscoveryRoad::kScreen));
    // Where the road leaves something of the screen usable, it isn't below, and the rest is
    // skipped.
    if (countUsable(*before) == 0) {
      ++below;
      screen = ask(*type);
      EXPECT_EQ(countOpen(*type), 1) << type->name << ", on the road";
      EXPECT_EQ(countUsable(*screen), usable) << type->name << ", on the road";
      // They are closed from the top down, each with time to go, so that at last the first screen
      // lies open again.
      close(screen);
      game.Play(1);
      close(road);
      game.Play(1);
      ASSERT_TRUE(before) << type->name << " is lost below the road";
      EXPECT_EQ(countUsable(*before), usable) << type->name << ", after the road";
    }
    phone.GetWorld().Find<Menu>()->OpenPage(Menu::Page::Home);
    // The next screen begins only when none of this type is open any more.
    game.PlayUntil([&] { return countOpen(*type) == 0; });
  }
  // The branch above can be skipped, so this makes sure that it was taken for more than 50
  // screens.
  EXPECT_GT(below, 50);
}
}  // namespace
