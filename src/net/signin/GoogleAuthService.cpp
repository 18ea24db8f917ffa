/*
 * Gets a Google credential from the device and hands it out through a single promise that each
 * request replaces. A request first settles the previous promise with an empty result, then either
 * settles its own at once, when there is no client id, or starts the coroutine that asks the
 * device. A successful sign-in yields the token and the e-mail; cancelling and failing both yield
 * an empty `ProviderSignIn`.
 */
#include "net/signin/GoogleAuthService.h"

#include "core/WithoutEmails.h"
#include "core/settings/Settings.h"
#include "engine/Log.h"
#include "engine/device/DateTime.h"
#include "engine/device/Device.h"

namespace {
GoogleSignIn& DeviceSignIn() {
  return *Device::Current().google;
}

std::string ClientId() {
  return Settings::Current().GoogleWebClientId;
}
}  // namespace

void GoogleAuthService::Initialize() {
  // The device's sign-in stays unconfigured then. Requests check the same setting and end before
  // they reach it.
  if (ClientId().empty()) return LogInfo("[GOOGLE] off: the settings have no GoogleWebClientId");
  // Its debug lines may hold tokens.
  const bool debug = Settings::Current().CurrentBuild() == BuildKind::Development;
  DeviceSignIn().Configure({.webClientId = ClientId(),
                            .requestEmail = true,
                            .requestIdToken = true,
                            .gamesSignIn = false,
                            .debugLogging = debug});
  LogInfo("[GOOGLE] Sign-in initialized");
}

Future<ProviderSignIn> GoogleAuthService::GetIdentityCredentialWithGoogleAsync() {
  CancelTokenSubmission();
  _googleCredentialsTask = Promise<ProviderSignIn>();
  // Taken before the promise can be settled below, so that the caller has a future even when the
  // answer is immediate.
  Future<ProviderSignIn> request = _googleCredentialsTask.GetFuture();
  if (ClientId().empty()) {
    CancelTokenSubmission();
  } else {
    Run(HandleMobileLogin());
  }
  return request;
}

Task GoogleAuthService::HandleMobileLogin() {
  LogInfo("[GOOGLE] Handle mobile login");
  const DateTime start = DateTime::UtcNow();
  const Future<GoogleAccount> account = co_await DeviceSignIn().SignIn();
  // Before anybody can begin the next one.
  DeviceSignIn().SignOut();
  if (account.Succeeded()) {
    const GoogleAccount& google = account.Value();
    LogInfo("[GOOGLE] Successfully Logged in. uid={}", google.userId);
    LogInfo("[GOOGLE] GoogleAuth time={}", (DateTime::UtcNow() - start).TotalSeconds());
    _googleCredentialsTask.Complete(ProviderSignIn{
        IdentityCredential{.providerId = kGoogleAuthProviderID, .idToken = google.idToken},
        google.email});
  } else {
    if (account.Status() == Outcome::Cancelled) {
      LogInfo("[GOOGLE] User canceled auth sign in");
    } else {
      LogError("[GOOGLE] Error logging in with Google err={}", WithoutEmails(account.Error()));
    }
    CancelTokenSubmission();
  }
}

// Completes the promise with a default value instead of failing it: whoever waits sees a missing
// credential and an empty e-mail, not an error.
void GoogleAuthService::CancelTokenSubmission() {
  // One that has ended stays as it is.
  _googleCredentialsTask.Complete(ProviderSignIn());
}
