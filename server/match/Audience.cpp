/*
 * Sends a match's commands to those who watch it and reckons when each view will have finished
 * showing them. Timed commands go through To, which moves that view's clock on and, for
 * spectators, keeps the command until latecomers are ruled out. Say bypasses both, so what it
 * sends takes no time and isn't replayed.
 */
#include "server/match/Audience.h"

#include "server/Player.h"

namespace server::match {

int Audience::AddLatecomer(Player& player) {
  constexpr int kHurry = 4;
  Add(player, PlayerId::Spectator);
  int all = 0;
  // Not to be called after ExpectNoLatecomers, as value() throws then. The replay goes straight to
  // the player and moves no clock.
  for (const auto& [command, length] : _forLatecomers.value()) {
    player.Play(command, length / kHurry);
    all += length / kHurry;
  }
  return all;
}

void Audience::Remove(const Player& player) {
  std::erase_if(_viewers, [&](const Viewer& viewer) { return viewer.player == &player; });
}

std::optional<PlayerId> Audience::Find(const Player& player) const {
  const auto found = std::ranges::find(_viewers, &player, &Viewer::player);
  if (found == _viewers.end()) return {};
  return found->id;
}

void Audience::To(PlayerId id, const AnyCommand& command, int length) {
  // A view that is behind adds to its backlog: shown until 1500 at time 1000, 600 more give 2100.
  // An idle one starts from now and gets 1600.
  if (length > 0) _shownUntil[id] = std::max(_shownUntil[id], Now()) + Milliseconds(length);
  if (_forLatecomers && id == PlayerId::Spectator) _forLatecomers->push_back({command, length});
  for (const Viewer& viewer : _viewers) {
    if (viewer.id == id) viewer.player->Play(command, length);
  }
}

void Audience::ToAll(const AnyCommand& command, int length) {
  for (PlayerId id : kViews) To(id, command, length);
}

void Audience::ToAllBut(PlayerId id, const AnyCommand& command, int length) {
  for (PlayerId other : kViews) {
    if (other != id) To(other, command, length);
  }
}

void Audience::Say(const AnyCommand& command) const {
  for (const Viewer& viewer : _viewers) viewer.player->Send(command);
}

DateTime Audience::ShownUntil() const {
  DateTime latest = Now();
  for (const auto& [id, until] : _shownUntil) latest = std::max(latest, until);
  return latest;
}

}  // namespace server::match
