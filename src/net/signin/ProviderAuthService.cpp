/*
 * Waits for the provider's proof, then passes its credential on to `AuthService` to sign in, link
 * or reauthenticate. A failed proof becomes an empty one, so `AuthService` is called either way
 * and has to deal with a missing credential.
 */
#include "net/signin/ProviderAuthService.h"

namespace {
ProviderSignIn ResultOf(const Future<ProviderSignIn>& proof) {
  return proof.Succeeded() ? proof.Value() : ProviderSignIn();
}
}  // namespace

Task ProviderAuthService::SignIn(Proof proof, AuthService::AuthCallback callback) {
  const auto [credential, email] = ResultOf(co_await proof);
  GetService<AuthService>()->SignInWithCredentialAsync(credential, email, std::move(callback));
}

Task ProviderAuthService::Link(Proof proof, Identity::User user,
                               AuthService::AuthCallback callback) {
  const auto [credential, email] = ResultOf(co_await proof);
  // Awaited, so that the handle of this task covers the linking itself; `SignIn` ends as soon as
  // it has handed over.
  co_await GetService<AuthService>()->LinkWithCredentialAsync(user, credential, email,
                                                              std::move(callback));
}

Task ProviderAuthService::Reauthenticate(Proof proof, Identity::User user) {
  const auto [credential, email] = ResultOf(co_await proof);
  co_await GetService<AuthService>()->ReauthenticateAccountWithCredentialAsync(user, credential);
}
