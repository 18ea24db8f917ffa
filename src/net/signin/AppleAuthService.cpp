/*
 * Gets a credential from the device's Apple sign-in and packs it for the identity provider.
 * `AskApple` makes a fresh nonce, has `GetAppleCredential` send its hash, and puts the raw text
 * beside Apple's token. `_manager` stays null where the device has no support, and a request then
 * fails at once. A successful request also leaves its code in `appleAuthToken`, which
 * `RevokeToken` sends later.
 */
#include "net/signin/AppleAuthService.h"

#include "core/WithoutEmails.h"
#include "engine/Log.h"
#include "engine/device/Crypto.h"
#include "engine/device/Device.h"
#include "net/Ask.h"

namespace {
constexpr std::string_view kNonceAlphabet =
    "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz-_";
static_assert(kNonceAlphabet.size() == 64);
}  // namespace

void AppleAuthService::Initialize() {
  AppleSignIn& apple = *Device::Current().apple;
  if (!apple.IsSupported()) return;
  LogInfo("Apple: current platform suported");
  _manager = &apple;
  LogInfo("Apple: sign-in manager created");
}

void AppleAuthService::EachFrame() {
  if (_manager) _manager->Update();
}

std::string AppleAuthService::GenerateRandomString(int length) {
  // As a `size_t`, a length of -1 would be the largest number there is, and the loop below
  // wouldn't end.
  if (length <= 0) throw std::invalid_argument("Expected nonce to have positive length");
  std::string text;
  while (text.size() < size_t(length)) {
    std::array<uint8_t, 16> bytes;
    SecureRandom(bytes);
    for (uint8_t byte : bytes) {
      // Bytes from 64 up are dropped, so each character is equally likely: 10 gives `A`, 200 gives
      // nothing. About one byte in four passes, so 32 characters take some eight rounds.
      if (byte < kNonceAlphabet.size() && text.size() < size_t(length)) {
        text += kNonceAlphabet[byte];
      }
    }
  }
  return text;
}

std::string AppleAuthService::GenerateSHA256NonceFromRawNonce(const std::string& rawNonce) {
  return Sha256(rawNonce);
}

Future<AppleAccount> AppleAuthService::GetAppleCredential(const std::string& rawNonce) {
  LogInfo("Apple: Get Apple Credential.");
  // Both callbacks hold the promise, since it has to outlive this call.
  auto result = std::make_shared<Promise<AppleAccount>>();
  if (_manager) {
    _manager->LogIn(
        GenerateSHA256NonceFromRawNonce(rawNonce),
        [result](const AppleAccount& account) { result->Complete(account); },
        [result](const std::string& error) {
          LogError("Apple: Get Apple Credential Error. {}", WithoutEmails(error));
          result->Cancel();
        });
  } else {
    const char* why = "this device has no Sign in with Apple";
    LogError("Apple: Get Apple Credential Exception: {}", why);
    result->Fail(why);
  }
  return result->GetFuture();
}

Future<ProviderSignIn> AppleAuthService::GetIdentityCredentialWithAppleAsync() {
  Promise<ProviderSignIn> result;
  Future<ProviderSignIn> future = result.GetFuture();
  Run(AskApple(std::move(result)));
  return future;
}

Task AppleAuthService::AskApple(Promise<ProviderSignIn> result) {
  const std::string rawNonce = GenerateRandomString(32);
  LogInfo("Apple: --> credential request");
  const Future<AppleAccount> account = co_await GetAppleCredential(rawNonce);
  if (!account.Succeeded()) {
    LogError("Apple: Failed getting Apple credential");
    // A failure completes too, without a credential, so whoever awaits this checks the value.
    result.Complete(ProviderSignIn());
    co_return;
  }
  const AppleAccount& apple = account.Value();
  // A failed request doesn't get here and leaves the earlier code in place.
  appleAuthToken = apple.authorizationCode;
  LogInfo("Apple: <-- credential request, with a credential of {}", kAppleAuthProviderID);
  result.Complete(ProviderSignIn{IdentityCredential{.providerId = kAppleAuthProviderID,
                                                    .idToken = apple.identityToken,
                                                    .rawNonce = rawNonce,
                                                    .accessToken = apple.authorizationCode},
                                 apple.email.value_or("")});
}

void AppleAuthService::RevokeToken() {
  Ask<AppleAuthRevokeTokenResponse>(*this, AppleAuthRevokeTokenRequest{.Token = appleAuthToken});
}
