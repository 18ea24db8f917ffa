#pragma once

#include <string>

#include "cards/card/CardDataSubject.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Template.h"
#include "protocol/board/BoardCards.h"
#include "ui/kit/LensedBool.h"

class CardDragDrop;
class CardSlot;
class CardViewBoard;
struct AnimatePlayedCard;
struct CardDragBeginCommand;
struct CardDragCanceledCommand;
struct MoveCardCommand;
struct SetCardSlotsSelectableCommand;
struct SetMatchPhaseCommand;
template <class T>
struct ScheduledCommand;

/// A card in a match, be it in a hand, in a draft or a friend in a room. It keeps what the server
/// has said of it in the card's subject, knows whether it is lit and may be dragged or tapped,
/// takes it from slot to slot, and lets it go with a show.
class CardMatchController : public Component, public IMatchCard {
 public:
  /// Whether a friend in a room shows the change at once.
  enum class UpdateBoard { No, Yes };
  /// Whether a room greets a friend with its owner's colour.
  enum class Greeting { No, Yes };

  void Created() override;
  void Destroyed() override { GiveUpSlot(); }

  CardDataSubject& CDSubject() const;
  /// Only friends in rooms have one.
  CardViewBoard* BoardView() const { return cardViewBoard.Get(); }
  bool IsOnBoard() const;
  /// Only cards in a hand have one.
  CardDragDrop* DragDrop() const;
  GroupFade& Fade() const;
  CardInteractionState InteractionState() const;
  /// The card as it is now.
  CardData GenerateCardData() const;

  // What the server says.

  void SetMatchStateValues(const CardData& data) override;
  CardMatchController& Controller() override { return *this; }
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

  // Its look and its place.

  void UpdateUI();
  void EvaluateStates();
  void SetupBoardView();
  void RefreshBoardView();
  void SetVisibility(bool visible);
  /// Leaves nothing of the card but its picture.
  void HideAllButSprite();
  void HideCosts();
  void HideExpandedView();
  /// Shows the same card in another way, for good.
  void ReplaceView(const Template<>& view);
  /// Above 0 it is drawn over everything of a lower order; 0 puts it back among its neighbours.
  void SetExpandedSortOrder(int order);

  /// It belongs to the slot from now on, but stays where it is seen.
  void SetSlotParent(CardSlot* slot, Greeting greeting);
  /// It has been played, and comes back to no slot by itself.
  void GiveUpSlot();
  /// A friend's room flashes in its owner's colour.
  void Greet(CardSlot& slot) const;
  /// Makes it as large as its slot, and puts it there.
  void UpdateAnchors(bool instantaneous);
  /// Somebody tries to drag it out of his hand, and it can't be played.
  void ShakeHead();
  /// Glides into its slot from wherever it is.
  Sequence MoveToSlot();
  Sequence AnimatePortalOut();
  Sequence AnimatePortalIn();
  /// One movement at a time, above its neighbours: the one before is stopped.
  void SetMovement(const Sequence& movement);
  void FinishMoving() { _movement.Complete(); }
  void StopMoving() { _movement.Stop(); }
  /// On its way from the hand into a room: it arrives before anything else happens to it.
  Tween flight;

  // What happens to it.

  void AnimateApplyDamage(int32_t inNewHealth, bool inSelfInflicted);
  void AnimateAddHealth(int32_t inNewHealth, bool inSelfInflicted, bool isBlooming);
  void AnimateReduceCost(int32_t newCost);
  void AnimateChangeOwner(PlayerId inNewOwner, Seconds inAnimationTime);
  void PlayPowerSFX();
  void PlayAbilityAnimation(const std::string& abilityName, const std::string& triggerName,
                            int durationMs);
  /// The effect and sounds that suit the card and its ability best, from here to the slot.
  void PlayAbilityVFX(const std::string& abilityName, const std::string& triggerName,
                      CardSlot& destSlot, int durationMs, size_t startAtIndex = 0);
  // Both end with the card's object.
  void DoDestroyAnimation(int durationMs);
  void DoRemoveAnimation(int durationMs, RemoveCardReason removeReason);

 private:
  void OnDragBegin(const CardDragBeginCommand& event);
  void OnSlotsSelectable(const SetCardSlotsSelectableCommand& command);
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnMove(const MoveCardCommand& command);
  void OnPlayed(const ScheduledCommand<AnimatePlayedCard>& command);
  void OnDragCanceled(const CardDragCanceledCommand& command);
  void OnVisibility(const SetCardVisibilityCommand& command);
  /// Dark and not to be dragged, while the player is busy with something else.
  void StandBack();

  void EvaluateDraggable();
  void EvaluateGlow();
  void EvaluateSelectable();
  bool Flag(std::string_view tag) const;
  int32_t Number(std::string_view tag) const;
  /// The room that it stood in; none for other slots.
  CardSlot* LeaveSlot();
  Sequence Whirl(float toScale);
  void Vanish();

  // Set in the template.
  Ref<CardViewBoard> cardViewBoard = MayBeMissing;
  Ref<Object> normalView = MayBeMissing;
  Template<> playerPowerUsedVFX;
  Template<> opponentPowerPlayedVFX;
  Template<> opponentFriendPlayedVFX;
  float _moveSpeed = 500;  // units each second
  Seconds _portalTime = 1;
  int _movingSortOrder = 2;

  Ref<CardSlot> _slot;
  Tween _movement;
  Tween _headShake;
  Lensing::LensedBool GlowOverrideState;
  Lensing::LensedBool SelectableOverrideState;
  Lensing::LensedBool DraggableOverrideState;

  BOOST_DESCRIBE_CLASS(CardMatchController, (Component), (), (),
                       (cardViewBoard, normalView, playerPowerUsedVFX, opponentPowerPlayedVFX,
                        opponentFriendPlayedVFX, _moveSpeed, _portalTime, _movingSortOrder))
};

/// Marks the coin on a card, which some matches hide.
class CardCostElement : public Component {
  BOOST_DESCRIBE_CLASS(CardCostElement, (Component), (), (), ())
};
