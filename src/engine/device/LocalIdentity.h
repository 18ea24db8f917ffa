#pragma once

#include <filesystem>

#include "engine/device/DateTime.h"
#include "engine/device/Identity.h"
#include "engine/device/SignIn.h"

/// An identity provider on this machine: its accounts live in a file that only this user can read.
/// Answers as one on the net would, errors included.
class LocalIdentity : public Identity {
 public:
  explicit LocalIdentity(std::filesystem::path folder);

  Future<std::string> CheckDependencies() override;
  User CurrentUser() const override { return _current; }
  Future<std::string> Token(User user, bool fresh) override;
  Future<IdentityResult> Reload(User user) override;
  Future<IdentityResult> Link(User user, IdentityCredential credential) override;
  Future<IdentityResult> Unlink(User user, std::string providerId) override;
  Future<IdentityResult> Reauthenticate(User user, IdentityCredential credential) override;
  Future<IdentityResult> UpdateEmail(User user, std::string email) override;
  Future<IdentityResult> Delete(User user) override;
  void Flush() override;

  /// How long a sign-in counts as recent.
  static constexpr TimeSpan kRecent = TimeSpan::FromMinutes(5);

 protected:
  Future<IdentityResult> FindGuest() override;
  Future<IdentityResult> FindLinked(IdentityCredential credential) override;
  void SetCurrentUser(const User& user) override;

 private:
  using Account = std::shared_ptr<IdentityUser>;

  Account Find(const User& user) const;
  Account WithEmail(const std::string& email) const;
  Account LinkedTo(const IdentityProfile& profile) const;
  std::optional<IdentityProfile> Check(const IdentityCredential& credential) const;
  void Load();
  /// False, with a line in the log, when the disk is full or can't be written.
  bool Save();

  std::filesystem::path _folder;
  std::string _key;
  std::vector<Account> _accounts;
  Account _current;
  DateTime _signedIn;
  std::string _token;
  bool _isSaved = true;
};

/// This machine's Google account, instead of a real one.
class LocalGoogleSignIn : public GoogleSignIn {
 public:
  explicit LocalGoogleSignIn(std::string key) : _key(std::move(key)) {}

  void Configure(Settings settings) override { _settings = std::move(settings); }
  Future<GoogleAccount> SignIn() override;
  void SignOut() override {}

  std::string email = "player@localhost";
  /// The player backs out of every sign-in.
  bool declined = false;
  /// Asks the player for the address of an account; a cancelled answer backs out. None: the one
  /// above.
  std::function<Future<std::string>()> chooseAccount;

 private:
  GoogleAccount Account() const;

  std::string _key;
  Settings _settings;
};

/// Sign in with Apple exists only on Apple's devices; switched on, this answers as they do.
class LocalAppleSignIn : public AppleSignIn {
 public:
  explicit LocalAppleSignIn(std::string key) : _key(std::move(key)) {}

  bool IsSupported() const override { return supported; }
  void Update() override;
  void LogIn(std::string hashedNonce, std::function<void(const AppleAccount&)> succeeded,
             std::function<void(const std::string& error)> failed) override;

  bool supported = false;
  std::string email = "player@localhost";
  bool declined = false;

 private:
  std::string _key;
  std::vector<std::function<void()>> _answers;
};
