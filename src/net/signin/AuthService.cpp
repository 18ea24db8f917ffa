/*
 * Signs players in at the device's identity provider, links and unlinks their sign-in methods,
 * confirms who they are and deletes their accounts. The public methods mostly start a coroutine
 * that awaits the provider, has `GetErrorFromTask` turn the outcome into an `AuthErrorType`, and
 * reports it through a callback or a promise. Signing in, reauthenticating, changing the email and
 * deleting a guest go through `InTime`, which limits the wait; `Link`, `Unlink` and `Delete` wait
 * for as long as the provider takes. Those calls share `_unanswered`, so one that gets no answer
 * lengthens the patience for the next.
 */
#include "net/signin/AuthService.h"

#include "core/IdentityClient.h"
#include "core/ShowPopup.h"
#include "core/WithoutEmails.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "net/RPCService.h"
#include "net/signin/AppleAuthService.h"
#include "net/signin/GoogleAuthService.h"

REGISTER_ENUM(AuthService::AuthErrorType, None, AuthLinkedToDifferentUser, AccountAlreadyLinked,
              SignInCancelled, Unknown, NullIdentityUser, ReauthenticationFailed, NullCredential,
              Cancelled, NeedsReauthentication, EmailAlreadyInUseByAnotherAccount,
              NoRecordOfUserMaybeDeleted, UnsupportedProviderId,
              RelinkFailedToGetCredentialForCurrentAccount, CannotDeleteUnlinkedAccount);

using AuthErrorType = AuthService::AuthErrorType;

namespace {
constexpr std::string_view kApple = AppleAuthService::kAppleAuthProviderID;
constexpr std::string_view kGoogle = GoogleAuthService::kGoogleAuthProviderID;

Identity& Provider() {
  return *Device::Current().identity;
}

// `NeedsReauthentication` matters most here: it is what makes `Delete` ask the player to log in
// again. Codes without a case of their own become `Unknown`, and their number is found only in the
// log of `GetErrorFromTask`.
AuthErrorType ErrorFromCode(IdentityError::Code code) {
  switch (code) {
    case IdentityError::EmailInUse:
      return AuthErrorType::EmailAlreadyInUseByAnotherAccount;
    case IdentityError::NeedsRecentSignIn:
      return AuthErrorType::NeedsReauthentication;
    case IdentityError::CredentialInUse:
      return AuthErrorType::AuthLinkedToDifferentUser;
    case IdentityError::NoSuchUser:
      return AuthErrorType::NoRecordOfUserMaybeDeleted;
    case IdentityError::ProviderAlreadyLinked:
      return AuthErrorType::AccountAlreadyLinked;
    default:
      return AuthErrorType::Unknown;
  }
}
}  // namespace

// The ids are compared exactly, and one that is neither Google's nor Apple's gives an empty name.
std::string AuthService::ProviderNameFromId(std::string_view providerId) {
  if (providerId == kGoogle) return GoogleAuthService::kGoogleAuthProviderName;
  if (providerId == kApple) return AppleAuthService::kAppleAuthProviderName;
  return "";
}

// The status is checked before the value is read, because only a call that succeeded has one. Even
// then the provider may have refused: its refusals come as a list within the value.
AuthErrorType AuthService::GetErrorFromTask(const Future<IdentityResult>& ended) {
  if (ended.Status() == Outcome::Cancelled) {
    LogInfo("[AuthService]: Auth task was cancelled");
    return AuthErrorType::Cancelled;
  }
  if (ended.Status() == Outcome::Failed) {
    LogError("[AuthService]: Auth task faulted: {}", WithoutEmails(ended.Error()));
    return AuthErrorType::Unknown;
  }
  AuthErrorType result = AuthErrorType::None;
  // All errors are logged, but the last one is returned. With `EmailInUse` followed by
  // `NoSuchUser`, the caller gets `NoRecordOfUserMaybeDeleted`. An empty list leaves `None`.
  for (const IdentityError& error : ended.Value().errors) {
    result = ErrorFromCode(error.code);
    LogError("[AuthService]: Auth task failed: {} error code: {}", WithoutEmails(error.message),
             int(error.code));
  }
  return result;
}

// The user is null whenever there is an error, so that callers can't go on with a user from a call
// that was refused.
std::pair<Identity::User, AuthErrorType> AuthService::GetErrorAndUserFromAuthTask(
    const Future<IdentityResult>& ended) {
  const AuthErrorType error = GetErrorFromTask(ended);
  return {error == AuthErrorType::None ? ended.Value().user : nullptr, error};
}

// Gives back a future that ends even if the provider never answers. An answer that is there
// already is returned as it is, and doesn't touch `_unanswered`.
Future<IdentityResult> AuthService::InTime(Future<IdentityResult> answer) {
  if (answer.Ended()) return answer;
  Promise<IdentityResult> result;
  Future<IdentityResult> future = result.GetFuture();
  Run(EndInTime(std::move(answer), std::move(result)));
  return future;
}

Task AuthService::EndInTime(Future<IdentityResult> answer, Promise<IdentityResult> result) {
  // It grows, so that a slow provider is heard in the end, but nobody waits a minute for a dead
  // one.
  Pause patience(RPCService::kTimeout * std::min(1 + _unanswered, 3));
  co_await Until([&] { return answer.Ended() || patience.Over(); });
  // A failure counts as an answer too: it shows that the provider is alive, so the next call
  // starts again with the shortest wait.
  _unanswered = answer.Ended() ? 0 : _unanswered + 1;
  if (answer.Succeeded()) result.Complete(answer.Value());
  if (answer.Status() == Outcome::Failed) result.Fail(answer.Error());
  if (answer.Ended()) co_return;
  // Only a timeout gets here. The provider is told to drop the sign-in before the caller hears of
  // the failure, so that it is no longer under way if the caller tries again.
  Provider().GiveUpSignIn();
  result.Fail("the identity provider doesn't answer");
}

Task AuthService::SignInAsGuest() {
  // While an attempt is under way, a second call awaits the same one instead of starting another,
  // which could create a second anonymous account.
  if (_guest.Ended()) _guest = InTime(Provider().SignInAnonymously());
  const Future<IdentityResult> ended = co_await _guest;
  // The order matters: a cancelled call has neither a value nor an error text, so it must not
  // reach the branch that reads one of them. The outcome is only logged here; callers don't get it
  // from this task.
  if (ended.Status() == Outcome::Cancelled) {
    LogError("[LoginScreen] SignInAnonymouslyAsync was canceled.");
  } else if (!ended.Succeeded() || !ended.Value().errors.empty()) {
    LogError(
        "[LoginScreen] SignInAnonymouslyAsync encountered an error: {}",
        WithoutEmails(ended.Succeeded() ? ended.Value().errors.back().message : ended.Error()));
  } else {
    const Identity::User& user = ended.Value().user;
    LogInfo("[LoginScreen] User signed in successfully: {} ({})", WithoutEmails(user->displayName),
            user->id);
  }
}

Task AuthService::UpdateEmail(Identity::User user, std::string email, AuthErrorType error) {
  LogInfo("[AuthService] --> Update email email: {}", WithoutEmails(email));
  // `SignIn` and `Link` call this whatever their outcome was, so it sorts out for itself when
  // there is nothing to do: after an error, without a user, or when no email came with the
  // credential.
  if (error != AuthErrorType::None || !user || email.empty()) co_return;
  const Future<IdentityResult> updated = co_await InTime(Provider().UpdateEmail(user, email));
  if (updated.Succeeded() && updated.Value().errors.empty()) {
    LogInfo("[AuthService] Updated email to: {}", WithoutEmails(email));
  } else {
    // A refusal, a failure and a cancellation keep their reasons in different places. None of them
    // goes back to the caller: the sign-in or link before it still counts as successful.
    const std::string why = updated.Succeeded() ? updated.Value().errors.back().message
                            : updated.Status() == Outcome::Failed ? updated.Error()
                                                                  : "cancelled";
    LogError("[AuthService] Failed updating email. Exception: {}", WithoutEmails(why));
  }
  LogInfo("[AuthService] <-- Update email.");
}

void AuthService::SignInWithCredentialAsync(std::optional<IdentityCredential> credential,
                                            std::string email, AuthCallback callback) {
  // Here the callback runs before this method returns, whereas otherwise it waits for the
  // provider.
  if (!credential) return callback(nullptr, AuthErrorType::NullCredential);
  Run(SignIn(*std::move(credential), std::move(email), std::move(callback)));
}

Task AuthService::SignIn(IdentityCredential credential, std::string email, AuthCallback callback) {
  const auto [user, error] =
      GetErrorAndUserFromAuthTask(co_await InTime(Provider().SignIn(credential)));
  // The callback comes after the email, so whoever it tells finds that attempt finished.
  co_await UpdateEmail(user, email, error);
  callback(user, error);
}

TaskHandle AuthService::LinkWithCredentialAsync(Identity::User linkUser,
                                                std::optional<IdentityCredential> credential,
                                                std::string email, AuthCallback callback) {
  // `_change` holds the latest of linking, unlinking and `Delete`. The caller gets the same
  // handle.
  _change =
      Run(Link(std::move(linkUser), std::move(credential), std::move(email), std::move(callback)));
  return _change;
}

Task AuthService::Link(Identity::User linkUser, std::optional<IdentityCredential> credential,
                       std::string email, AuthCallback callback) {
  LogInfo("[AuthService] --> LinkWithCredentialAsync");
  Identity::User user;
  // The user is checked first: if both are missing, the error is `NullIdentityUser`.
  // `Reauthenticate` checks the other way round and would say `NullCredential`.
  AuthErrorType error = !linkUser     ? AuthErrorType::NullIdentityUser
                        : !credential ? AuthErrorType::NullCredential
                                      : AuthErrorType::None;
  if (error == AuthErrorType::None) {
    std::tie(user, error) =
        GetErrorAndUserFromAuthTask(co_await Provider().Link(linkUser, *credential));
  } else {
    LogError("[AuthService] LinkWithCredentialAsync failed");
  }
  co_await UpdateEmail(user, email, error);
  callback(user, error);
  LogInfo("[AuthService] <-- LinkWithCredentialAsync");
}

TaskHandle AuthService::UnlinkProviderAsync(Identity::User user, std::string providerId,
                                            UnlinkCallback callback) {
  _change = Run(Unlink(std::move(user), std::move(providerId), std::move(callback)));
  return _change;
}

Task AuthService::Unlink(Identity::User user, std::string providerId, UnlinkCallback callback) {
  LogInfo("[AuthService] --> UnlinkWithCredentialAsync");
  if (user) {
    // Whoever has linked Apple proves who he is with it. The next sign-in renews its permission.
    const bool withApple = GetService<IdentityClient>()->IsLinkedToAuthProvider(kApple);
    AppleAuthService& apple = *GetService<AppleAuthService>();
    // This happens whichever provider is to be unlinked. Its outcome isn't looked at; the
    // unlinking is tried in either case, and the provider decides. A successful login also
    // refreshes the code that `RevokeToken` sends.
    if (withApple) co_await apple.ReauthenticateAppleAccountAsync(user);
    const auto [unlinked, error] =
        GetErrorAndUserFromAuthTask(co_await Provider().Unlink(user, providerId));
    // `withApple` was read before the unlinking, as the account may no longer show Apple
    // afterwards. If the unlinking fails, the permission stays.
    if (withApple && error == AuthErrorType::None) apple.RevokeToken();
    callback(unlinked, providerId, error);
  } else {
    callback(nullptr, providerId, AuthErrorType::NullIdentityUser);
    LogError("[AuthService] UnlinkWithCredentialAsync failed");
  }
  LogInfo("[AuthService] <-- UnlinkWithCredentialAsync");
}

Future<AuthErrorType> AuthService::ReauthenticateAccountWithCredentialAsync(
    Identity::User user, std::optional<IdentityCredential> credential) {
  Promise<AuthErrorType> result;
  Future<AuthErrorType> future = result.GetFuture();
  Run(Reauthenticate(std::move(user), std::move(credential), std::move(result)));
  return future;
}

Task AuthService::Reauthenticate(Identity::User user, std::optional<IdentityCredential> credential,
                                 Promise<AuthErrorType> result) {
  AuthErrorType error = !credential ? AuthErrorType::NullCredential
                        : !user     ? AuthErrorType::NullIdentityUser
                                    : AuthErrorType::None;
  LogInfo("[AuthService] --> ReauthenticateAccountWithCredentialAsync");
  if (error == AuthErrorType::None) {
    const Future<IdentityResult> ended =
        co_await InTime(Provider().Reauthenticate(user, *credential));
    // The exact reason goes to the log only; callers get `ReauthenticationFailed` for a
    // cancellation, a timeout and a refusal alike.
    if (GetErrorFromTask(ended) != AuthErrorType::None) {
      error = AuthErrorType::ReauthenticationFailed;
      LogError("[AuthService] ReauthenticateAccountWithCredentialAsync failed");
    }
  }
  LogInfo("[AuthService] <-- ReauthenticateAccountWithCredentialAsync");
  result.Complete(error);
}

Future<AuthErrorType> AuthService::DeleteCurrentAccount() {
  Promise<AuthErrorType> result;
  Future<AuthErrorType> future = result.GetFuture();
  _change = Run(Delete(std::move(result)));
  return future;
}

Task AuthService::Delete(Promise<AuthErrorType> result) {
  IdentityClient& identity = *GetService<IdentityClient>();
  AppleAuthService& apple = *GetService<AppleAuthService>();
  const Identity::User user = identity.User();
  if (!user) {
    result.Complete(AuthErrorType::NullIdentityUser);
    co_return;
  }

  // Read while the account still exists, because it is needed again after the deletion.
  const bool withApple = identity.IsLinkedToAuthProvider(kApple);
  // The first try is made without asking anything. Only a provider that wants a recent login
  // brings up the pop-ups below.
  AuthErrorType error = GetErrorFromTask(co_await Provider().Delete(user));
  if (error == AuthErrorType::NeedsReauthentication) {
    const bool withGoogle = identity.IsLinkedToAuthProvider(kGoogle);
    if (!withApple && !withGoogle) {
      co_await ShowNotificationPopUp(
          "No Account Linked",
          "Unable to delete unlinked Tavo Divuda data. You must link to a "
          "sign-in provider in order to continue.",
          "Got It");
      result.Complete(AuthErrorType::CannotDeleteUnlinkedAccount);
      co_return;
    }

    // Some phones have no Sign in with Apple.
    const bool asksApple = withApple && (apple.IsSupported() || !withGoogle);
    const std::string email =
        identity.GetEmailForProvider(asksApple ? kApple : kGoogle).value_or("");
    const std::string request =
        email.empty() ? Texts::Say("Please log in to verify your account.")
                      : Texts::Say("Please log in to {0} to verify your account.", {email});
    const Future<bool> confirmed = co_await ShowNotificationPopUp(
        "Verification Needed",
        Texts::Say(
            "Account verification needed in order to delete your Tavo Divuda player data. {0}",
            {request}),
        "Log In");
    // Nothing is deleted unless the player has pressed the button.
    if (confirmed.Succeeded()) {
      co_await (asksApple
                    ? apple.ReauthenticateAppleAccountAsync(user)
                    : GetService<GoogleAuthService>()->ReauthenticateGoogleAccountAsync(user));
      // Whether the login worked shows in this second answer, which replaces the first error.
      error = GetErrorFromTask(co_await Provider().Delete(user));
    }
  }

  // If the player closed the pop-up, the error is still `NeedsReauthentication`: the account
  // stays, and the caller learns why.
  if (error == AuthErrorType::None) {
    if (withApple) apple.RevokeToken();
    OnDeleted(user);
  }
  result.Complete(error);
}

Future<AuthErrorType> AuthService::DeleteGuest() {
  Promise<AuthErrorType> result;
  Future<AuthErrorType> future = result.GetFuture();
  Run(DeleteUnasked(std::move(result)));
  return future;
}

// Unlike `Delete`, this never shows a pop-up: a provider that wants a recent login ends it with
// `NeedsReauthentication`. It doesn't revoke Apple's permission either.
Task AuthService::DeleteUnasked(Promise<AuthErrorType> result) {
  const Identity::User user = GetService<IdentityClient>()->User();
  AuthErrorType error = AuthErrorType::NullIdentityUser;
  if (user) error = GetErrorFromTask(co_await InTime(Provider().Delete(user)));
  if (error == AuthErrorType::None) OnDeleted(user);
  result.Complete(error);
}

// Both ways of deleting end here, and only after the provider has confirmed. The caller's `user`
// still gives the name and id for the log.
void AuthService::OnDeleted(const Identity::User& user) {
  GetService<AppState>()->SetStateVariable(StateKeys::kClientNameKey, "");
  LogInfo("[AuthService] Successfully deleted user: {} ({})", WithoutEmails(user->displayName),
          user->id);
  // That ends the session, so whatever the server has to hear comes before. Somebody else may play
  // by now.
  IdentityClient& identity = *GetService<IdentityClient>();
  if (identity.User() == user) identity.SignOut();
}

Future<bool> AuthService::ShowNotificationPopUp(const std::string& header, const std::string& body,
                                                const std::string& buttonText) {
  // The future ends with true or is cancelled, never with false, so `Succeeded()` alone tells that
  // the button was pressed. Both callbacks share the promise, since either may be the one to end
  // it.
  auto pressed = std::make_shared<Promise<bool>>();
  ShowNotice(*this, header, body, {{buttonText, [pressed] { pressed->Complete(true); }}},
             [pressed] { pressed->Cancel(); });
  return pressed->GetFuture();
}
