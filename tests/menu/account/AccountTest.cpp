/*
 * Checks which names are refused and how a player comes to, links, unlinks and deletes his
 * account. The name tests call LoginScreen directly. The others open the real landing scene or
 * settings, tap through the pop-ups and compare the outcome with the identity and Google sign-in
 * of the local device. SignInAsGuest gives a bare account, and SignInWithGoogle builds on it by
 * linking an email. Either is called before OpenSettings, whose screen depends on the account.
 */
#include "core/IdentityClient.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/game/NewsFeedService.h"
#include "engine/device/LocalIdentity.h"
#include "menu/account/LoginScreen.h"
#include "menu/settings/ScreenSettings.h"
#include "net/signin/GoogleAuthService.h"
#include "tests/ui/ScreenTest.h"

namespace {
using testing::HasSubstr;

TEST(PlayerNameTest, OffensiveWordsAreFoundHoweverTheyAreSpelled) {
  // The disguises are spaces, doubled letters, digits and signs in place of letters, "Ph" for "F",
  // a wide space (U+3000) and full-width letters. Words set before or after don't help either.
  for (const char* name :
       {"shit", "S h i t", "sshhiitt", "5h1+", "Shit Happens", "BullSh1tter", "Phuck", "a$$h0le",
        "!F u u c k1", "a ss hole 7", "fuc kyou", "fu\u3000cked", "\uFF46\uFF55\uFF43\uFF4B",
        "Shit99", "yourshit", "mybigdildo", "Jack Ass", "cock suckers", "fuc king"}) {
    EXPECT_TRUE(LoginScreen::IsNameInappropriate(name)) << name;
  }
  // These contain such letters only by chance, within a word or across a gap, as in "Shi Ting". An
  // empty name isn't offensive either.
  for (const char* name :
       {"Momo",         "Basement",     "Scout",      "Reputation",  "Saltwater",
        "Fischer 7",    "Ümit",         "",           "Chinchilla",  "Nina Zimmermann",
        "Therapist",    "Kunterbunt",   "Pollack",    "Ignazio",     "Rabbit Champ",
        "Vince Stone",  "Goo King",     "Yamashita",  "Ishita",      "Salauddin",
        "Harshit 99",   "Akshit",       "Dikshit",    "Thomas Lutz", "Marco Jones",
        "Jack Cassidy", "Shi Ting",     "Mari Conti", "Essex",       "Scunthorpe",
        "Shi Ting 7",   "Thomas Lutz!", "Yoshito",    "Yoshitomo",   "Yoshiteru",
        "Ishitsuka",    "Shiitake",     "Zhitao",     "Rishit",      "Kshitij"}) {
    EXPECT_FALSE(LoginScreen::IsNameInappropriate(name)) << name;
  }
}

TEST(PlayerNameTest, ACapitalBeginsAWordUnlessItDisguisesOne) {
  // In "SushiTime" the four letters run across "Sushi" and "Time", and the capital parts them.
  for (const char* name : {"SushiTime", "SmashIt", "PushItRealGood", "JackCassidy", "ShiTing"}) {
    EXPECT_FALSE(LoginScreen::IsNameInappropriate(name)) << name;
  }
  // Split at each capital, "ShItHead" would fall into "Sh", "It" and "Head" and pass, so scattered
  // capitals must not count as beginnings.
  for (const char* name :
       {"ShItHead", "sHiT", "FuCk", "mOtHeRfUcKeR", "fuCkface", "BullShitter", "JackAss"}) {
    EXPECT_TRUE(LoginScreen::IsNameInappropriate(name)) << name;
  }
}

/// The real screens of a player whose connection is off.
class AccountTest : public ScreenTest {
 protected:
  AccountTest() {
    around.Destroy();
    Frame();
    Service<NewsFeedService>();
    google.SignOut();
  }
  void OpenLogin() {
    load = Assets::Load<TemplateFile>("SceneContainers/ConnectionLandingScene");
    // A failed ASSERT leaves only this helper, and the test that called it goes on.
    ASSERT_TRUE(PlayUntil([this] { return load.Done(); }));
    // The test keeps this reference so that it can destroy the scene and open it anew.
    login = Instantiate(Template<>("SceneContainers/ConnectionLandingScene"), container);
    Run(0.1);
  }
  void OpenSettings() {
    Service<ScreenManager>().Get<ScreenSettings>([](ScreenSettings& settings) {
      settings.Initialize();
      settings.ShowGeneralTab(false);
    });
    ASSERT_TRUE(PlayUntil([this] { return Seen("Id"); }));
    Run(0.4);
  }
  void SignInAsGuest() {
    // The sign-in has ended before the client is asked for.
    Await(device.identity->SignInAnonymously());
    Service<IdentityClient>();
  }
  void SignInWithGoogle(const std::string& email) {
    SignInAsGuest();
    google.email = email;
    std::optional<AuthService::AuthErrorType> ended;
    Service<GoogleAuthService>().LinkWithGoogleAsync(
        device.identity->CurrentUser(), [&](const auto&, auto error) { ended = error; });
    // The callback writes to a local variable, so the wait comes before the return.
    ASSERT_TRUE(PlayUntil([&] { return ended.has_value(); }));
  }
  /// Waits for a pop-up, and answers it.
  void Answer(const std::string& title, const char* button) {
    ASSERT_TRUE(PlayUntil([&] { return TextOf("HeaderText") == title; })) << title;
    // The pop-up gets time to settle before the tap, and to leave after it.
    Run(0.4);
    finger.Tap(button);
    Run(0.4);
  }

  // The cast isn't checked, so the device of these tests must have the local Google sign-in.
  LocalGoogleSignIn& google = static_cast<LocalGoogleSignIn&>(*device.google);
  AssetHandle<TemplateFile> load;
  Ref<Object> login;
};

TEST_F(AccountTest, OnlyWhoHasLoggedOutIsAskedHowToPlay) {
  auto& state = Service<AppState>();
  // The question comes when he has logged out and isn't signed in, or when it is wanted for
  // debugging. Having logged out once doesn't matter after he has signed in again.
  const struct {
    const char* who;
    bool isSignedIn, hasLoggedOut, isWanted, asked;
  } cases[] = {{"a new player", false, false, false, false},
               {"after a log-out", false, true, false, true},
               {"signed in again", true, true, false, false},
               {"a developer", true, false, true, true}};
  for (const auto& [who, isSignedIn, hasLoggedOut, isWanted, asked] : cases) {
    // All cases share one device, so each begins by dropping the account of the one before and
    // sets both variables anew.
    Service<IdentityClient>().SignOut();
    if (isSignedIn) SignInAsGuest();
    state.SetGlobalStateVariable(StateKeys::kLoadIntoLoginScreen, hasLoggedOut);
    state.SetStateVariable(StateKeys::kDEBUGReturnToLoginScreen, isWanted);
    // The log grows over all cases, so only the difference tells what this one has added.
    const int shown = Logged("screen_login");
    OpenLogin();
    EXPECT_EQ(Logged("screen_login") - shown, int(asked)) << who;
    // Whoever isn't asked gets an account by himself. Only the one who is asked without being
    // signed in still has none.
    EXPECT_EQ(device.identity->CurrentUser() != nullptr, isSignedIn || !asked) << who;
    EXPECT_FALSE(Seen("Apple"));
    EXPECT_EQ(TextOf("Version"), "1.0");
    login->Destroy();
    Frame();
    // Nobody who has an account gets another one unasked, even when he leaves without an answer.
    OpenLogin();
    const bool stillWondering = hasLoggedOut && !isSignedIn;
    // For the log-out this gives 1 + 1 = 2, as he left without an answer. For the developer it
    // stays 1 + 0 = 1: his wish holds for one opening.
    EXPECT_EQ(Logged("screen_login") - shown, int(asked) + int(stillWondering)) << who;
    login->Destroy();
    Frame();
  }
}

TEST_F(AccountTest, AGuestSeesThatHeCanLinkHisAccount) {
  SignInAsGuest();
  OpenSettings();
  EXPECT_EQ(TextOf("Id"), device.identity->CurrentUser()->id);
  EXPECT_TRUE(Seen("LinkGoogle") && Seen("DeleteAccount"));
  EXPECT_FALSE(Seen("LogOut") || Seen("Linked") || Seen("LinkedAccount") || Seen("LinkApple"));

  // A declined sign-in comes first: it must leave the settings open and the account as it was, so
  // that the same button works at the second try.
  google.declined = true;
  finger.Tap("LinkGoogle");
  Answer("Linking Failed", "Bummer!");
  google.declined = false;
  finger.Tap("LinkGoogle");
  Answer("Linking Successful", "Great!");
  Run(0.4);
  EXPECT_FALSE(Seen("Id")) << "the settings close: there is something else to show";

  // The settings closed after the linking, so they are opened again to show the linked account.
  OpenSettings();
  EXPECT_TRUE(Seen("LogOut") && Seen("Linked") && Seen("LinkedAccount"));
  EXPECT_FALSE(Seen("LinkGoogle") || Seen("RelinkGoogle") || Seen("Advice"));
  EXPECT_EQ(TextOf("LinkedAccount"), "player@localhost");
  finger.Tap("Unlink");
  Answer("Remove Linked Account?", "Continue");
  Answer("Success", "Great!");
  EXPECT_FALSE(Service<IdentityClient>().IsUserLinkedToAuth());
}

TEST_F(AccountTest, AnothersGoogleAccountCantBeLinked) {
  SignInWithGoogle("friend@localhost");
  // The friend's account remains with its link, and google.email isn't changed. The new guest is
  // therefore offered the same Google account, which belongs to another.
  Service<IdentityClient>().SignOut();
  SignInAsGuest();
  OpenSettings();
  finger.Tap("LinkGoogle");
  ASSERT_TRUE(PlayUntil([&] { return TextOf("HeaderText") == "Linking Failed"; }));
  EXPECT_THAT(TextOf("BodyText"),
              HasSubstr("The Google account you have selected already has Tavo Divuda data"));
  EXPECT_EQ(Logged("failed_linking_account_diff_user_Google"), 1);
}

TEST_F(AccountTest, DeletingAsksFirst) {
  SignInWithGoogle("player@localhost");
  OpenSettings();
  finger.Tap("DeleteAccount");
  Answer("Delete Account?", "Cancel");
  EXPECT_TRUE(device.identity->CurrentUser());
  // Cancelling leaves the settings open, so the button can be tapped again at once.
  finger.Tap("DeleteAccount");
  Answer("Delete Account?", "Delete");
  // The deletion takes its time, so the user is looked at only after the success is shown.
  ASSERT_TRUE(PlayUntil([&] { return TextOf("HeaderText") == "Success"; }));
  EXPECT_FALSE(device.identity->CurrentUser());
}
}  // namespace
