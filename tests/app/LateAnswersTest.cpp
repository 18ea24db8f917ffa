// All that a player asks the server for, answered once he has gone on to something else: nothing
// happens under his finger, and what he has got is celebrated when he is back at the dashboard.
#include <set>

#include "core/scenes/ScreenManager.h"
#include "net/presence/PresenceManager.h"
#include "server/GameServer.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Sight.h"
#include "tests/harness/Trouble.h"
#include "tests/shop/Goods.h"
#include "ui/ways/GoTo.h"

namespace {
/// Its ways are lines of a flow.
struct Wish {
  const char* name;
  // Names the message whose answer is delayed and whose arrivals are counted, so it must be the
  // one that the button sends.
  const char* request;
  std::string enter;  ///< from the dashboard to the button
  const char* button;
  const char* celebration = "";  ///< the screen that shows what he has got
  // Played before the way to the button, followed by "read again".
  std::string had = {};          ///< what he has before
  std::string reach = {};        ///< on to the button, if that isn't seen
  // Set for what comes from kGoods. Such a wish is closed before something else is done, even in
  // the test that leaves the others open.
  bool isBought = false;
};

constexpr const char* kRewards = "ScreenRewardsCollected";

// These pieces end with a line break so that a further step can be appended. They must stay above
// kWishes, which is built from them in the order of the file.
const std::string kDecks = "tap CollectionTab\ntap DecksToggle\n";
const std::string kDeck = kDecks + "tap \"Naps and Punches\"\n";
const std::string kEmotes = "tap CollectionTab\ntap EmotesToggle\n";
const std::string kContacts = "tap Contacts\nwait 0.5\n";
// Ends without a line break, unlike the others, so a step appended here has to bring its own.
const std::string kRequests = kContacts + "tap PendingTab\nwait 0.5";
const std::string kProfile = "tap PlayerCard\ntap EditProfileButton\n";

// The wishes are played one after the other in the same game, so their order matters: the copy
// made by CopiedDeck is what ChosenDeck taps, and "Naps and Punches" must still be there for the
// rows before DeletedDeck.
const Wish kWishes[] = {
    {"Mission", "ClaimMissionRequest", "tap Missions\nwait 1", "Sunbathing > Claim", kRewards},
    {"NewDeck", "CreateDeckRequest", kDecks, "NEW DECK"},
    {"CopiedDeck", "DuplicateDeckRequest", kDeck, "ButtonDuplicate"},
    {"FavoriteDeck", "SetFavoriteDeckRequest", kDeck, "ShowCardsScreen > FavoriteButton"},
    {"DeletedDeck", "DeleteDeckRequest", kDeck + "tap ButtonDelete", "PopUp > Delete"},
    {"DressedDeck", "UpdateDeckRequest",
     kDecks + "tap \"Fully Charged\"\ntap ShowCardsScreen > \"Star\"\nswipe Description up 500",
     "Skins > Rock Pool"},
    {"ChosenDeck", "SetSelectedDeckRequest", kDecks + "tap \"Naps and Punches Copy\"",
     "ButtonConfirm"},
    {"EquippedEmote", "EquipEmoteRequest", kEmotes + "tap Slot_*[7]", "Owned_*[4]"},
    {"RemovedEmote", "RemoveEmoteRequest", kEmotes + "tap Slot_*[2]", "Remove"},
    {"WornSkin", "EquipGlobalCosmeticRequest",
     "tap CollectionTab\ntap SkinsToggle\ntap \"Jam Filling\"", "Row > Jam Filling"},
    {"RewardOfPro", "ClaimRewardsRequest", "tap CollectionTab\ntap ProsToggle\ntap \"Max\"",
     "Track > Claim", "ProLevelRewardCollected"},
    {"RewardOfTournament", "ClaimRewardsRequest",
     "tap EventsTab\nscroll EventsScroll up to \"The Soup Cup\"\ntap \"The Soup Cup\"", "COLLECT",
     kRewards},
    {"EventMission", "ClaimEventMissionRequest", "tap EventMissions\nwait 1",
     "Lay the Table > Claim", kRewards},
    {"Story", "RecordNodeCompletedRequest",
     "tap Journey\ntap \"Special Events\"\ntap \"The Long Lunch: Starters\"\n"
     "tap \"A Table for Everyone\"\ntap Skip",
     "PopUp > Skip", kRewards, "data GetJourneyDataResponse/PlayerNodes/+ {\"Id\": 54}"},
    {"CreatorCode", "SubmitCreatorCodeRequest",
     "tap Settings\ntap ButtonCreatorCode\ntap CodeInputField\ntype \"SUNNYSIDE\"", "Submit",
     kRewards},
    {"DailyPresent", "ClaimDailyDripRequest", kCards, "DailyPresent", kRewards},
    {"PriceOfBytes", "GetCalculatedCurrencyExchangeRequest", "details 2\nwait 1", "Add 3*"},
    {"Friend", "GetPlayerStatsRequest", kContacts, "Buttercup"},
    {"Rival", "GetPlayerStatsRequest", "tap RanksTab\nwait 1", "LeftColumn > Glitchard"},
    {"SentRequest", "SendFriendRequestRequestV2",
     kContacts + "tap FriendSearchInput\ntype \"NapChampion#1430\"", "AddContact"},
    {"AcceptedRequest", "AcceptFriendRequestRequestV2", kRequests, "Marmalade > Accept"},
    {"DeniedRequest", "DeclineFriendRequestRequestV2", kRequests, "NotABot > Deny"},
    {"Unfriended", "UnfriendRequestV2", "inspect 102\nwait 0.5", "Unfriend"},
    {"Visibility", "PlayerSetVisibilityRequest", kContacts, "OnlineToggle"},
    {"Title", "SetPlayerTitleRequest", kProfile + "tap EditTitle", "Coin Hoarder"},
    {"Theme", "SetPlayerThemeRequest", kProfile + "tap EditTheme", "Options > btnTemplate_*[4]"},
};

/// The screen that shows what has been bought, even when the player was called away meanwhile.
const char* CelebrationOf(const Goods& goods) {
  // As views the texts are compared by their letters; two plain pointers would be compared by
  // address.
  const std::string_view name = goods.name, request = goods.request;
  // Names come before requests, because these two skins have a screen of their own whatever their
  // request is called.
  if (name == "FeaturedSkin" || name == "SkinOfShelf") return "CardCosmeticInspectorScreen";
  if (request.ends_with("CosmeticsRequest") || request == "PurchaseCosmeticRequest")
    return "CosmeticPackOpeningScreen";
  if (request == "PurchaseShopContentCardPackRequest") return "ScreenRewardCardPack";
  if (request == "PurchaseShopContentEmotesRequest") return "EmoteUnlockedScreen";
  if (request == "ActivateCardRequest") return "WidgetItemUnlocked";
  if (name == "Level" || name == "ShopLevel") return "ScreenRewardsCollectedCard";
  // ActivateVendingMachineRequest is a pull and shows rewards; a request that starts with Refresh
  // and ends the same way gives nothing to celebrate.
  const bool isPull = request.ends_with("MachineRequest") && !request.starts_with("Refresh");
  return isPull ? kRewards : "";
}

std::vector<Wish> AllWishes() {
  std::vector<Wish> all(std::begin(kWishes), std::end(kWishes));
  for (const Goods& each : kGoods) {
    // Filled by position, so a new field in the middle of Wish would shift the values here and in
    // kWishes.
    all.push_back({each.name, each.request, each.enter, each.buy, CelebrationOf(each), each.had,
                   each.reach, true});
  }
  return all;
}

class LateAnswersTest : public testing::Test {
 protected:
  LateAnswersTest() {
    for (const char* currency : {"Tavo", "Premium", "Token", "WildByte"}) {
      flow.Play(fmt::format("balance {} 5000", currency));
    }
    // Too far away for him to be led along the road meanwhile.
    flow.Play("data CheckPlayerMilestonesResponse/AllMilestones/12/Quotas/ResearchPoints 1399");
    flow.Play("begin");
    harness::AllowErrorsOfTrouble(game);
    // The measure for GoHome(), so it has to be taken after the start and before the first wish.
    atHome = Seen();
  }

  /// The menu's page, and what lies over it; or what lies over the board.
  std::set<std::string> Seen() {
    std::set<std::string> seen;
    // Where there is no menu, as in a match, the page is left out and only the screens count.
    const auto* menu = phone.GetWorld().Find<IMainMenu>();
    if (menu) seen.insert(fmt::format("page {}", menu->CurrentPage()));
    const Object* scene = phone.Service<ScreenManager>().SafeAreaParent();
    if (!scene) return seen;
    for (const Object* each : scene->Children()) {
      // A screen on its way out counts as gone, or closing it would look like something still
      // open.
      if (each->IsActive() && !ScreenManager::IsLeaving(*each)) seen.insert(each->Name());
    }
    return seen;
  }

  // Returns with the request at the server and the answer still on its way. What follows has to
  // happen within kLate.
  void Ask(const Wish& wish) {
    if (!wish.had.empty()) flow.Play(wish.had + "\nread again");
    flow.Play(wish.enter);
    if (!wish.reach.empty() && !phone.Sees(wish.button)) flow.Play(wish.reach);
    phone.See(wish.button);
    // Set only after the way has been gone, so that a request of the same kind on the way is still
    // answered at once.
    game.Server().delays[wish.request] = TimeSpan::FromSeconds(kLate);
    // The same kind of request may have come before, so one more is awaited rather than the first.
    const size_t before = game.Received(wish.request).size();
    phone.Tap(wish.button);
    game.WaitFor("the request", [&] { return game.Received(wish.request).size() > before; });
    game.Play(0.3);  // a screen that opens can't be closed
  }

  /// Taps away what celebrates.
  void GoHome() {
    TapAwayUntil([&] {
      GoTo(phone.Container(), MenuPage::Home);
      game.Play(1);  // one that has just opened is gone then, or the next tap would find PLAY
      // Compares the whole set: a screen too many or another page both mean that he isn't home
      // yet.
      return Seen() == atHome;
    });
  }

  // Asks isOver before each tap and gives up when 21 taps haven't helped. Both callers let the
  // game play within isOver, so the screens have time to change between taps.
  void TapAwayUntil(const std::function<bool()>& isOver) {
    for (int taps = 0; !isOver(); ++taps) {
      if (taps > 20) game.Fail(fmt::format("{} stay open", fmt::join(Seen(), ", ")));
      const harness::Sight sight(phone.GetWorld());
      std::optional<Vec2> pixel;
      // The first way within reach wins; the rest are tried only while nothing is found. If none
      // is, a fixed spot is pressed.
      for (const char* way : {"Tap to continue", "*Close*", "PopUp > Buttons > *", "Continue"}) {
        if (!pixel) pixel = sight.Reach(way).pixel;
      }
      phone.Press(pixel.value_or(phone.Reach("540,1900")));
      phone.Release();
    }
  }

  /// Before an answer comes he does something else, and mostly first closes what is open.
  void TryAll(const std::function<void()>& doElse, const std::function<void()>& comeBack,
              bool closesFirst = true) {
    for (const Wish& wish : AllWishes()) {
      SCOPED_TRACE(wish.name);
      Ask(wish);
      // Asked while he is still where he made the wish: the tab tapped later must lead to a
      // different page. The doElse functions read anotherPage only when they are called.
      const bool isInRanks = phone.GetWorld().Find<IMainMenu>()->IsOn(MenuPage::LeaderboardAndTV);
      anotherPage = isInRanks ? "EventsTab" : "RanksTab";
      const bool closes = closesFirst || wish.isBought;
      if (closes) GoTo(phone.Container(), MenuPage::Home);
      game.Play(0.5);
      // Someone who was meant to close everything but isn't home is held by a purchase; the other
      // branch expects just that.
      if (!closes || Seen() == atHome) {
        doElse();
        game.Play(0.5);
        const std::set<std::string> before = Seen();
        // True once something is seen that wasn't there before; what closes doesn't matter. From
        // {A, B} to {A} is fine, to {A, C} isn't. std::includes needs sorted ranges, which sets
        // are.
        const auto hasOpened = [&] { return !std::ranges::includes(before, Seen()); };
        // At least 0.3 + 0.5 + 0.5 seconds have gone since the tap, so another 4 reach well past
        // the delayed answer.
        EXPECT_FALSE(game.PlayUntil(hasOpened, kLate))
            << fmt::format("{} are open", fmt::join(Seen(), ", "));
        comeBack();
        // Looks at the first letter, which is zero for an empty text: nothing to celebrate,
        // nothing to see.
        if (*wish.celebration) phone.See(wish.celebration);
      } else {
        // What he buys keeps him until he has it.
        EXPECT_TRUE(wish.isBought);
        game.Play(kLate);
      }
      // Has to go before the next wish, or its way could run into this delay.
      game.Server().delays.clear();
      GoHome();
    }
  }

  // Also ends a search, as ChangeNothingInASearch uses it.
  void LeaveMatch() {
    phone.Service<PresenceManager>().ExitToMainMenu({.inSendMatchQuitCommand = true});
    phone.ArriveIn("MainMenuMapScene");
  }

  // Must outlast the pauses of TryAll() and what is done meanwhile. An answer that came sooner
  // would already be part of `before` and go unnoticed.
  static constexpr Seconds kLate = 4;
  // Comes first because game and phone refer to what it owns.
  harness::Flow flow{harness::Game::Options{}};
  harness::Game& game = flow.GetGame();
  harness::Phone& phone = flow.GetPhone();
  std::set<std::string> atHome;
  const char* anotherPage = "";
};

TEST_F(LateAnswersTest, ChangeNothingOnAnotherPage) {
  TryAll([this] { phone.Tap(anotherPage); }, [this] { phone.Tap("HomeTab"); });
}

// With false, a wish that isn't bought keeps its own screen open beneath the explanation, so the
// answer finds that screen still there but covered.
TEST_F(LateAnswersTest, ChangeNothingOverAnotherScreen) {
  TryAll([this] { flow.Play("explain Premium"); },
         [this] { phone.Tap("ScreenCurrencyDetails > Close"); }, false);
}

TEST_F(LateAnswersTest, ChangeNothingInASearch) {
  const auto play = [this] {
    phone.Tap("Play");
    phone.ArriveIn("GameSceneContainer");
  };
  TryAll(play, [this] { LeaveMatch(); });
}

// Takes only what is bought and has a celebration. The match goes on for kLate after its scene has
// come, so the answer falls into it and the celebration has to wait until he is back.
TEST_F(LateAnswersTest, ShowWhatWasBoughtAfterAMatchThatCameBetween) {
  for (const Wish& wish : AllWishes()) {
    if (!wish.isBought || !*wish.celebration) continue;
    SCOPED_TRACE(wish.name);
    Ask(wish);
    flow.Play("match from hand Spike");
    phone.ArriveIn("GameSceneContainer");
    game.Play(kLate);
    LeaveMatch();
    const auto sees = [&] { return phone.Sees(wish.celebration); };
    // Each round waits up to 3 seconds for the celebration before it taps, so the tap doesn't
    // close what is being looked for.
    TapAwayUntil([&] { return game.PlayUntil(sees, 3); });  // a pro's new level comes first
    game.Server().delays.clear();
    GoHome();
  }
}

TEST_F(LateAnswersTest, ChangeNothingInAMatch) {
  const auto play = [this] {
    flow.Play("match from hand Spike");
    phone.ArriveIn("GameSceneContainer");
  };
  TryAll(play, [this] { LeaveMatch(); });
}
}  // namespace
