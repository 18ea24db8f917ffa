#pragma once

#include "net/signin/ProviderAuthService.h"

/// Signs in with the device's Google account and hands what it gives to `AuthService`. Off, and
/// without a credential, when the settings have no client id for it.
class GoogleAuthService : public ProviderAuthService {
 public:
  static constexpr const char* kGoogleAuthProviderID = "google.com";
  static constexpr const char* kGoogleAuthProviderName = "Google";

  void Initialize() override;

  void SignInWithGoogleAsync(AuthService::AuthCallback callback) {
    Run(SignIn(GetIdentityCredentialWithGoogleAsync(), std::move(callback)));
  }
  TaskHandle LinkWithGoogleAsync(Identity::User user, AuthService::AuthCallback callback) {
    return Run(Link(GetIdentityCredentialWithGoogleAsync(), std::move(user), std::move(callback)));
  }
  TaskHandle ReauthenticateGoogleAccountAsync(Identity::User user) {
    return Run(Reauthenticate(GetIdentityCredentialWithGoogleAsync(), std::move(user)));
  }

  /// There is one request at a time: a new one ends the one before without a credential.
  Future<ProviderSignIn> GetIdentityCredentialWithGoogleAsync();
  /// The player doesn't want to wait for it any more.
  void CancelTokenSubmission();

 private:
  Task HandleMobileLogin();

  Promise<ProviderSignIn> _googleCredentialsTask;
};
