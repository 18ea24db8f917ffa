/*
 * Merges two sources of people into one ContactMap: the records in a player's own data and the
 * live accounts on the server. PeopleOfData reads the first, FindAccount looks in the second
 * through `byNumber`, and both forms of Others combine them, a live account winning over a record
 * with the same id. Live accounts pass through AsSeenBy, which settles how much of their presence
 * the viewer gets. The maps are copies, so changing them changes no player.
 */
#include "server/People.h"

#include <algorithm>

#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"
#include "server/Player.h"
#include "server/Profile.h"

namespace server {
BOOST_DESCRIBE_STRUCT(OtherPlayers, (ICommand), (People))
BOOST_DESCRIBE_STRUCT(Circle, (ICommand),
                      (Friends, PendingSent, PendingReceived, RecentOpponents, Answers))
REGISTER_RECORD(OtherPlayers);
REGISTER_RECORD(Circle);

PlayerInfoAndStats AsSeenBy(const Player& viewer, const Player& player) {
  PlayerInfoAndStats profile = Profile(player);
  PlayerContactPresence& presence = profile.Presence;
  const std::string& match = presence.CurrentMatch.Id;
  // An empty match id never counts as shared; otherwise two players who are both in no match would
  // see each other.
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

ContactMap PeopleOfData(const Player& player) {
  ContactMap people = player.Get<OtherPlayers>().People;
  for (const auto& [id, presence] : player.others.presences) {
    if (const auto moved = people.find(id); moved != people.end()) {
      moved->second.Presence = presence;
    }
  }
  return people;
}

ContactMap Others(const Player& player) {
  ContactMap others = PeopleOfData(player);
  for (const auto& [uid, other] : player.Everybody()) {
    if (other.get() == &player) continue;
    const PlayerInfoAndStats profile = AsSeenBy(player, *other);
    // Assigned and not inserted, so that a live account replaces the data's person with the same
    // number.
    others[profile.PlayerId] = profile;
  }
  return others;
}

// Ids found in neither source are left out, so the result can be smaller than `ids`; FindOther
// relies on that to give none.
ContactMap Others(const Player& player, const std::vector<uint32_t>& ids) {
  ContactMap others;
  const ContactMap people = PeopleOfData(player);
  for (uint32_t id : ids) {
    if (const Player* account = FindAccount(player, id)) {
      others[id] = AsSeenBy(player, *account);
    } else if (const auto person = people.find(id); person != people.end()) {
      others.insert(*person);
    }
  }
  return others;
}

std::optional<PlayerInfoAndStats> FindOther(const Player& player, uint32_t id) {
  const ContactMap found = Others(player, {id});
  if (found.empty()) return {};
  return found.begin()->second;
}

Player* FindAccount(const Player& player, uint32_t id) {
  const auto& accounts = player.Everybody().byNumber;
  const auto found = accounts.find(id);
  // His own number gives null just as an unknown one does.
  return found == accounts.end() || found->second == &player ? nullptr : found->second;
}

std::vector<const Player*> FriendsHere(const Player& player) {
  std::vector<const Player*> here;
  for (uint32_t id : player.Get<Circle>().Friends) {
    if (const Player* other = FindAccount(player, id)) here.push_back(other);
  }
  return here;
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
  constexpr size_t kLongestLetter = 32;  // a family emoji takes 25
  size_t end = 0;
  for (int i = 0; i < mostLetters && end < name.size(); ++i) {
    const size_t next = NextCharacter(name, end);
    // Ending here, and not skipping the letter, keeps the result a beginning of the name: if the
    // second of three letters is too long, only the first stays.
    if (next - end > kLongestLetter) break;
    end = next;
  }
  return std::string(name.substr(0, end));
}

}  // namespace server
