#pragma once

#include "engine/device/SignIn.h"
#include "net/signin/ProviderAuthService.h"
#include "protocol/Command.h"
#include "protocol/session/PlayerAccount.h"

/// Signs in with Apple, on devices that have it, and hands what it gives to `AuthService`. On
/// others there is never a credential.
class AppleAuthService : public ProviderAuthService {
 public:
  static constexpr const char* kAppleAuthProviderID = "apple.com";
  static constexpr const char* kAppleAuthProviderName = "Apple";

  void Initialize() override;
  void EachFrame() override;
  bool IsSupported() const { return _manager; }

  void SignInWithAppleAsync(AuthService::AuthCallback callback) {
    Run(SignIn(GetIdentityCredentialWithAppleAsync(), std::move(callback)));
  }
  TaskHandle LinkWithAppleAsync(Identity::User user, AuthService::AuthCallback callback) {
    return Run(Link(GetIdentityCredentialWithAppleAsync(), std::move(user), std::move(callback)));
  }
  TaskHandle ReauthenticateAppleAccountAsync(Identity::User user) {
    return Run(Reauthenticate(GetIdentityCredentialWithAppleAsync(), std::move(user)));
  }
  Future<ProviderSignIn> GetIdentityCredentialWithAppleAsync();
  /// Has the game server tell Apple that the last sign-in's permission ends.
  void RevokeToken();

  // A text that nobody can guess goes to the identity provider, its hash to Apple: that way the
  // provider knows that Apple's answer belongs to this request.
  static std::string GenerateRandomString(int length);
  static std::string GenerateSHA256NonceFromRawNonce(const std::string& rawNonce);
  Future<AppleAccount> GetAppleCredential(const std::string& rawNonce);

 private:
  Task AskApple(Promise<ProviderSignIn> result);

  AppleSignIn* _manager = nullptr;  // none on devices without it
  std::string appleAuthToken;       // the authorization code of the last sign-in
};
