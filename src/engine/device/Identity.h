#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Future.h"
#include "engine/scene/Event.h"

/// What a sign-in provider says about the account that is linked.
struct IdentityProfile {
  std::string providerId;  // "google.com", "apple.com"
  std::string userId;
  std::string name;
  std::string email;
};

/// A player's account. The same object stays while the same user is signed in; `Reload` and the
/// other operations change it in place.
struct IdentityUser {
  std::string id;
  std::string displayName;
  std::string email;
  bool anonymous = true;
  std::vector<IdentityProfile> profiles;
};

/// Proves to the identity provider that a Google or Apple account is the player's. Never logged.
struct IdentityCredential {
  std::string providerId;
  std::string idToken;
  /// Apple only: the text whose SHA-256 was given to the sign-in.
  std::string rawNonce;
  std::string accessToken;
};

struct IdentityError {
  enum Code {
    Other = 1,
    EmailInUse = 8,
    NeedsRecentSignIn = 9,
    CredentialInUse = 10,
    NoSuchUser = 14,
    ProviderAlreadyLinked = 15,
  };
  Code code = Other;
  std::string message;
};

/// How an operation ended: without errors it succeeded.
struct IdentityResult {
  std::shared_ptr<const IdentityUser> user;
  std::vector<IdentityError> errors;
};

/// The identity provider: knows the player, on whatever device. One for the application, there from
/// its start. An operation that the player or the system breaks off ends as a cancelled future.
///
/// The player is whoever was asked for last. A sign-in that is still under way ends as cancelled
/// when somebody asks for another, gives it up or signs out: its answer, however late, changes
/// nothing.
class Identity {
 public:
  using User = std::shared_ptr<const IdentityUser>;

  virtual ~Identity() = default;

  /// After every sign-in and sign-out.
  Event<> stateChanged;

  /// "available", or what is missing on this device.
  virtual Future<std::string> CheckDependencies() = 0;
  virtual User CurrentUser() const = 0;
  void SignOut();

  /// As a new player; a guest stays who he is.
  Future<IdentityResult> SignInAnonymously() { return Enter(FindGuest()); }
  /// To the account that the credential is linked to. Where there is none the result has no user,
  /// and nobody is signed in for it.
  Future<IdentityResult> SignIn(IdentityCredential credential) {
    return Enter(FindLinked(std::move(credential)));
  }
  void GiveUpSignIn() { _signIn.reset(); }

  /// Proves to the game server who is playing. `fresh`: not one from before. Never logged.
  virtual Future<std::string> Token(User user, bool fresh) = 0;
  virtual Future<IdentityResult> Reload(User user) = 0;
  virtual Future<IdentityResult> Link(User user, IdentityCredential credential) = 0;
  virtual Future<IdentityResult> Unlink(User user, std::string providerId) = 0;
  virtual Future<IdentityResult> Reauthenticate(User user, IdentityCredential credential) = 0;
  virtual Future<IdentityResult> UpdateEmail(User user, std::string email) = 0;
  /// Fails with `NeedsRecentSignIn` when the last sign-in is too long ago. The player stays signed
  /// in until somebody signs him out: the game server may have to hear of it first.
  virtual Future<IdentityResult> Delete(User user) = 0;

  /// Keeps what the disk hasn't taken yet. The client asks for it once a second.
  virtual void Flush() {}

 protected:
  // Whose account it would be. Asking changes nothing yet.
  virtual Future<IdentityResult> FindGuest() = 0;
  virtual Future<IdentityResult> FindLinked(IdentityCredential credential) = 0;
  /// None: nobody plays any more.
  virtual void SetCurrentUser(const User& user) = 0;

 private:
  Future<IdentityResult> Enter(const Future<IdentityResult>& account);

  std::shared_ptr<Promise<IdentityResult>> _signIn;  // the one that counts
};
