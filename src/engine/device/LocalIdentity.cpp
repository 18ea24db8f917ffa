#include "engine/device/LocalIdentity.h"

#include <boost/json.hpp>

#include "engine/Log.h"
#include "engine/device/Alphabet.h"
#include "engine/device/Crypto.h"
#include "engine/device/Files.h"
#include "engine/device/IdentityToken.h"

namespace json = boost::json;

namespace {
constexpr const char* kIssuer = "local";

template <class T>
Future<T> Answer(T value) {
  Promise<T> promise;
  promise.Complete(std::move(value));
  return promise.GetFuture();
}

Future<IdentityResult> Refuse(IdentityError::Code code, std::string message) {
  return Answer(IdentityResult{nullptr, {{code, std::move(message)}}});
}

Future<IdentityResult> NoSuchUser() {
  return Refuse(IdentityError::NoSuchUser, "there is no such account; it may have been deleted");
}

Future<IdentityResult> BadCredential() {
  return Refuse(IdentityError::Other, "the credential isn't valid or has expired");
}

std::string Text(const json::object& from, std::string_view name) {
  const json::value* value = from.if_contains(name);
  return value && value->is_string() ? std::string(value->get_string()) : std::string();
}

const json::array& List(const json::object& from, std::string_view name) {
  static const json::array none;
  const json::value* value = from.if_contains(name);
  return value && value->is_array() ? value->get_array() : none;
}
}  // namespace

LocalIdentity::LocalIdentity(std::filesystem::path folder)
    : _folder(std::move(folder)), _key(LocalIdentityKey(_folder)) {
  Load();
}

Future<std::string> LocalIdentity::CheckDependencies() {
  return Answer<std::string>("available");
}

Future<IdentityResult> LocalIdentity::FindGuest() {
  if (_current && _current->anonymous) return Answer(IdentityResult{_current, {}});
  auto account = std::make_shared<IdentityUser>();
  account->id = NewGuid();
  _accounts.push_back(account);
  return Answer(IdentityResult{account, {}});
}

Future<IdentityResult> LocalIdentity::FindLinked(IdentityCredential credential) {
  auto profile = Check(credential);
  return profile ? Answer(IdentityResult{LinkedTo(*profile), {}}) : BadCredential();
}

void LocalIdentity::SetCurrentUser(const User& user) {
  const Account earlier = std::exchange(_current, Find(user));
  if (!earlier && !_current) return;
  if (_current) _signedIn = DateTime::UtcNow();
  _token.clear();
  Save();
  if (earlier != _current) stateChanged.Raise();
}

Future<std::string> LocalIdentity::Token(User user, bool fresh) {
  if (!Find(user)) {
    Promise<std::string> promise;
    promise.Fail("there is no such account; it may have been deleted");
    return promise.GetFuture();
  }
  if (fresh || user != _current || !IdentityToken::Read(_token, _key)) {
    IdentityToken token{kIssuer, user->id, user->email, "",
                        DateTime::UtcNow() + TimeSpan::FromHours(1)};
    if (user != _current) return Answer(token.Sign(_key));
    _token = token.Sign(_key);
  }
  return Answer(_token);
}

Future<IdentityResult> LocalIdentity::Reload(User user) {
  return Find(user) ? Answer(IdentityResult{user, {}}) : NoSuchUser();
}

Future<IdentityResult> LocalIdentity::Link(User user, IdentityCredential credential) {
  Account account = Find(user);
  if (!account) return NoSuchUser();
  auto profile = Check(credential);
  if (!profile) return BadCredential();
  for (const IdentityProfile& each : account->profiles) {
    if (each.providerId == profile->providerId) {
      return Refuse(IdentityError::ProviderAlreadyLinked, "the account has one of this provider");
    }
  }
  if (LinkedTo(*profile)) {
    return Refuse(IdentityError::CredentialInUse, "it is linked to another account");
  }
  const IdentityUser unlinked = *account;
  account->profiles.push_back(*profile);
  account->anonymous = false;
  if (account->displayName.empty()) account->displayName = profile->name;
  if (Save()) return Answer(IdentityResult{account, {}});
  *account = unlinked;
  return Refuse(IdentityError::Other, "the disk doesn't take it");
}

Future<IdentityResult> LocalIdentity::Unlink(User user, std::string providerId) {
  Account account = Find(user);
  if (!account) return NoSuchUser();
  auto linked = [&](const IdentityProfile& each) { return each.providerId == providerId; };
  if (std::erase_if(account->profiles, linked) == 0) {
    return Refuse(IdentityError::Other, "the account isn't linked to this provider");
  }
  account->anonymous = account->profiles.empty();
  Save();
  return Answer(IdentityResult{account, {}});
}

Future<IdentityResult> LocalIdentity::Reauthenticate(User user, IdentityCredential credential) {
  Account account = Find(user);
  if (!account) return NoSuchUser();
  auto profile = Check(credential);
  if (!profile) return BadCredential();
  if (LinkedTo(*profile) != account) {
    return Refuse(IdentityError::Other, "the credential is somebody else's");
  }
  if (account == _current) SetCurrentUser(account);
  return Answer(IdentityResult{account, {}});
}

Future<IdentityResult> LocalIdentity::UpdateEmail(User user, std::string email) {
  Account account = Find(user);
  if (!account) return NoSuchUser();
  if (Account owner = WithEmail(email); owner && owner != account) {
    return Refuse(IdentityError::EmailInUse, "another account has this e-mail address");
  }
  account->email = std::move(email);
  Save();
  return Answer(IdentityResult{account, {}});
}

Future<IdentityResult> LocalIdentity::Delete(User user) {
  Account account = Find(user);
  if (!account) return NoSuchUser();
  // A guest has nothing to sign in with.
  const bool isRecent = account->anonymous || DateTime::UtcNow() - _signedIn <= kRecent;
  if (account != _current || !isRecent) {
    return Refuse(IdentityError::NeedsRecentSignIn, "this needs a recent sign-in");
  }
  std::erase(_accounts, account);
  Save();
  return Answer(IdentityResult{account, {}});
}

void LocalIdentity::Flush() {
  if (!_isSaved) Save();
}

LocalIdentity::Account LocalIdentity::Find(const User& user) const {
  auto found = std::find(_accounts.begin(), _accounts.end(), user);
  return found == _accounts.end() ? nullptr : *found;
}

LocalIdentity::Account LocalIdentity::WithEmail(const std::string& email) const {
  for (const Account& each : _accounts) {
    if (!email.empty() && each->email == email) return each;
  }
  return nullptr;
}

LocalIdentity::Account LocalIdentity::LinkedTo(const IdentityProfile& profile) const {
  // Whoever types his address again may begin it with a capital.
  const std::string address = Alphabet::ToLower(profile.email);
  Account otherwiseSpelled;
  for (const Account& each : _accounts) {
    for (const IdentityProfile& linked : each->profiles) {
      if (linked.providerId != profile.providerId) continue;
      if (linked.userId == profile.userId) return each;
      if (!address.empty() && Alphabet::ToLower(linked.email) == address) otherwiseSpelled = each;
    }
  }
  return otherwiseSpelled;
}

std::optional<IdentityProfile> LocalIdentity::Check(const IdentityCredential& credential) const {
  auto token = IdentityToken::Read(credential.idToken, _key);
  if (!token || token->issuer != credential.providerId) return std::nullopt;
  if (!token->nonce.empty() && token->nonce != Sha256(credential.rawNonce)) return std::nullopt;
  return IdentityProfile{token->issuer, token->userId,
                         token->email.substr(0, token->email.find('@')), token->email};
}

void LocalIdentity::Load() {
  auto text = ReadWholeFileIfThere(_folder / "identity.json");
  if (!text) return;
  boost::system::error_code broken;
  json::value parsed = json::parse(*text, broken);
  const json::object* state = parsed.if_object();
  if (!state) {
    std::error_code ignored;
    std::filesystem::rename(_folder / "identity.json", _folder / "identity.damaged.json", ignored);
    return LogError("identity: the accounts can't be read; see identity.damaged.json in {}",
                    _folder.string());
  }
  for (const json::value& each : List(*state, "accounts")) {
    if (!each.is_object()) continue;
    const json::object& from = each.get_object();
    auto account = std::make_shared<IdentityUser>();
    account->id = Text(from, "id");
    account->displayName = Text(from, "name");
    account->email = Text(from, "email");
    for (const json::value& profile : List(from, "profiles")) {
      if (!profile.is_object()) continue;
      const json::object& p = profile.get_object();
      account->profiles.push_back(
          {Text(p, "provider"), Text(p, "id"), Text(p, "name"), Text(p, "email")});
    }
    account->anonymous = account->profiles.empty();
    if (account->id == Text(*state, "current")) _current = account;
    _accounts.push_back(std::move(account));
  }
  _signedIn = DateTime::Parse(Text(*state, "signedIn")).value_or(DateTime::Min());
}

bool LocalIdentity::Save() {
  json::array accounts;
  for (const Account& each : _accounts) {
    json::array profiles;
    for (const IdentityProfile& p : each->profiles) {
      profiles.push_back(
          {{"provider", p.providerId}, {"id", p.userId}, {"name", p.name}, {"email", p.email}});
    }
    accounts.push_back({{"id", each->id},
                        {"name", each->displayName},
                        {"email", each->email},
                        {"profiles", std::move(profiles)}});
  }
  json::object state{{"current", _current ? _current->id : ""},
                     {"signedIn", _signedIn.ToText()},
                     {"accounts", std::move(accounts)}};
  std::string error;
  const bool wasSaved = std::exchange(
      _isSaved, ReplaceFile(_folder / "identity.json", json::serialize(state), error));
  // A full disk is tried every second.
  if (wasSaved && !_isSaved) LogError("identity: the accounts aren't kept: {}", error);
  return _isSaved;
}

Future<GoogleAccount> LocalGoogleSignIn::SignIn() {
  if (declined) return Promise<GoogleAccount>().GetFuture();  // dropped: cancelled
  if (!chooseAccount) return Answer(Account());
  auto account = std::make_shared<Promise<GoogleAccount>>();
  chooseAccount().Then([this, account](const Future<std::string>& chosen) {
    if (!chosen.Succeeded()) return account->Cancel();
    email = chosen.Value();
    account->Complete(Account());
  });
  return account->GetFuture();
}

GoogleAccount LocalGoogleSignIn::Account() const {
  const IdentityToken token{"google.com", Sha256(email).substr(0, 21),
                            _settings.requestEmail ? email : "", "",
                            DateTime::UtcNow() + TimeSpan::FromHours(1)};
  return {token.userId, token.email, _settings.requestIdToken ? token.Sign(_key) : ""};
}

void LocalAppleSignIn::Update() {
  for (const auto& answer : std::exchange(_answers, {})) answer();
}

void LocalAppleSignIn::LogIn(std::string hashedNonce,
                             std::function<void(const AppleAccount&)> succeeded,
                             std::function<void(const std::string& error)> failed) {
  _answers.push_back([this, hashedNonce = std::move(hashedNonce), succeeded = std::move(succeeded),
                      failed = std::move(failed)] {
    if (!supported) return failed("this device has no Sign in with Apple");
    if (declined) return failed("the player has declined");
    IdentityToken token{"apple.com", Sha256("apple " + email).substr(0, 21), email, hashedNonce,
                        DateTime::UtcNow() + TimeSpan::FromHours(1)};
    succeeded({token.Sign(_key), NewGuid(), email});
  });
}
