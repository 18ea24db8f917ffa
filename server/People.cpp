#include "server/People.h"

#include <algorithm>

#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"
#include "server/Player.h"
#include "server/Profile.h"

namespace server {
BOOST_DESCRIBE_STRUCT(OtherPlayers, (ICommand), (People))
BOOST_DESCRIBE_STRUCT(Circle, (ICommand),
                      (Friends, PendingSent, PendingReceived, RecentOpponents, Answers, Told))
REGISTER_RECORD(OtherPlayers);
REGISTER_RECORD(Circle);

PlayerInfoAndStats AsSeenBy(const Player& viewer, const Player& player) {
  PlayerInfoAndStats profile = Profile(player);
  PlayerContactPresence& presence = profile.Presence;
  const std::string& match = presence.CurrentMatch.Id;
  const bool isSeen = presence.VisibilityId == PlayerVisibility::PlayerOnline ||
                      (!match.empty() && Profile(viewer).Presence.CurrentMatch.Id == match);
  if (isSeen && player.IsConnected()) {
    presence.VisibilityId = PlayerVisibility::PlayerOnline;
  } else {
    presence = {};
  }
  return profile;
}

bool Has(const std::vector<uint32_t>& people, uint32_t id) {
  return std::ranges::find(people, id) != people.end();
}

ContactMap Others(const Player& player) {
  ContactMap others = player.Get<OtherPlayers>().People;
  for (const auto& [uid, other] : player.Everybody()) {
    if (other.get() == &player) continue;
    const PlayerInfoAndStats profile = AsSeenBy(player, *other);
    others[profile.PlayerId] = profile;
  }
  return others;
}

std::optional<PlayerInfoAndStats> FindOther(const Player& player, uint32_t id) {
  const ContactMap others = Others(player);
  const auto found = others.find(id);
  if (found == others.end()) return {};
  return found->second;
}

Player* FindAccount(const Player& player, uint32_t id) {
  for (const auto& [uid, other] : player.Everybody()) {
    if (other.get() != &player && Profile(*other).PlayerId == id) return other.get();
  }
  return nullptr;
}

void TellAbout(Player& player, const PlayerInfoAndStats& other, ContactUpdateState what) {
  ContactUpdateUserMessage message;
  message.SenderPlayerId = int32_t(other.PlayerId);
  message.TargetPlayerId = int32_t(Profile(player).PlayerId);
  message.State = what;
  message.SenderContactInfo = other;
  player.Send(message);
}

std::string Shorten(std::string_view name, int mostLetters) {
  constexpr size_t kLongestLetter = 32;  // a family in one sign takes 25
  size_t end = 0;
  for (int i = 0; i < mostLetters && end < name.size(); ++i) {
    const size_t next = NextCharacter(name, end);
    if (next - end > kLongestLetter) break;
    end = next;
  }
  return std::string(name.substr(0, end));
}

}  // namespace server
