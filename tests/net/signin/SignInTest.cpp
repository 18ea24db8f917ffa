/*
 * Plays through signing in, linking, unlinking and deleting accounts with the local versions of
 * the identity provider, Google and Apple that `device` holds. Most operations report to a
 * callback that fills `result`; Result() plays frames until it is filled and then empties it for
 * the next one, while Delete() waits for a future. Pop-ups land in Notices, which can press their
 * first button at once. DateTime reads `now`, which the tests push forward to make a sign-in old.
 * The last test has a fixture with a server, since it checks what that server is sent.
 */
#include "core/IdentityClient.h"
#include "core/ShowPopup.h"
#include "core/state/StateKeys.h"
#include "engine/device/LocalIdentity.h"
#include "net/signin/AppleAuthService.h"
#include "net/signin/GoogleAuthService.h"
#include "protocol/menu/Popup.h"
#include "tests/core/GameTest.h"
#include "tests/net/OnlineTest.h"

namespace {
using Error = AuthService::AuthErrorType;
using testing::HasSubstr;

/// Shows pop-ups to a player who presses the button at once, or to nobody.
class Notices : public Component, public IArticleQueue {
 public:
  void ShowArticle(std::shared_ptr<ArticleBase> article) override {
    const auto& popup = dynamic_cast<const Popup&>(*article);
    // Written down before the press, so a pop-up that the button's action brings up comes after
    // this one in `shown`.
    shown.push_back(popup.Title + ": " + popup.Data.BodyText);
    char screen = 0;
    // The action runs inside this call, before whoever showed the pop-up goes on. A pop-up without
    // buttons makes at() throw.
    if (presses) popup.Data.ButtonActions.at(0)(reinterpret_cast<PopUp&>(screen));
  }
  bool IsShowing() const override { return false; }
  std::vector<std::string> shown;
  bool presses = true;
};

class SignInTest : public GameTest {
 protected:
  // Members are initialised before this body runs, so `now` has its value when the clock first
  // reads it. The lambda reads the member anew on every call, so assigning to `now` moves the time
  // at once.
  SignInTest() {
    DateTime::SetClock([this] { return now; });
  }
  // The clock holds `this`. It has to be let go here, before `now` is gone and the destructor of
  // GameTest runs.
  ~SignInTest() override { DateTime::SetClock(nullptr); }

  // Goes straight to the provider, past AuthService. Called again, it brings a new guest instead
  // of the former one, which the tests use to play a second phone.
  void SignInAsGuest() { Await(device.identity->SignInAnonymously()); }
  /// What the callback of a sign-in operation gets.
  AuthService::AuthCallback Remember() {
    // Only the error is kept. A second callback before Result() would overwrite the first, so
    // operations are waited for one by one.
    return [this](Identity::User, Error error) { result = error; };
  }
  // Emptying `result` makes the next call wait for a new answer instead of returning this one
  // again.
  Error Result() {
    EXPECT_TRUE(PlayUntil([this] { return result.has_value(); }));
    return *std::exchange(result, std::nullopt);
  }
  // The answer comes through the future, so `result` stays untouched and no callback is needed.
  Error Delete() {
    const Future<Error> deleted = auth.DeleteCurrentAccount();
    EXPECT_TRUE(PlayUntil([&] { return deleted.Ended(); }));
    return deleted.Value();
  }
  LocalAppleSignIn& Apple() { return static_cast<LocalAppleSignIn&>(*device.apple); }
  // The cast is unchecked: after a test has put another GoogleSignIn into `device.google`, as the
  // one with OpenSheet does, this must not be called.
  LocalGoogleSignIn& Google() { return static_cast<LocalGoogleSignIn&>(*device.google); }

  DateTime now = DateTime::From({2026, 12, 24, 18, 0, 0});
  std::optional<Error> result;
  Notices& notices = container.Add<Notices>();
  IdentityClient& identity = Service<IdentityClient>();
  AuthService& auth = Service<AuthService>();
};

// Without a user the id and the token are empty, and the token's future has ended already: Value()
// is read without playing a frame.
TEST_F(SignInTest, FollowsWhoIsSignedIn) {
  EXPECT_EQ(identity.GetIdentityUserID(), "");
  EXPECT_EQ(identity.TokenAsync(true).Value(), "");
  SignInAsGuest();
  EXPECT_EQ(identity.GetIdentityUserID(), device.identity->CurrentUser()->id);
  EXPECT_FALSE(identity.IsUserLinkedToAuth());
  EXPECT_TRUE(identity.TokenAsync(true).Value().starts_with("eyJ"));

  // Signing out has to reach both sides, the client's own user and that of the provider.
  identity.SignOut();
  EXPECT_EQ(identity.User(), nullptr);
  EXPECT_EQ(device.identity->CurrentUser(), nullptr);
}

TEST_F(SignInTest, AGuestTakesTheAccountAlongWithGoogle) {
  SignInAsGuest();
  const Identity::User guest = identity.User();
  auto& google = Service<GoogleAuthService>();
  google.LinkWithGoogleAsync(guest, Remember());
  EXPECT_EQ(Result(), Error::None);
  // `guest` was taken before the link, so the new address shows that linking changes the same user
  // and doesn't replace him.
  EXPECT_EQ(guest->email, "player@localhost");
  EXPECT_TRUE(identity.IsLinkedToAuthProvider("google.com"));
  // The two lookups take different names: the linked check wants the full provider id, while the
  // e-mail is found under the short one.
  EXPECT_FALSE(identity.IsLinkedToAuthProvider("google"));
  EXPECT_EQ(identity.GetEmailForProvider("google"), "player@localhost");
  google.LinkWithGoogleAsync(guest, Remember());
  EXPECT_EQ(Result(), Error::AccountAlreadyLinked);

  // Another phone.
  SignInAsGuest();
  // The new guest can't link a Google account that belongs to the first user. Signing in with it
  // leaves the new guest and brings that first user back.
  google.LinkWithGoogleAsync(identity.User(), Remember());
  EXPECT_EQ(Result(), Error::AuthLinkedToDifferentUser);
  google.SignInWithGoogleAsync(Remember());
  EXPECT_EQ(Result(), Error::None);
  EXPECT_EQ(identity.User(), guest);

  // A declined sheet yields no credential, and whoever was signed in stays so.
  Google().declined = true;
  google.SignInWithGoogleAsync(Remember());
  EXPECT_EQ(Result(), Error::NullCredential);
  EXPECT_EQ(identity.User(), guest);
}

/// A Google sign-in whose sheet stays open.
struct OpenSheet : GoogleSignIn {
  // One promise for each SignIn(). They stay open until the test completes one by hand.
  std::vector<Promise<GoogleAccount>> requests;
  int signedOut = 0;
  void Configure(Settings) override {}
  Future<GoogleAccount> SignIn() override { return requests.emplace_back().GetFuture(); }
  void SignOut() override { ++signedOut; }
};

// The service exists before its sheet is swapped, so it must look at `device.google` when a
// request is made. `device` owns the sheet; the raw pointer is kept to answer requests and to
// count sign-outs.
TEST_F(SignInTest, ThePlayerNeedntWaitForGoogle) {
  auto& google = Service<GoogleAuthService>();
  google.CancelTokenSubmission();
  auto* sheet = new OpenSheet;
  device.google.reset(sheet);
  google.SignInWithGoogleAsync(Remember());
  Frame();
  EXPECT_FALSE(result);
  // The sheet's promise is still open here. The callback gets its answer from the cancelling
  // alone.
  google.CancelTokenSubmission();
  EXPECT_EQ(Result(), Error::NullCredential);

  // A new request ends the one before; the sheet's answer is for the new one.
  const Future<ProviderSignIn> first = google.GetIdentityCredentialWithGoogleAsync();
  const Future<ProviderSignIn> second = google.GetIdentityCredentialWithGoogleAsync();
  // Read without playing a frame: the second request has ended the first within its own call.
  EXPECT_FALSE(first.Value().credential);
  sheet->requests.back().Complete(GoogleAccount{"7", "", "token"});
  EXPECT_TRUE(PlayUntil([&] { return second.Ended(); }));
  EXPECT_EQ(second.Value().credential->idToken, "token");
  // Three requests, one of them cancelled and one replaced, lead to a single sign-out.
  EXPECT_EQ(sheet->signedOut, 1);
}

TEST_F(SignInTest, EveryFailureHasItsName) {
  // Each row is what a finished task carries and the one name expected for it. No errors means
  // None; of ProviderAlreadyLinked and EmailInUse together, the e-mail is what gets reported; an
  // error of kind Other becomes Unknown, whatever its message says.
  const struct {
    std::vector<IdentityError> errors;
    Error expected;
  } cases[] = {
      {{}, Error::None},
      {{{IdentityError::ProviderAlreadyLinked, ""}, {IdentityError::EmailInUse, ""}},
       Error::EmailAlreadyInUseByAnotherAccount},
      {{{IdentityError::NoSuchUser, ""}}, Error::NoRecordOfUserMaybeDeleted},
      {{{IdentityError::Other, "about kiko@example.org"}}, Error::Unknown},
  };
  for (const auto& each : cases) {
    Promise<IdentityResult> task;
    task.Complete(IdentityResult{nullptr, each.errors});
    EXPECT_EQ(AuthService::GetErrorFromTask(task.GetFuture()), each.expected);
  }
  // A cancelled task has no result whose errors could be read, so it needs a name of its own.
  Promise<IdentityResult> cancelled;
  cancelled.Cancel();
  EXPECT_EQ(AuthService::GetErrorFromTask(cancelled.GetFuture()), Error::Cancelled);
  // Both calls lack the user and the credential, but they check in a different order: linking
  // complains about the user, proving oneself again about the credential.
  auth.LinkWithCredentialAsync(nullptr, {}, "", Remember());
  EXPECT_EQ(Result(), Error::NullIdentityUser);
  EXPECT_EQ(auth.ReauthenticateAccountWithCredentialAsync(nullptr, {}).Value(),
            Error::NullCredential);
}

/// Wants everybody to have signed in a moment ago, guests too.
struct StrictProvider : LocalIdentity {
  using LocalIdentity::LocalIdentity;
  // Refuses at once with a completed future, without looking at the user or at the time of his
  // sign-in.
  Future<IdentityResult> Delete(User) override {
    Promise<IdentityResult> refused;
    refused.Complete(IdentityResult{nullptr, {{IdentityError::NeedsRecentSignIn, ""}}});
    return refused.GetFuture();
  }
};

/// Takes its time, and would make an account for each question.
struct SlowProvider : LocalIdentity {
  using LocalIdentity::LocalIdentity;
  // Holds one open promise per question, so its size tells how often the provider was asked.
  std::vector<Promise<IdentityResult>> guests;
  Future<IdentityResult> FindGuest() override { return guests.emplace_back().GetFuture(); }
};

// Two tasks that want a guest share one question to the provider, and its failure ends both. The
// failure isn't kept: the third task asks anew, which makes two questions. Initialize() follows
// the swap, so that the client works with the new provider.
TEST_F(SignInTest, WhoeverAsksForAGuestMeanwhileGetsTheSame) {
  auto* provider = new SlowProvider(device.folder);
  device.identity.reset(provider);
  identity.Initialize();
  const TaskHandle first = auth.Run(auth.SignInAsGuest());
  const TaskHandle second = auth.Run(auth.SignInAsGuest());
  ASSERT_EQ(provider->guests.size(), 1);
  provider->guests.front().Fail("a network error");
  EXPECT_TRUE(PlayUntil([&] { return !first.Running() && !second.Running(); }));
  auth.Run(auth.SignInAsGuest());
  EXPECT_EQ(provider->guests.size(), 2);
}

// An hour makes the sign-in old, yet the local provider lets a guest go without a new one; he has
// no account to prove himself with.
TEST_F(SignInTest, AGuestCanLeaveForAnotherAccount) {
  SignInAsGuest();
  now = now + TimeSpan::FromHours(1);
  EXPECT_EQ(Delete(), Error::None);
  EXPECT_FALSE(identity.User());
}

// The provider refuses both calls alike. DeleteGuest() hands the refusal back silently, while
// DeleteCurrentAccount() turns it into an error of its own and shows a pop-up.
TEST_F(SignInTest, AGuestWhoCantBeDeletedIsToldOnlyIfHeWantedThat) {
  device.identity = std::make_unique<StrictProvider>(device.folder);
  identity.Initialize();
  SignInAsGuest();
  EXPECT_EQ(auth.DeleteGuest().Value(), Error::NeedsReauthentication);
  EXPECT_TRUE(notices.shown.empty());
  EXPECT_EQ(Delete(), Error::CannotDeleteUnlinkedAccount);
  EXPECT_THAT(notices.shown.back(), HasSubstr("No Account Linked: Unable to delete unlinked"));
}

TEST_F(SignInTest, OldSignInsAreRenewedBeforeAnAccountIsDeleted) {
  SignInAsGuest();
  now = now + TimeSpan::FromHours(1);
  // The link is made an hour after the sign-in but doesn't count as a new one: the deletion below
  // still asks for a login.
  Service<GoogleAuthService>().LinkWithGoogleAsync(identity.User(), Remember());
  EXPECT_EQ(Result(), Error::None);
  // With nobody at the button the deletion ends with NeedsReauthentication and the user stays.
  // Once the button is pressed, the same call renews the sign-in with Google and deletes him.
  notices.presses = false;
  EXPECT_EQ(Delete(), Error::NeedsReauthentication);
  EXPECT_TRUE(identity.User());
  notices.presses = true;
  EXPECT_EQ(Delete(), Error::None);
  EXPECT_THAT(notices.shown.back(),
              HasSubstr("Please log in to player@localhost to verify your account."));
  EXPECT_FALSE(identity.User());
  EXPECT_EQ(Delete(), Error::NullIdentityUser);
}

TEST_F(SignInTest, WhoeverHasAppleProvesWhoHeIsBeforeHeUnlinks) {
  // Has to be set before the service is first requested. The next test makes the service first and
  // so gets a phone without Apple.
  Apple().supported = true;
  auto& apple = Service<AppleAuthService>();
  SignInAsGuest();
  apple.LinkWithAppleAsync(identity.User(), Remember());
  EXPECT_EQ(Result(), Error::None);
  Google().email = "other@localhost";
  Service<GoogleAuthService>().LinkWithGoogleAsync(identity.User(), Remember());
  EXPECT_EQ(Result(), Error::None);
  EXPECT_EQ(Logged("Apple: Get Apple Credential."), 1);

  // The callback refers to `provider` and `result`, so the lambda waits for Result() before it
  // returns. The log gets a line per Apple credential: 1 for the link, 2 after Google is unlinked,
  // 3 after Apple is. Even unlinking Google asks Apple for proof.
  const auto unlink = [&](const char* provider) {
    auth.UnlinkProviderAsync(identity.User(), provider,
                             [&](Identity::User, const std::string& id, Error error) {
                               EXPECT_EQ(id, provider);
                               result = error;
                             });
    return Result();
  };
  EXPECT_EQ(unlink("google.com"), Error::None);
  EXPECT_EQ(Logged("Apple: Get Apple Credential."), 2);
  EXPECT_TRUE(identity.IsLinkedToAuthProvider("apple.com"));
  EXPECT_EQ(unlink("apple.com"), Error::None);
  EXPECT_EQ(Logged("Apple: Get Apple Credential."), 3);
}

TEST_F(SignInTest, WhoeverHasLinkedAppleElsewhereProvesWhoHeIsWithGoogle) {
  SignInAsGuest();
  Service<AppleAuthService>();  // this phone has no Sign in with Apple
  Apple().supported = true;     // another one has
  // Links at the provider itself, past AppleAuthService, as if it had happened on the other phone.
  Apple().LogIn(
      "",
      [&](const AppleAccount& account) {
        Await(device.identity->Link(identity.User(),
                                    {.providerId = "apple.com", .idToken = account.identityToken}));
      },
      nullptr);
  // The callback has run when this returns; the next line looks without playing a frame.
  Apple().Update();
  ASSERT_TRUE(identity.IsLinkedToAuthProvider("apple.com"));
  // An address of its own for Google lets the pop-up's text tell which account the player is asked
  // to log in to.
  Google().email = "other@localhost";
  Service<GoogleAuthService>().LinkWithGoogleAsync(identity.User(), Remember());
  EXPECT_EQ(Result(), Error::None);
  now = now + TimeSpan::FromHours(1);
  EXPECT_EQ(Delete(), Error::None);
  EXPECT_THAT(notices.shown.back(), HasSubstr("log in to other@localhost"));
}

TEST_F(SignInTest, WithoutSignInWithAppleThereIsNoCredential) {
  Service<AppleAuthService>().SignInWithAppleAsync(Remember());
  EXPECT_EQ(Result(), Error::NullCredential);
  EXPECT_EQ(Logged("Apple: Failed getting Apple credential"), 1);
  EXPECT_THROW(AppleAuthService::GenerateRandomString(0), std::invalid_argument);
  const std::string nonce = AppleAuthService::GenerateRandomString(32);
  // MatchesRegex covers the whole string, so a single character outside the set fails it.
  EXPECT_THAT(nonce, testing::MatchesRegex("[0-9A-Za-z._-]+"));
  EXPECT_EQ(nonce.size(), 32);
  EXPECT_NE(nonce, AppleAuthService::GenerateRandomString(32));
}

// Its own fixture because SignInTest has no server to receive requests.
class AppleOnlineTest : public OnlineTest {};

TEST_F(AppleOnlineTest, TheServerHearsThatTheSignInIsNoLongerNeeded) {
  static_cast<LocalAppleSignIn&>(*device.apple).supported = true;
  Service<AppleAuthService>();
  auto& auth = Service<AuthService>();
  constexpr const char* kRequest = "AppleAuthRevokeTokenRequest";
  // Unlinking comes first, since deleting the account ends the session that the next round would
  // need.
  for (const bool deletes : {false, true}) {
    SignIn();
    Connection().ToggleAutoConnect(true);
    ASSERT_TRUE(PlayUntilConnected());
    const Identity::User player = Service<IdentityClient>().User();
    bool linked = false;
    Service<AppleAuthService>().LinkWithAppleAsync(player, [&](auto, Error) { linked = true; });
    ASSERT_TRUE(PlayUntil([&] { return linked; }));
    // Requests pile up over both rounds, so the second must wait for more than the first has left.
    const size_t before = Received(kRequest).size();
    if (deletes) {
      auth.DeleteCurrentAccount();
    } else {
      auth.UnlinkProviderAsync(player, "apple.com",
                               [](auto, auto&, Error error) { EXPECT_EQ(error, Error::None); });
    }
    ASSERT_TRUE(PlayUntil([&] { return Received(kRequest).size() > before; })) << deletes;
    const std::string text = Received(kRequest).back().text;
    // The text searched for has 9 characters, so `code` is where the token begins. The closing
    // quote must lie more than 30 further on, so the 30 characters taken below are all from the
    // token. None of them may show up in the log.
    const size_t code = text.find("\"Token\":\"") + 9;
    ASSERT_GT(text.find('"', code), code + 30);
    EXPECT_EQ(Logged(text.substr(code, 30)), 0);
  }
  // With the account the session ends, too.
  EXPECT_TRUE(PlayUntil([&] { return !Connection().IsConnected(); }));
}
}  // namespace
