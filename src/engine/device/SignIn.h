#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/Future.h"

/// What the device's Google sign-in gives.
struct GoogleAccount {
  std::string userId;
  std::string email;
  std::string idToken;
};

/// The device's own Google sign-in. A player who backs out cancels the future.
class GoogleSignIn {
 public:
  struct Settings {
    std::string webClientId;
    bool requestEmail = false;
    bool requestIdToken = false;
    bool gamesSignIn = false;
    bool debugLogging = false;
  };

  virtual ~GoogleSignIn() = default;
  virtual void Configure(Settings settings) = 0;
  virtual Future<GoogleAccount> SignIn() = 0;
  virtual void SignOut() = 0;
};

/// What Sign in with Apple gives. The e-mail comes only when the player shares it.
struct AppleAccount {
  std::string identityToken;
  std::string authorizationCode;
  std::optional<std::string> email;
};

/// Sign in with Apple, on the devices that have it. Answers are delivered inside `Update`.
class AppleSignIn {
 public:
  virtual ~AppleSignIn() = default;
  virtual bool IsSupported() const = 0;
  virtual void Update() = 0;
  /// `hashedNonce` is the SHA-256 of a text that the identity provider gets. Calls back exactly
  /// one.
  virtual void LogIn(std::string hashedNonce, std::function<void(const AppleAccount&)> succeeded,
                     std::function<void(const std::string& error)> failed) = 0;
};
