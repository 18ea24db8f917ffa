#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/ServiceLocator.h"
#include "engine/Future.h"
#include "engine/device/Identity.h"

/// Tells the rest of the client who is playing. It follows the identity provider, so the answers
/// hold from the first question on, through every sign-in and sign-out.
class IdentityClient : public Component, public IContainerService {
 public:
  void Initialize() override;

  /// None before the first sign-in and after `SignOut`. The same object while the same player
  /// stays.
  const Identity::User& User() const { return _user; }
  /// Nobody is signed in once this returns.
  void SignOut();

  /// Empty while nobody is signed in.
  std::string GetIdentityUserID() const;
  /// Whether the player can come back to this account from another device.
  bool IsUserLinkedToAuth() const;
  bool IsLinkedToAuthProvider(std::string_view inProvider) const;
  /// Of the first linked provider whose id contains the text.
  std::optional<std::string> GetEmailForProvider(std::string_view inProvider) const;

  /// The text that proves to the game server who is playing. `force` asks for a fresh one. Empty
  /// when nobody is signed in, he has left meanwhile or anything fails; a player whose account has
  /// been deleted elsewhere is signed out by then. Never log it.
  Future<std::string> TokenAsync(bool force);

 private:
  void AuthStateChanged();
  Task RequestToken(bool force, Promise<std::string> token);

  Identity::User _user;
};
