#include "net/signin/ProviderAuthService.h"

namespace {
ProviderSignIn ResultOf(const Future<ProviderSignIn>& request) {
  return request.Succeeded() ? request.Value() : ProviderSignIn();
}
}  // namespace

void ProviderAuthService::SignInAsync(AuthService::AuthCallback callback) {
  Run(SignIn(std::move(callback)));
}
TaskHandle ProviderAuthService::LinkAsync(Identity::User user, AuthService::AuthCallback callback) {
  return Run(Link(std::move(user), std::move(callback)));
}
TaskHandle ProviderAuthService::ReauthenticateAsync(Identity::User user) {
  return Run(Reauthenticate(std::move(user)));
}

Task ProviderAuthService::SignIn(AuthService::AuthCallback callback) {
  const ProviderSignIn proof = ResultOf(co_await RequestCredential());
  GetService<AuthService>()->SignInWithCredentialAsync(proof.credential, proof.email,
                                                       std::move(callback));
}

Task ProviderAuthService::Link(Identity::User user, AuthService::AuthCallback callback) {
  const ProviderSignIn proof = ResultOf(co_await RequestCredential());
  co_await GetService<AuthService>()->LinkWithCredentialAsync(user, proof.credential, proof.email,
                                                              std::move(callback));
}

Task ProviderAuthService::Reauthenticate(Identity::User user) {
  const ProviderSignIn proof = ResultOf(co_await RequestCredential());
  co_await GetService<AuthService>()->ReauthenticateAccountWithCredentialAsync(user,
                                                                               proof.credential);
}
