#pragma once

#include <memory>
#include <optional>

#include "engine/ui/touch/Pointer.h"

class CardManager;
class CardMatchController;
class CardSlot;
class TurnTracker;
struct ConnectionStateChanged;

/// Lets the player drag a card from his hand into the house, or tap it when the server asks for a
/// card. It follows the finger, a little smaller and leaning into its movement. Dropped on a room
/// it waits there for the server's word, or for the next turn; however else the drag ends, it
/// glides back. A finger that is a little early needn't take it again: the card follows as soon as
/// it may be dragged.
class CardDragDrop : public Component, public PressHandler, public DragHandler {
 public:
  /// Pixels from the press, after which the board shows where the card may go.
  static constexpr float DragCloseExpandedDist = 40;

  void Enabled() override;
  void Disabled() override { CancelDrag(); }
  void EachFrame() override;
  void Focused(bool focused) override;
  void Paused(bool paused) override { Focused(!paused); }

  bool Draggable() const { return _draggable; }
  /// Turning it off in the middle of a drag cancels that.
  void SetIsDraggable(bool draggable);
  void SetIsSelectable(bool selectable) { _selectable = selectable; }
  bool IsDragging() const { return _draggingEvent != nullptr; }

  // For the room that it is dropped on.
  void SendMoveCardToSlotCommand(const CardSlot& slot);
  void SendCardDragCanceledCommand();

  void OnPointerDown(PointerEvent& event) override;
  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnEndDrag(PointerEvent& event) override;

 private:
  /// How fast its size and lean follow: the share that is left shrinks by this power each second.
  static constexpr float kEagerness = 16;

  CardMatchController& Controller() const;
  void OnConnection(const ConnectionStateChanged& event);
  void OnTurn();
  /// So large that the room under it is still seen.
  float FittingScale() const;
  /// It can't be carried now: a finger that has only slipped goes on holding it, to read it.
  void Resist(float way);
  /// A card that was taken a moment before the player's turn comes along from now on, even with a
  /// finger that rests.
  void FollowEarlyFinger();
  /// The finger has slipped, and the card has come along, but that is all.
  void ReadLarge();
  /// The finger may stay on the screen, but it holds nothing any more.
  void CancelDrag();
  void EndDrag(bool dropped);

  // Set in the template.
  float _heldScale = 0.86f;
  float _mostOfRoom = 0.8f;  // of its height, on screens where the rooms are low
  float _mostLean = 8;       // degrees
  float _leanPerSpeed = 0.006f;

  Ref<CardManager> _cards;
  Ref<TurnTracker> _turn;
  bool _draggable = false;
  bool _selectable = false;
  bool _hasResisted = false;
  Seconds _readsAt = 0;
  std::shared_ptr<PointerEvent> _draggingEvent;
  std::shared_ptr<PointerEvent> _earlyEvent;  // of a pull that the card has resisted
  bool _isInAssistMode = false;
  bool _isLineDown = false;
  std::optional<int> _droppedInTurn;
  float _lastX = 0;
  float _scale = 1;

  BOOST_DESCRIBE_CLASS(CardDragDrop, (Component), (), (),
                       (_heldScale, _mostOfRoom, _mostLean, _leanPerSpeed))
};

/// A tap picks a card of a draft, once the finger has gone: whoever holds it only reads it. The
/// server is told, and the draft's screen hears at once which free place of the hand it will get.
class CardOnPointerDown : public Component, public ClickHandler {
 public:
  void OnPointerClick(PointerEvent& event) override;

  BOOST_DESCRIBE_CLASS(CardOnPointerDown, (Component), (), (), ())
};
