#pragma once

#include "net/signin/AuthService.h"

/// What signing in with Google and with Apple have in common: the player proves who he is there,
/// and `AuthService` does with the proof what he wants.
class ProviderAuthService : public Component, public IContainerService {
 protected:
  /// Ends well in any case; without a credential when there is none.
  virtual Future<ProviderSignIn> RequestCredential() = 0;

  void SignInAsync(AuthService::AuthCallback callback);
  TaskHandle LinkAsync(Identity::User user, AuthService::AuthCallback callback);
  TaskHandle ReauthenticateAsync(Identity::User user);

 private:
  Task SignIn(AuthService::AuthCallback callback);
  Task Link(Identity::User user, AuthService::AuthCallback callback);
  Task Reauthenticate(Identity::User user);
};
