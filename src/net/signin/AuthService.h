#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/ServiceLocator.h"
#include "engine/Future.h"
#include "engine/device/Identity.h"

/// What signing in with Google or Apple gives. There is no credential when the player backs out or
/// it fails; the e-mail is empty when the player doesn't share it.
struct ProviderSignIn {
  std::optional<IdentityCredential> credential;
  std::string email;
};

/// Lets players take their account along: links it to Google or Apple and unlinks it, signs in to
/// one that is linked, deletes it. Screens mostly come through `GoogleAuthService` and
/// `AppleAuthService`, which bring the credentials.
///
/// An operation goes on when the screen that began it is gone. A sign-in is given up when the
/// identity provider is silent for too long, and then nothing comes of it any more. But an
/// account may have been linked, unlinked or deleted in silence: that ends when the provider says
/// how it went.
class AuthService : public Component, public IContainerService {
 public:
  enum class AuthErrorType : int32_t {
    None,
    AuthLinkedToDifferentUser,  ///< the Google or Apple account belongs to another player
    AccountAlreadyLinked,       ///< to another account of the same provider
    SignInCancelled,
    Unknown,
    NullIdentityUser,
    ReauthenticationFailed,
    NullCredential,
    Cancelled,
    NeedsReauthentication,
    EmailAlreadyInUseByAnotherAccount,
    NoRecordOfUserMaybeDeleted,
    UnsupportedProviderId,
    RelinkFailedToGetCredentialForCurrentAccount,
    CannotDeleteUnlinkedAccount,
  };
  using AuthCallback = std::function<void(Identity::User, AuthErrorType)>;
  using UnlinkCallback =
      std::function<void(Identity::User, const std::string& providerId, AuthErrorType)>;

  /// "Google" for "google.com"; empty for providers that we don't offer.
  static std::string ProviderNameFromId(std::string_view providerId);

  /// As a new player; there is no user afterwards if it has failed. Whoever asks while somebody
  /// else waits for it gets the same one.
  Task SignInAsGuest();
  void SignInWithCredentialAsync(std::optional<IdentityCredential> credential, std::string email,
                                 AuthCallback callback);
  TaskHandle LinkWithCredentialAsync(Identity::User linkUser,
                                     std::optional<IdentityCredential> credential,
                                     std::string email, AuthCallback callback);
  TaskHandle UnlinkProviderAsync(Identity::User user, std::string providerId,
                                 UnlinkCallback callback);
  /// For a user that an operation has given; without an e-mail, or after an error, nothing changes.
  Task UpdateEmail(Identity::User user, std::string email, AuthErrorType error);
  Future<AuthErrorType> ReauthenticateAccountWithCredentialAsync(
      Identity::User user, std::optional<IdentityCredential> credential);
  /// Asks the player to sign in once more when the last time is long ago. A guest has nothing to
  /// sign in with: if he can't be deleted because of that, he is told so.
  Future<AuthErrorType> DeleteCurrentAccount();
  /// The linking, unlinking or deleting that is under way, whoever has begun it.
  TaskHandle Change() const { return _change; }
  /// For a player who wants to sign in, not to delete anything: nobody is asked or told anything,
  /// nor waits for long.
  Future<AuthErrorType> DeleteGuest();

  /// True once the button has been pressed. Cancelled when the notice goes without that.
  Future<bool> ShowNotificationPopUp(const std::string& header, const std::string& body,
                                     const std::string& buttonText);

  /// How a provider's operation ended; without a user when it failed.
  static AuthErrorType GetErrorFromTask(const Future<IdentityResult>& ended);
  static std::pair<Identity::User, AuthErrorType> GetErrorAndUserFromAuthTask(
      const Future<IdentityResult>& ended);

 private:
  Task SignIn(IdentityCredential credential, std::string email, AuthCallback callback);
  Task Link(Identity::User user, std::optional<IdentityCredential> credential, std::string email,
            AuthCallback callback);
  Task Unlink(Identity::User user, std::string providerId, UnlinkCallback callback);
  Task Reauthenticate(Identity::User user, std::optional<IdentityCredential> credential,
                      Promise<AuthErrorType> result);
  Task Delete(Promise<AuthErrorType> result);
  Task DeleteUnasked(Promise<AuthErrorType> result);
  Future<IdentityResult> InTime(Future<IdentityResult> answer);
  Task EndInTime(Future<IdentityResult> answer, Promise<IdentityResult> result);
  void OnDeleted(const Identity::User& user);

  Future<IdentityResult> _guest;
  TaskHandle _change;
  int _unanswered = 0;  // questions in a row
};
