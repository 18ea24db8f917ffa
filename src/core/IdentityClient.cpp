/*
 * Mirrors the identity provider's current user in `_user` and answers all questions from that
 * copy. The provider's changes arrive through `AuthStateChanged`, while `SignOut` clears the copy
 * directly. `TokenAsync` passes a promise to the coroutine `RequestToken`, which must compare
 * `_user` again after its waits, since the player may have changed by then.
 */
#include "core/IdentityClient.h"

#include <algorithm>

#include "core/WithoutEmails.h"
#include "engine/Log.h"
#include "engine/device/Device.h"

namespace {
Identity& Provider() {
  return *Device::Current().identity;
}

void LogProfile(const IdentityProfile& profile) {
  LogInfo("[IdentityClient] Found auth provider. providerID={} userID={} name={} email={}",
          profile.providerId, profile.userId, WithoutEmails(profile.name),
          WithoutEmails(profile.email));
}
}  // namespace

void IdentityClient::Initialize() {
  Provider().stateChanged.Add(this, &IdentityClient::AuthStateChanged);
  // Takes over whoever is signed in already, without waiting for a change.
  AuthStateChanged();
}

void IdentityClient::AuthStateChanged() {
  Identity::User current = Provider().CurrentUser();
  if (current == _user) return;
  // Since `current` differs from `_user`, an empty `current` means that `_user` is set. Its id
  // must be logged before it is overwritten.
  if (!current) LogInfo("[IdentityClient] Signed out userID={}", _user->id);
  _user = std::move(current);
  if (_user) LogInfo("[IdentityClient] Signed in userID={}", _user->id);
}

void IdentityClient::SignOut() {
  Provider().SignOut();
  // Cleared here rather than left to the provider's event. If that comes later, `AuthStateChanged`
  // finds nothing new and returns.
  _user = nullptr;
}

std::string IdentityClient::GetIdentityUserID() const {
  return _user ? _user->id : "";
}

bool IdentityClient::IsUserLinkedToAuth() const {
  return IsLinkedToAuthProvider("apple.com") || IsLinkedToAuthProvider("google.com");
}

bool IdentityClient::IsLinkedToAuthProvider(std::string_view inProvider) const {
  if (!_user) return false;
  LogInfo("[IdentityClient] --> IsLinkedToAuthProvider");
  bool linked = false;
  for (const IdentityProfile& profile : _user->profiles) {
    LogProfile(profile);
    // No early exit, so that every profile gets logged.
    linked |= profile.providerId == inProvider;
  }
  LogInfo("[IdentityClient] <-- IsLinkedToAuthProvider");
  return linked;
}

std::optional<std::string> IdentityClient::GetEmailForProvider(std::string_view inProvider) const {
  if (!_user) return std::nullopt;
  LogInfo("[IdentityClient] --> GetEmailForProvider providerID={}", inProvider);
  std::optional<std::string> email;
  for (const IdentityProfile& profile : _user->profiles) {
    LogProfile(profile);
    // A part of the id is enough: "google" finds "google.com", whereas `IsLinkedToAuthProvider`
    // wants the whole id.
    if (profile.providerId.find(inProvider) == std::string::npos) continue;
    email = profile.email;
    break;
  }
  LogInfo("[IdentityClient] <-- GetEmailForProvider");
  return email;
}

Future<std::string> IdentityClient::TokenAsync(bool force) {
  Promise<std::string> token;
  // Taken first, because the promise is moved into the coroutine below.
  Future<std::string> result = token.GetFuture();
  if (_user) {
    Run(RequestToken(force, std::move(token)));
  } else {
    token.Complete("");
  }
  return result;
}

Task IdentityClient::RequestToken(bool force, Promise<std::string> token) {
  // A copy of its own, which stays the same across both waits whatever happens to `_user`.
  const Identity::User user = _user;
  const Future<std::string> answer = co_await Provider().Token(user, force);
  // Reloaded even if the token request failed, because this is what reveals a deleted account.
  const Future<IdentityResult> reloaded = co_await Provider().Reload(user);
  // A player who has signed out meanwhile needs none, and may have deleted his account.
  if (_user != user) {
    token.Complete("");
    co_return;
  }

  std::string text;
  if (answer.Succeeded()) {
    text = answer.Value();
  } else if (answer.Status() == Outcome::Cancelled) {
    LogError("[IdentityClient] The token request was cancelled");
  } else {
    LogError("[IdentityClient] The token request failed: {}", WithoutEmails(answer.Error()));
  }
  // A reload can succeed and still carry errors. Either way a token that did arrive is discarded.
  if (!reloaded.Succeeded() || !reloaded.Value().errors.empty()) {
    LogError("[IdentityClient] The token request failed: the account can't be reloaded");
    text.clear();
    const bool isGone = reloaded.Succeeded() &&
                        std::ranges::count(reloaded.Value().errors, IdentityError::NoSuchUser,
                                           &IdentityError::code) > 0;
    // Before the promise is completed, so that whoever waits for the token already finds nobody
    // signed in.
    if (isGone) SignOut();
  }
  token.Complete(std::move(text));
}
