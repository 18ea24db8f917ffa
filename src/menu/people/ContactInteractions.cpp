/*
 * Decides which buttons and which status line a card shows for one player, from how that player
 * stands to the local one: oneself, friend, incoming request, outgoing request or stranger.
 * Initialize sets the player, and RefreshData then rebuilds the whole view, again with each piece
 * of news about contacts or the local player. The buttons pass decisions on to
 * PlayerContactsService and change nothing on the card themselves; the card only waits until the
 * service is done and follows its news. A player must be set before a button is pressed, because
 * the handlers read `_player` without a check.
 */
#include "menu/people/ContactInteractions.h"

#include "core/ListenToAny.h"
#include "core/scenes/ScreenManager.h"
#include "data/player/PlayerInfoService.h"
#include "data/social/PlayerContactsService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/controls/Control.h"
#include "menu/people/MatchOptionsPayload.h"
#include "net/presence/PresenceManager.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(ContactInteractions);

namespace {
constexpr const char* kOffline = "menus.contacts.offline";

// A type without a line of its own gets the general one about playing, so a new game type still
// shows something sensible. Unknown reads as offline.
const char* PlayingKey(GameType type) {
  switch (type) {
    case GameType::Unknown:
      return kOffline;
    case GameType::Practice:
      return "menus.contacts.statusPractice";
    case GameType::Ranked:
      return "menus.contacts.statusRanked";
    case GameType::DailyChallenge:
      return "menus.contacts.statusDailyChallenge";
    case GameType::TeamBuilder:
      return "menus.contacts.statusTeamBuilder";
    case GameType::DivudaRun:
      return "menus.contacts.statusDivudaRun";
    case GameType::Tutorial:
      return "menus.contacts.statusTutorial";
    case GameType::FriendMatch:
      return "menus.contacts.statusFriendMatch";
    case GameType::CentralCircuit:
      return "menus.contacts.statusCentralCircuit";
    case GameType::PvpChallenge:
      return "menus.contacts.statusPvPChallenge";
    default:
      return "menus.contacts.statusPlayingGame";
  }
}

// Lets the callers pass parts that the template may leave out.
template <class T>
void SetShown(const Ref<T>& part, bool shown) {
  if (part) part->GetObject().SetActive(shown);
}
}  // namespace

// Visibility counts first: a friend who isn't online reads as offline even if a match is still
// recorded. With a match id, spectating wins over the game type, so someone who watches a ranked
// match gets the spectating line. Without one, the friend's own status is used as the key, or the
// plain online line if it is empty.
std::string ContactInteractions::StatusKey(const PlayerContactPresence& presence) {
  if (presence.VisibilityId != PlayerVisibility::PlayerOnline) return kOffline;
  const PlayerPresenceMatchInfo& match = presence.CurrentMatch;
  if (match.Id.empty()) return presence.Status.empty() ? "menus.contacts.online" : presence.Status;
  return match.Spectating ? "menus.contacts.statusSpectating" : PlayingKey(match.GameType);
}

void ContactInteractions::Started() {
  auto* contacts = GetService<PlayerContactsService>();
  // Decisions about somebody are made one at a time.
  const auto decides = [this, contacts](const Ref<Button>& button, auto decide) {
    // Not every template has all the buttons; the unfriend button may be missing.
    if (!button) return;
    // The id is read at the press, not when the handler is added, so the handler stays right when
    // the card is given another player. The decision is asked for before the wait starts, because
    // the wait looks at whether the service is deciding about this player.
    button->clicked.Add(this, [=, this] {
      decide(*contacts, _player->PlayerId);
      WaitWhileDeciding();
    });
  };
  using Contacts = PlayerContactsService;
  decides(_contactRequestButton, [](Contacts& all, uint32_t id) { return all.AddContact(id); });
  decides(_acceptButton, [](Contacts& all, uint32_t id) { return all.AcceptRequest(id); });
  decides(_denyButton, [](Contacts& all, uint32_t id) { return all.DeclineRequest(id); });
  decides(_cancelButton, [](Contacts& all, uint32_t id) { return all.CancelRequest(id); });
  decides(_unfriendButton, [](Contacts& all, uint32_t id) { return all.Unfriend(id); });
  _challengeButton->clicked.Add(this, &ContactInteractions::Challenge);
  _spectateButton->clicked.Add(this, &ContactInteractions::Spectate);
  ListenToAny<PlayerContactsUpdated, LocalPlayerInfoUpdated>(*this, &ContactInteractions::OnNews);
}

void ContactInteractions::OnNews() {
  const auto offered = [this] { return _buttons->GetObject().FindAll<Button>(); };
  const std::vector<Button*> before = offered();
  // The buttons are listed before and after the refresh, and the group rests only if the list
  // changed, so news that leaves them alone doesn't get in the way of a press.
  RefreshData();
  // Her own request may bring DENY under a thumb that is on its way to ADD FRIEND.
  if (offered() != before) _buttons->Rest();
}

void ContactInteractions::Initialize(const PlayerInfoAndStats& player, bool protectCardInfo) {
  _player = player;
  _protectedCard = protectCardInfo;
  RefreshData();
  // A decision about this player may already be under way, perhaps begun on another card; this one
  // then waits for it too.
  if (GetService<PlayerContactsService>()->IsDecidingAbout(player.PlayerId)) WaitWhileDeciding();
}

void ContactInteractions::WaitWhileDeciding() {
  // The player is looked up at each check, so after a change of player the wait is about the new
  // one.
  _buttons->BusyUntil([this, contacts = GetService<PlayerContactsService>()] {
    return !contacts->IsDecidingAbout(_player->PlayerId);
  });
}

void ContactInteractions::RefreshData() {
  // News can come before Initialize has set a player.
  if (!_player) return;
  const std::array buttons{_challengeButton, _spectateButton, _contactRequestButton, _acceptButton,
                           _denyButton,      _cancelButton,   _unfriendButton};
  // Everything that depends on the relationship goes off first, so each branch below only has to
  // turn on what it needs, and nothing is left over from the state before.
  for (const Ref<Button>& button : buttons) SetShown(button, false);
  if (_unfriendContainer) _unfriendContainer->SetActive(false);
  if (_offlineShade) _offlineShade->SetActive(false);
  // Undoes what Spectate does after a press.
  _spectateButton->SetInteractable(true);

  const uint32_t id = _player->PlayerId;
  const auto* contacts = GetService<PlayerContactsService>();
  // On the player's own card no button comes back on.
  if (id == GetService<PlayerInfoService>()->LocalPlayerInfo().PlayerId) {
    ShowContactObjects(false);
  } else if (contacts->IsFriend(id)) {
    // `at` throws for an id that isn't in the map, so this has to stay behind the IsFriend check.
    _player = contacts->Friends().at(id);  // with what the friend does now
    ShowFriend();
  } else if (contacts->IsIncoming(id)) {
    ShowContactObjects(false);
    SetShown(_acceptButton, true);
    SetShown(_denyButton, true);
    SetShown(_statusLabel, false);
    ShowStatus(kOffline, _offlineSprite);
  } else if (contacts->IsOutgoing(id)) {
    ShowContactObjects(true);
    SetShown(_cancelButton, true);
    SetShown(_statusLabel, true);
    ShowStatus("menus.contacts.requestSent", _requestedSprite);
  } else {
    ShowContactObjects(false);
    SetShown(_contactRequestButton, !_protectedCard);
    ShowStatus(kOffline, _offlineSprite);
  }
  // Has to come after the branches, since it looks at which buttons they have turned on.
  const auto isShown = [](const Ref<Button>& each) { return each && each->GetObject().IsActive(); };
  if (_buttonRow) _buttonRow->SetActive(std::ranges::any_of(buttons, isShown));
}

// Expects `_player` to be fresh from the list of friends, since the presence is read from it. An
// online friend without a match can be challenged, and one in a ranked match can be watched. One
// in a tutorial offers neither, and neither does any friend while the local player is in a match.
void ContactInteractions::ShowFriend() {
  ShowContactObjects(true);
  SetShown(_statusLabel, true);
  SetShown(_unfriendButton, !_protectedCard);
  if (_unfriendContainer) _unfriendContainer->SetActive(!_protectedCard);

  const PlayerContactPresence& presence = _player->Presence;
  const std::string status = StatusKey(presence);
  // Another match would end the one that is on the screen.
  const bool isFree = !GetService<PresenceManager>()->IsInMatch();
  if (presence.VisibilityId != PlayerVisibility::PlayerOnline) {
    if (_offlineShade) _offlineShade->SetActive(true);
    ShowStatus(status, _offlineSprite);
  } else if (presence.CurrentMatch.Id.empty()) {
    SetShown(_challengeButton, isFree);
    ShowStatus(status, _onlineSprite);
  } else {
    SetShown(_spectateButton, isFree && presence.CurrentMatch.GameType != GameType::Tutorial);
    // A template without a busy sprite shows the online one instead.
    ShowStatus(status, _busySprite ? _busySprite : _onlineSprite);
  }
}

void ContactInteractions::ShowStatus(const std::string& key, const Sprite& sprite) {
  if (_statusBacking) {
    // Without a sprite the image is turned off, as it would otherwise draw a plain rectangle.
    _statusBacking->SetEnabled(bool(sprite));
    _statusBacking->SetSprite(sprite);
  }
  if (_statusLabel) _statusLabel->SetKey(key);
}

void ContactInteractions::ShowContactObjects(bool shown) {
  for (const Ref<Object>& each : _contactObjects) each->SetActive(shown);
}

void ContactInteractions::Challenge() {
  // The opponent is copied into the callback, so the invitation is for the player whose button was
  // pressed, even if the card has changed by the time it runs.
  GetService<ScreenManager>()->Get<MatchOptionsPayload>(
      [opponent = *_player](MatchOptionsPayload& options) {
        options.Initialize(opponent);
        options.Open();
      });
}

void ContactInteractions::Spectate() {
  // Stops a second press from asking again; the next RefreshData makes the button usable once
  // more.
  _spectateButton->SetInteractable(false);
  GetService<PlayerContactsService>()->SpectateContact(_player->Presence.CurrentMatch.Id);
}
