#include "protocol/session/PlayerAccount.h"
#include "server/People.h"
#include "server/Profile.h"
#include "server/Service.h"

namespace server {
namespace {
AppleAuthRevokeTokenResponse RevokeAppleToken(Player&, const AppleAuthRevokeTokenRequest&) {
  return {};
}

/// A new player tells his name, in as many letters as the field for it takes. Who says none keeps
/// the one that he was given.
PlayerConvertAnonymousResponse NamePlayer(Player& player,
                                          const PlayerConvertAnonymousRequest& request) {
  constexpr int kMostLetters = 16;
  if (Shorten(request.Name, kMostLetters) != request.Name) return {.Error = "NameTooLong"};
  PlayerInfoAndStats profile = Profile(player);
  std::string& name = profile.NameAndHash.Name;
  if (!request.Name.empty()) name = request.Name;
  profile.Anonymous = false;
  SetProfile(player, profile);
  return {.AcceptedName = name};
}

const Service account{RevokeAppleToken, NamePlayer};
}  // namespace
}  // namespace server
