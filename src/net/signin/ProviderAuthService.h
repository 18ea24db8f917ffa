#pragma once

#include "net/signin/AuthService.h"

/// What signing in with Google and with Apple have in common: the player proves who he is there,
/// and `AuthService` does with the proof what he wants.
class ProviderAuthService : public Component, public IContainerService {
 protected:
  using Proof = Future<ProviderSignIn>;

  Task SignIn(Proof proof, AuthService::AuthCallback callback);
  Task Link(Proof proof, Identity::User user, AuthService::AuthCallback callback);
  /// Ends well in any case: what the player tries to do next shows whether it worked.
  Task Reauthenticate(Proof proof, Identity::User user);
};
