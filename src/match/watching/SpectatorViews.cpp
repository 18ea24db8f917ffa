/*
 * Fits the match screen to whoever looks at it, and shows who else is watching. Two components
 * react to the command that names the current player: one removes its object for the wrong kind of
 * viewer, the other moves the board. The spectator info passes each list of names on to its
 * widget, whose endless task shows them in turn.
 */
#include "match/watching/SpectatorViews.h"

#include "core/GameEventDispatcher.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "net/playback/Player.h"
#include "protocol/match/MatchPlayers.h"

REGISTER_COMPONENT(PlayerOrSpectatorView);
REGISTER_COMPONENT(PlayerOrSpectatorBoardRepositioner);
REGISTER_COMPONENT(PlayerListWidget);
REGISTER_COMPONENT(InGameSpectatorInfo);

void PlayerOrSpectatorView::Created() {
  Listen(&PlayerOrSpectatorView::OnSetCurrentPlayerId);
}

void PlayerOrSpectatorView::OnSetCurrentPlayerId(const SetCurrentPlayerIdCommand& command) {
  // Only being a spectator or not is compared: a view set to P0 also stays for P1, as both sides
  // of the comparison are false.
  const bool stays = (command.value == PlayerId::Spectator) == (PlayerType == PlayerId::Spectator);
  GetObject().SetActive(stays);
  if (!stays) GetObject().Destroy();
}

void PlayerOrSpectatorBoardRepositioner::Created() {
  Listen(&PlayerOrSpectatorBoardRepositioner::OnSetCurrentPlayerId);
  // Places the board by the id already known, without waiting for the next command.
  if (checkOnStart) SetPosition(GetService<Player>()->currentId);
}

void PlayerOrSpectatorBoardRepositioner::OnSetCurrentPlayerId(
    const SetCurrentPlayerIdCommand& command) {
  SetPosition(command.value);
}

void PlayerOrSpectatorBoardRepositioner::SetPosition(PlayerId viewer) {
  const Rect& place =
      viewer == PlayerId::Spectator ? *spectatorBoardPosition : *playerBoardPosition;
  board->SetAnchors(place.AnchorMin(), place.AnchorMax());
  board->SetAnchoredPosition(place.AnchoredPosition());
  board->SetSizeDelta(place.SizeDelta());
}

void PlayerListWidget::Started() {
  if (!CanBeToggled) return;
  // _expanded starts as true, so this call is not taken for a repetition and really folds the
  // widget.
  ToggleSize(false);
  background->clicked.Add(this, [this] { ToggleSize(!_expanded); });
}

void PlayerListWidget::ToggleSize(bool expanded) {
  // The exchange stores the new state and returns the old one; a call that changes nothing ends
  // here and starts no tween.
  if (std::exchange(_expanded, expanded) == expanded) return;
  namePanel->SetActive(expanded);
  Rect& badge = background->GetRect();
  // A quick second tap would otherwise leave two tweens pulling at the same anchors.
  StopTweens(badge);
  AnchorsTo(badge, {expanded ? 0 : 0.8f, 0}, badge.AnchorMax(), 0.4);
  if (expanded) StartNames();
}

void PlayerListWidget::Refresh(std::vector<std::string> names) {
  const std::string count = std::to_string(names.size());
  if (browsingCountText->GetText() != count) {
    browsingCountText->SetText(count);
    // The last punch is brought to its end first, so that the next one doesn't start from a scale
    // still in motion.
    CompleteTweens(browsingCountText->GetObject());
    PunchScale(*browsingCountText, {1.4f, 1.4f}, 0.5);
  }
  _browsingNames = std::move(names);
  StartNames();
}

void PlayerListWidget::StartNames() {
  // One task is enough: it reads _browsingNames afresh on its way, so a running one picks up new
  // names by itself.
  if (!_names.Running() && GetObject().IsActiveInHierarchy()) _names = Run(ShowNames());
}

Task PlayerListWidget::ShowNames() {
  browsingNameText->SetAlpha(0);
  for (size_t next = 0;; ++next) {
    while (_browsingNames.empty()) co_await Pause(0.25);
    // Refresh may have shortened the list during a pause: if next is 4 and only two names are
    // left, it starts again at 0. The list can't be empty here, since nothing suspends after the
    // wait above.
    if (next >= _browsingNames.size()) next = 0;
    browsingNameText->SetText(_browsingNames[next]);
    co_await FadeTo(*browsingNameText, 1, 0.35);
    co_await Pause(0.8);
    // A single name stays visible instead of blinking.
    if (_browsingNames.size() > 1) co_await FadeTo(*browsingNameText, 0, 0.5);
  }
}

void InGameSpectatorInfo::Created() {
  // This must be set before the widget's Started, which looks at it once.
  browsingPlayersWidget->CanBeToggled = true;
  browsingPlayersWidget->GetObject().SetActive(false);
}

void InGameSpectatorInfo::Enabled() {
  Listen(&InGameSpectatorInfo::OnSpectators);
}

void InGameSpectatorInfo::OnSpectators(const InGameSpectatorUpdateCommand& command) {
  // The widget is activated before Refresh, because StartNames does nothing on an inactive object.
  browsingPlayersWidget->GetObject().SetActive(!command.spectator_names.empty());
  browsingPlayersWidget->Refresh(command.spectator_names);
}
