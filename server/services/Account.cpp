#include "protocol/session/PlayerAccount.h"
#include "server/People.h"
#include "server/Profile.h"
#include "server/Service.h"

namespace server {
namespace {
AppleAuthRevokeTokenResponse RevokeAppleToken(Player&, const AppleAuthRevokeTokenRequest&) {
  return {};
}

std::string WithoutBlanksAround(const std::string& name) {
  const size_t first = name.find_first_not_of(' ');
  return first == name.npos ? "" : name.substr(first, name.find_last_not_of(' ') + 1 - first);
}

/// A new player gives his name, in as many letters as the field for it takes. Whoever gives none
/// keeps the one that he was given.
PlayerConvertAnonymousResponse NamePlayer(Player& player,
                                          const PlayerConvertAnonymousRequest& request) {
  constexpr int kMostLetters = 16;
  const std::string asked = WithoutBlanksAround(request.Name);
  if (Shorten(asked, kMostLetters) != asked) return {.Error = "NameTooLong"};
  if (!request.Name.empty() && PlayerNameAndHash::IsBlank(asked)) return {.Error = "NameIsBlank"};
  // Others find him by his name, this character and a number.
  if (asked.find('#') != asked.npos) return {.Error = "NameHasHash"};
  PlayerInfoAndStats profile = Profile(player);
  std::string& name = profile.NameAndHash.Name;
  if (!asked.empty()) name = asked;
  profile.Anonymous = false;
  SetProfile(player, profile);
  return {.AcceptedName = name};
}

const Service account{RevokeAppleToken, NamePlayer};
}  // namespace
}  // namespace server
