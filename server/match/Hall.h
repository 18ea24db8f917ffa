#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/device/DateTime.h"
#include "server/match/rules/Dice.h"

struct MatchInvitation;

namespace server {
class GameData;
class Player;
namespace tutorial {
class FirstMatch;
}
}  // namespace server

namespace server::match {
class LiveMatches;
class Match;
struct Catalogue;
struct Plan;

/// All matches of a server, and the players who wait for one. Nobody is in two.
class Hall {
 public:
  Hall(GameData& data, std::function<DateTime()> clock);
  ~Hall();

  /// How long somebody waits for another person, before one of the data's people comes.
  TimeSpan patience = {4 * TimeSpan::kTicksPerSecond};

  /// Read when it is first needed.
  const Catalogue& GetCatalogue();
  /// For a developer's edits, which count from the next match on.
  GameData& EditData();
  /// For what is drawn before a match: opponents, maps.
  Dice& GetDice() { return _dice; }

  /// The people in the seats leave whatever they were in. An empty id is made up.
  Match& Begin(Plan plan, std::string id = {});
  /// Seat 0 waits. The next person who asks for the same kind of match takes seat 1; when nobody
  /// does, the computer that sits there plays.
  void Seek(Plan plan);
  /// He waits for a friend's answer, until he leaves or the client's time for it is over.
  void Invite(Player& inviter, const MatchInvitation& invitation);
  /// The one for whose answer he waits, or null.
  const MatchInvitation* InvitationOf(const Player& inviter) const;
  /// True every few seconds while he waits: his friend's client passes over an invitation as long
  /// as it shows the end of another, so it has to be sent again.
  bool AsksAgain(const Player& inviter);
  /// The first of those who wait for this player's answer, or null.
  const MatchInvitation* InvitationTo(int32_t playerId) const;
  /// The player's next match, of whatever kind, goes on from this position. Gives the error.
  std::string SetNextPosition(Player& player, const std::string& position);

  /// A newcomer, who is in no match, plays the tutorial's from where he left it.
  void BeginFirstMatch(Player& player);
  /// Null: he isn't in it.
  tutorial::FirstMatch* FirstMatchOf(const Player& player) const;

  /// The one that he plays or watches, even while he looks at its results. Null: none.
  Match* MatchOf(const Player& player) const;
  Match* Find(std::string_view id) const;
  /// After a new session of somebody who is in no match: he goes on waiting for his friend, goes on
  /// with the tutorial, or goes to the menu.
  void Welcome(Player& player);
  /// He stops waiting, resigns, or stops watching.
  void Leave(Player& player);

  /// They begin when the first player asks for them.
  const LiveMatches& Live(const Player& player);
  /// A match between computers, which the lobby lists until it is over.
  void BeginLive(const Player& player, Plan plan);

  /// Does what is due by the clock. `run` gets each match's part: one that fails holds up
  /// no other.
  void Tick(const std::function<void(const std::function<void()>& part)>& run =
                [](const auto& part) { part(); });

 private:
  struct Seeker;
  struct Inviter;

  void TakePosition(Plan& plan);
  /// Invitations to him that are over: he may have been away when that was said.
  void TellWhoWaitsNoMore(Player& player) const;

  GameData& _data;
  std::function<DateTime()> _clock;
  Dice _dice;
  std::shared_ptr<const Catalogue> _catalogue;
  std::vector<std::unique_ptr<Match>> _matches;
  std::map<const Player*, std::unique_ptr<tutorial::FirstMatch>> _firstMatches;
  std::unique_ptr<LiveMatches> _live;
  std::vector<Seeker> _seekers;
  std::vector<Inviter> _inviters;
  std::vector<Inviter> _formerInviters;  // for as long as somebody may see their invitations
  std::map<const Player*, std::string> _nextPositions;
};

}  // namespace server::match
