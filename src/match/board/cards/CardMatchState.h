#pragma once

#include "cards/card/CardDataSubject.h"
#include "protocol/board/BoardCards.h"
#include "ui/kit/LensedBool.h"

class CardDragDrop;
struct AnimatePlayedCard;
struct CardDragBeginCommand;
struct CardDragCanceledCommand;
struct MoveCardCommand;
struct SetCardSlotsSelectableCommand;
template <class T>
struct ScheduledCommand;

/// What the server has said of a card in a match, kept in the card's subject, and whether it is
/// therefore lit and may be dragged or tapped. Others may want it otherwise for a while: the
/// tutorial, a card that flies in, or the card itself while the player is busy with another one.
class CardMatchState : public Component, public IMatchCard {
 public:
  /// Whether a friend in a room shows the change at once.
  enum class UpdateBoard { No, Yes };

  void Created() override;

  CardDataSubject& CDSubject() const;
  /// Only cards in a hand have one.
  CardDragDrop* DragDrop() const;
  CardInteractionState InteractionState() const;
  /// The card as it is now.
  CardData GenerateCardData() const;

  // What the server says.

  void SetMatchStateValues(const CardData& data) override;
  void SetGlitched(bool glitched, UpdateBoard update);
  void SetFractured(bool fractured, UpdateBoard update);
  void SetBloomifyCount(int32_t bloomifyCount, UpdateBoard update);
  void SetDailyLimit(bool isLimited, bool hasBeenTriggered, UpdateBoard update);
  void SetIsPlayable(bool playable);
  void SetIsDraggable(bool draggable);
  void SetIsSelectable(bool selectable);
  void SetOwner(PlayerId newOwner);
  bool IsGlitched() const { return Flag("IsGlitched"); }
  bool IsFractured() const { return Flag("IsFractured"); }

  // What others want in spite of that, until they take it back. The highest priority holds.

  void SetGlowOverrideState(Component& context, bool state, int priority);
  void SetDraggableOverrideState(Component& context, bool state, int priority);
  void RemoveOverrideStates(const Component& context);
  void RemoveGlowOverrideState(const Component& context);

  /// Lights the card, and lets it be dragged and tapped, as all that says.
  void EvaluateStates();
  /// A friend in a room shows the card as it is now.
  virtual void RefreshBoardView() = 0;

 private:
  void OnDragBegin(const CardDragBeginCommand& event);
  void OnSlotsSelectable(const SetCardSlotsSelectableCommand& command);
  /// A phase or a turn's number: not every turn has both.
  template <class Command>
  void OnTurn(const Command& command);
  void OnMove(const MoveCardCommand& command);
  void OnPlayed(const ScheduledCommand<AnimatePlayedCard>& command);
  void OnDragCanceled(const CardDragCanceledCommand& command);
  /// Dark and not to be dragged, while the player is busy with something else.
  void StandBack();

  void EvaluateDraggable();
  void EvaluateGlow();
  void EvaluateSelectable();
  bool Flag(std::string_view tag) const;
  int32_t Number(std::string_view tag) const;

  Lensing::LensedBool GlowOverrideState;
  Lensing::LensedBool SelectableOverrideState;
  Lensing::LensedBool DraggableOverrideState;

  BOOST_DESCRIBE_CLASS(CardMatchState, (Component), (), (), ())
};
