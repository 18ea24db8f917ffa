#pragma once

#include "match/board/CardManager.h"
#include "match/draft/DraftSlots.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/lobby/GameModes.h"
#include "ui/binding/PictureLoad.h"
#include "ui/screens/WidgetOwner.h"

class Image;
class Text;
struct ConnectionStateChanged;
struct GameModeSelectedCommand;
struct MoveCardCommand;
struct SetDraftTimerCommand;
struct SetPlayerProfessionalsAndColor;

/// What both drafts have: the two pros with the time between them, a picture for the wait, and
/// cards that are picked by a tap or, when the time is up, by the server.
class DraftScreen : public WidgetOwner {
 public:
  void Created() override;

 protected:
  virtual void SetMode(GameMode mode) { _mode = mode; }
  /// A card of this side's draft was taken from its slot. A tapped one is reported twice: at the
  /// tap, and when the server has moved it. False: there was nothing to pick.
  virtual bool OnPicked(int32_t cardId, CardSlot& origin) = 0;
  void HideTimer();

  // Set in the template.
  Ref<Object> _waitingForOpponentBanner;
  Template<CardSlot> _slotTemplate;

  GameMode _mode = GameMode::None;
  int32_t playerPro = -1;

 private:
  void OnGameModeSelected(const GameModeSelectedCommand& command);
  void OnPros(const SetPlayerProfessionalsAndColor& pros);
  void OnTimer(const ScheduledCommand<SetDraftTimerCommand>& timer);
  void OnCardDrafted(const CardManager::CardDrafted& event);
  void OnCardMoved(const MoveCardCommand& command);
  void OnCardRemoved(const RemoveCardCommand& command);
  void OnConnection(const ConnectionStateChanged& event);
  bool Pick(int32_t cardId, int32_t originSlotId);

  // Set in the template.
  Ref<Object> _regionTimeRemaining;
  Ref<Text> _textTimeRemaining;
  Ref<Image> _playerProIcon, _opponentProIcon;

  /// Cards that were tapped and that the server hasn't moved yet.
  std::vector<int32_t> _wishes;
  /// It may never have heard of some, because the line broke.
  bool _areWishesLost = false;
  TaskHandle _timer;
  PictureLoad _playerIconLoad, _opponentIconLoad;

  BOOST_DESCRIBE_CLASS(DraftScreen, (WidgetOwner), (), (_waitingForOpponentBanner, _slotTemplate),
                       (_regionTimeRemaining, _textTimeRemaining, _playerProIcon, _opponentProIcon))
};
