#pragma once

#include <string>

#include "engine/motion/Tween.h"
#include "engine/scene/Template.h"
#include "match/board/cards/CardMatchState.h"

class CardSlot;
class CardViewBoard;

/// A card in a match, whether in a hand, in a draft or as a friend in a room. It shows what the
/// server says of it, goes from slot to slot, and ends with a show.
class CardMatchController : public CardMatchState {
 public:
  /// Whether a room greets a friend with its owner's colour.
  enum class Greeting { No, Yes };

  void Created() override;
  void Destroyed() override { GiveUpSlot(); }

  /// Only friends in rooms have one.
  CardViewBoard* BoardView() const { return cardViewBoard.Get(); }
  bool IsOnBoard() const;
  GroupFade& Fade() const;
  CardMatchController& Controller() override { return *this; }

  // Its look.

  void UpdateUI();
  void SetupBoardView();
  void RefreshBoardView() override;
  void SetVisibility(bool visible);
  /// Leaves nothing of the card but its picture.
  void HideAllButSprite();
  void HideCosts();
  void HideExpandedView();
  bool IsShownLarge() const;
  /// Shows the same card in another way, for good.
  void ReplaceView(const Template<>& view);
  /// Onto a sorting layer; none puts it back among its neighbours.
  void SetExpandedSortOrder(std::string_view layer);

  // Its place.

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
  /// It is on its way from the hand into a room for as long as this lasts.
  void SetFlight(const Tween& flight) { _flight = flight; }
  /// Ends its flight at once. For a friend that makes a new view, in the room.
  void Land() const;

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
  /// To any place in the world.
  void PlayAbilityVFX(const std::string& abilityName, const std::string& triggerName,
                      CardSlot* destSlot, Vec3 destPos, int durationMs, size_t startAtIndex = 0);
  // The card's object is destroyed when either of these has been seen.
  void DoDestroyAnimation(int durationMs);
  void DoRemoveAnimation(int durationMs, RemoveCardReason removeReason);

 private:
  void OnVisibility(const SetCardVisibilityCommand& command);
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

  Ref<CardSlot> _slot;
  Tween _movement;
  Tween _flight;
  Tween _headShake;

  BOOST_DESCRIBE_CLASS(CardMatchController, (CardMatchState), (), (),
                       (cardViewBoard, normalView, playerPowerUsedVFX, opponentPowerPlayedVFX,
                        opponentFriendPlayedVFX, _moveSpeed, _portalTime))
};

/// Marks the coin on a card, which some matches hide.
class CardCostElement : public Component {
  BOOST_DESCRIBE_CLASS(CardCostElement, (Component), (), (), ())
};
