/*
 * Takes the local identity service through guests, linked Google and Apple accounts, deletion and
 * tokens. The fixture's service and its Google sign-in work on one folder, so a token signed with
 * that folder's key is accepted by the service. Time comes from a clock the tests move by hand,
 * which is how sign-ins and tokens grow old here. A derived service holds back its answers to show
 * what happens when they arrive late or out of order.
 */
#include <fstream>

#include "engine/device/Crypto.h"
#include "engine/device/Files.h"
#include "engine/device/IdentityToken.h"
#include "engine/device/LocalIdentity.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"
#include "tests/engine/Waiting.h"

namespace {
class IdentityTest : public testing::Test {
 protected:
  void SetUp() override {
    MainThread::Claim();
    google.Configure({.requestEmail = true, .requestIdToken = true});
    // The clock reads `now` through `this`, so assigning to `now` is enough to move time. It has
    // to be taken away in TearDown, before the fixture it points to is gone.
    DateTime::SetClock([this] { return now; });
  }
  void TearDown() override { DateTime::SetClock(nullptr); }

  // Signs in anew at each call, so the token carries the time of `now` at that moment. The address
  // stays set in `google` afterwards.
  IdentityCredential Google(const std::string& email) {
    google.email = email;
    return {.providerId = "google.com", .idToken = google.SignIn().Value().idToken};
  }
  Identity::User WithGoogle(const std::string& email) {
    const auto user = identity.SignInAnonymously().Value().user;
    identity.UpdateEmail(user, email);
    return identity.Link(user, Google(email)).Value().user;
  }
  // Gives 0 when the list of errors is empty, otherwise the code of the last error in it.
  static int Error(const Future<IdentityResult>& result) {
    return result.Value().errors.empty() ? 0 : result.Value().errors.back().code;
  }

  // Has to stay the first member: the service and the Google sign-in below are built from its
  // path, and it must outlive them.
  TestFolder folder;
  DateTime now = DateTime::From({2026, 12, 24, 18, 0, 0});
  LocalIdentity identity{folder.path};
  LocalGoogleSignIn google{LocalIdentityKey(folder.path)};
};
}  // namespace

TEST_F(IdentityTest, AGuestLinksGoogleAndComesBackWithIt) {
  auto guest = identity.SignInAnonymously().Value().user;
  EXPECT_TRUE(guest->anonymous);
  EXPECT_EQ(Error(identity.Link(guest, Google("kiko@example.org"))), 0);
  EXPECT_FALSE(guest->anonymous);
  // Linking changes the user in place: the pointer taken before it is still the current user and
  // already shows the new profile.
  EXPECT_EQ(identity.CurrentUser(), guest);
  ASSERT_EQ(guest->profiles.size(), 1);
  EXPECT_EQ(guest->profiles[0].email, "kiko@example.org");

  // The next start of the application, and a sign-in from nothing.
  LocalIdentity later(folder.path);
  EXPECT_EQ(later.CurrentUser()->id, guest->id);
  later.SignOut();
  // An address nobody has linked gives no user and creates none, and the service stays signed out.
  EXPECT_FALSE(later.SignIn(Google("nobody@example.org")).Value().user);
  EXPECT_FALSE(later.CurrentUser());
  const auto returned = later.SignIn(Google("Kiko@example.org")).Value().user;
  ASSERT_TRUE(returned) << "capitals don't matter in an address";
  EXPECT_EQ(returned->id, guest->id);
  // Google was the only provider, so without it the user is a guest again.
  EXPECT_EQ(Error(later.Unlink(later.CurrentUser(), "google.com")), 0);
  EXPECT_TRUE(later.CurrentUser()->anonymous);
}

/// Answers when the test wants it.
struct SlowIdentity : LocalIdentity {
  using LocalIdentity::LocalIdentity;
  // Looks up the guest at once but returns a future that stays open. Questions are numbered from 0
  // in the order of the calls, and the same index finds the guest and the promise.
  Future<IdentityResult> FindGuest() override {
    guests.push_back(LocalIdentity::FindGuest().Value());
    return answers.emplace_back().GetFuture();
  }
  void Answer(size_t question) { answers[question].Complete(guests[question]); }

  std::vector<IdentityResult> guests;
  std::vector<Promise<IdentityResult>> answers;
};

TEST_F(IdentityTest, WhoeverWasAskedForLastPlays) {
  SlowIdentity slow(folder.path);
  // The declarations run from left to right, so `first` is question 0 and `second` is question 1.
  // Asking again cancels the earlier sign-in.
  const auto first = slow.SignInAnonymously(), second = slow.SignInAnonymously();
  EXPECT_EQ(first.Status(), Outcome::Cancelled);
  slow.Answer(1);
  EXPECT_EQ(slow.CurrentUser(), second.Value().user);
  // The cancelled question is answered last and must not replace the user who is already there.
  slow.Answer(0);
  EXPECT_EQ(slow.CurrentUser(), second.Value().user);

  slow.SignOut();
  slow.SignInAnonymously();
  slow.SignOut();
  // Signing out came before this answer, so the answer may not sign anybody in. Giving up a
  // sign-in, below, has the same effect.
  slow.Answer(2);
  EXPECT_FALSE(slow.CurrentUser());

  slow.SignInAnonymously();
  slow.GiveUpSignIn();
  slow.Answer(3);
  EXPECT_FALSE(slow.CurrentUser());
}

TEST_F(IdentityTest, RefusesAsTheProviderDoes) {
  auto owner = WithGoogle("kiko@example.org");
  // Refused for having a Google account already, even though this address is free.
  EXPECT_EQ(Error(identity.Link(owner, Google("other@example.org"))),
            IdentityError::ProviderAlreadyLinked);
  auto guest = identity.SignInAnonymously().Value().user;
  EXPECT_EQ(Error(identity.Link(guest, Google("kiko@example.org"))),
            IdentityError::CredentialInUse);
  EXPECT_EQ(Error(identity.UpdateEmail(guest, "kiko@example.org")), IdentityError::EmailInUse);

  IdentityCredential forged = Google("kiko@example.org");
  // Puts in a letter that surely differs from the last one, so the token no longer matches what
  // was signed.
  forged.idToken.back() = forged.idToken.back() == 'A' ? 'Q' : 'A';
  EXPECT_EQ(Error(identity.SignIn(forged)), IdentityError::Other);
  IdentityCredential old = Google("kiko@example.org");
  now = now + TimeSpan::FromDays(1);
  EXPECT_EQ(Error(identity.SignIn(old)), IdentityError::Other);
  // Neither refused sign-in has moved the current user.
  EXPECT_EQ(identity.CurrentUser(), guest);

  google.declined = true;
  EXPECT_EQ(google.SignIn().Status(), Outcome::Cancelled);
}

TEST_F(IdentityTest, DeletingNeedsARecentSignIn) {
  auto user = WithGoogle("kiko@example.org");
  now = now + TimeSpan::FromHours(1);
  EXPECT_EQ(Error(identity.Delete(user)), IdentityError::NeedsRecentSignIn);
  // A fresh token isn't enough; it must belong to the account being confirmed. Only the right one
  // lets the deletion through, with the clock still an hour on.
  EXPECT_EQ(Error(identity.Reauthenticate(user, Google("other@example.org"))),
            IdentityError::Other);
  EXPECT_EQ(Error(identity.Reauthenticate(user, Google("kiko@example.org"))), 0);
  EXPECT_EQ(Error(identity.Delete(user)), 0);
  EXPECT_EQ(identity.CurrentUser(), user) << "who has asked signs him out";
  EXPECT_EQ(Error(identity.Reload(user)), IdentityError::NoSuchUser);
  EXPECT_EQ(identity.Token(user, true).Status(), Outcome::Failed);
}

TEST_F(IdentityTest, AppleAnswersInItsUpdateAndItsNonceIsChecked) {
  LocalAppleSignIn apple(LocalIdentityKey(folder.path));
  apple.supported = true;
  AppleAccount account;
  apple.LogIn(
      Sha256("raw nonce"), [&](const AppleAccount& answer) { account = answer; }, nullptr);
  // LogIn only takes the request. The answer comes during Update, so `account` has to live until
  // then.
  EXPECT_TRUE(account.identityToken.empty());
  apple.Update();
  // The request carried the hash and the credential carries the raw text, so the service can hash
  // the text and compare. "another" gives a different hash.
  EXPECT_EQ(Error(identity.SignIn({"apple.com", account.identityToken, "another", ""})),
            IdentityError::Other);
  EXPECT_EQ(Error(identity.SignIn({"apple.com", account.identityToken, "raw nonce", ""})), 0);
}

TEST_F(IdentityTest, ATokenProvesWhoPlaysUntilItExpires) {
  auto user = identity.SignInAnonymously().Value().user;
  std::string token = identity.Token(user, false).Value();
  // While a token is valid, asking again returns the same one; once two hours have passed, a new
  // one is made.
  EXPECT_EQ(identity.Token(user, false).Value(), token);
  std::string key = LocalIdentityKey(folder.path);
  EXPECT_EQ(IdentityToken::Read(token, key)->userId, user->id);
  EXPECT_FALSE(IdentityToken::Read(token, key + "x"));
  // Text without the right parts must be turned down by returning nothing, not by failing while it
  // is taken apart.
  for (const char* text : {"", ".", "..", "a.b.c"}) EXPECT_FALSE(IdentityToken::Read(text, key));
  now = now + TimeSpan::FromHours(2);
  EXPECT_FALSE(IdentityToken::Read(token, key));
  EXPECT_TRUE(IdentityToken::Read(identity.Token(user, false).Value(), key));

  using std::filesystem::perms;
  // The key can sign tokens for anyone, so other accounts on the machine may not read it.
  for (const char* secret : {"identity.key", "identity.json"}) {
    EXPECT_EQ(std::filesystem::status(folder.path / secret).permissions(),
              perms::owner_read | perms::owner_write);
  }
}
