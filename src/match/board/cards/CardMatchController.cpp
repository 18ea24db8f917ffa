/*
 * Shows one card of a match and moves it between slots. It has two looks, a normal view and a
 * board view, and most changes go into the card's data first and are then drawn from there.
 * SetSlotParent moves the card and its count from one slot to the next, and GiveUpSlot takes the
 * count back at the end. Glides share one tween through SetMovement, so a new one replaces the
 * old. The shows that end a card run on whichever look is seen, and finish in Vanish, which
 * destroys the object.
 */
#include "match/board/cards/CardMatchController.h"

#include "cards/CardViewBoard.h"
#include "cards/card/CardExpandedView.h"
#include "cards/card/TooltipAnchor.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Clip.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/UiRoot.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/effects/AbilityEffects.h"
#include "net/playback/Player.h"
#include "ui/binding/ImageObservers.h"

REGISTER_COMPONENT(CardMatchController);
REGISTER_COMPONENT(CardCostElement);

namespace {

/// The server sends 0 ms for what is to happen at once; a short moment still shows what it was.
Seconds AtLeastAMoment(int durationMs) {
  // 0 becomes 0.03 s, and 500 becomes 0.5 s. The divisor is a double, as whole numbers would cut
  // both to 0.
  return std::max(durationMs, 30) / 1000.0;
}

}  // namespace

void CardMatchController::Created() {
  CardMatchState::Created();
  Listen(&CardMatchController::OnVisibility);
}

GroupFade& CardMatchController::Fade() const {
  // Added at the first call, so the template needn't have one.
  return GetObject().GetOrAdd<GroupFade>();
}

bool CardMatchController::IsOnBoard() const {
  // Having the view isn't enough: it counts once SetupBoardView has switched it on.
  return cardViewBoard && cardViewBoard->IsActiveAndEnabled();
}

// Its look.

void CardMatchController::UpdateUI() {
  EvaluateStates();
  UpdateAnchors(true);
  // A board view that is still off is left alone, as SetupBoardView fills it in when it comes on.
  if (cardViewBoard && cardViewBoard->GetObject().IsActive()) RefreshBoardView();
}

void CardMatchController::RefreshBoardView() {
  if (cardViewBoard) cardViewBoard->UpdateUI(GenerateCardData());
}

void CardMatchController::SetupBoardView() {
  if (!cardViewBoard) return;
  cardViewBoard->GetObject().SetActive(true);
  SetVisibility(false);
  // Both functions hold this card by a bare pointer, so the view must not call them once the card
  // is gone. The first is how the view's own ending show leads to the card's destruction.
  cardViewBoard->OnDestroyAction = [this] { Vanish(); };
  cardViewBoard->IsWoundedFunction = [this] { return CDSubject().IsWounded(); };
  RefreshBoardView();
  // The view has its data by now, and the spawn waits until it is ready.
  cardViewBoard->WhenReady(
      [this] { cardViewBoard->AnimateSpawn(CDSubject().CardDataElement()->CardFXLevel()); });
}

void CardMatchController::OnVisibility(const SetCardVisibilityCommand& command) {
  // Commands for other cards arrive here too.
  if (command.CardEntityId == CDSubject().GetCardId()) SetVisibility(command.Visible);
}

void CardMatchController::SetVisibility(bool visible) {
  // The board view isn't touched by this.
  if (normalView) normalView->SetActive(visible);
}

void CardMatchController::HideAllButSprite() {
  // The graphics are disabled one by one instead of switching off their objects, as the picture
  // may sit below one of them.
  for (Graphic* graphic : GetObject().FindAll<Graphic>()) {
    if (!graphic->Get<MainImageObserver>()) graphic->SetEnabled(false);
  }
  for (Clip* window : GetObject().FindAll<Clip>()) window->SetEnabled(false);
  HideCosts();
}

void CardMatchController::HideCosts() {
  for (auto* cost : GetObject().FindAll<CardCostElement>(Search::All)) {
    cost->GetObject().SetActive(false);
  }
}

void CardMatchController::HideExpandedView() {
  if (auto* expanded = Find<CardExpandedViewController>()) expanded->HideExpandedView();
}

bool CardMatchController::IsShownLarge() const {
  const auto* large = Find<TooltipAnchor>();
  // The enabled anchor is the sign of the large view; a card without one counts as small.
  return large && large->IsEnabled();
}

void CardMatchController::ReplaceView(const Template<>& view) {
  if (normalView) normalView->Discard();
  // Hiding, shaking and the ending shows act on the new view from here on. Whether the old one was
  // hidden isn't carried over.
  normalView = Instantiate(view, *this);
}

void CardMatchController::SetExpandedSortOrder(std::string_view layer) {
  auto* root = Get<UiRoot>();
  if (!root) return;
  // An empty name only ends the override, and leaves the layer as it was.
  root->SetOverrideSorting(!layer.empty());
  if (!layer.empty()) root->SetLayer(layer);
}

// Its place.

void CardMatchController::SetSlotParent(CardSlot* slot, Greeting greeting) {
  // Nothing has changed yet, so the card stays whole in its old slot.
  if (!slot || !slot->parentForCard) {
    return LogError("Attempting to parent to null slot: {}", GetObject().Name());
  }
  // Has to come before the data and _slot change, as it looks at the room that is being left.
  LeaveSlot();
  CDSubject().SetCardSlotData(slot->GetCardSlotData());
  // The hand brings a slot out for its first card, and puts it away after the last.
  const Ref<CardSlot> before = std::exchange(_slot, slot);
  // Counted up before the old slot is counted down: a card put into its own slot again takes it
  // from 1 to 2 and back to 1, not through 0.
  slot->CountCard(1);
  GetObject().SetParent(&slot->parentForCard->GetObject(), Keep::World);
  // Only now has the card left the old slot's object, so putting that away can't take the card
  // with it.
  if (before) before->CountCard(-1);
  // Keeping its place in the world may have left an odd scale from the old parent.
  GetRect().SetScale(1);
  if (greeting == Greeting::Yes) Greet(*slot);
}

void CardMatchController::GiveUpSlot() {
  // The slot is emptied as it is read, so a card that was given up when played isn't counted off
  // again when it is destroyed.
  if (const Ref<CardSlot> slot = std::exchange(_slot, {})) slot->CountCard(-1);
}

void CardMatchController::Greet(CardSlot& slot) const {
  if (CDSubject().GetCardType() != CardType::Friend) return;
  slot.AnimateCardEntered(GetService<CardManager>()->GetOwnerColor(CDSubject().GetOwner(), true));
}

// Puts out the room's light, but neither clears _slot nor counts the card off; SetSlotParent and
// GiveUpSlot do that.
CardSlot* CardMatchController::LeaveSlot() {
  // Its data may name the next one already, and no longer be a friend's.
  CardSlot* slot = _slot.Get();
  if (!slot || slot->GetCardSlotData().location_type != CardLocationType::InTrack) return nullptr;
  auto others = GetService<CardManager>()->GetFriendCardsInSlotId(slot->GetCardSlotData().id);
  // The card's own data may still name this room. Another friend there keeps the light on.
  std::erase(others, &CDSubject());
  if (others.empty()) slot->AnimateCardLeft();
  return slot;
}

void CardMatchController::UpdateAnchors(bool instantaneous) {
  // This way sets the place at once and leaves a running movement alone; the other replaces it.
  if (instantaneous) return GetRect().FillParent();
  constexpr Seconds kTime = 0.33;
  SetMovement(Sequence(this)
                  .Append(AnchorsTo(*this, {0, 0}, {1, 1}, kTime))
                  .Join(OffsetsTo(*this, {0, 0}, {0, 0}, kTime)));
}

void CardMatchController::SetMovement(const Sequence& movement) {
  // The new movement is in place before the old one stops, so whatever that stop sets off finds
  // the new one.
  const Tween before = std::exchange(_movement, movement);
  before.Stop();
  const auto* root = Get<UiRoot>();
  // A card with a layer of its own, such as one just dragged, keeps it for the glide. The end of
  // the movement takes either layer away.
  if (root && !root->OverridesSorting()) SetExpandedSortOrder("MovingCard");
  movement.OnComplete([this] { SetExpandedSortOrder({}); });
}

Sequence CardMatchController::MoveToSlot() {
  // A normal view that was hidden comes back for the glide, unless the board view stands in for
  // it.
  if (!IsOnBoard()) SetVisibility(true);
  // A card that was dropped right beside its place still has to grow and straighten.
  constexpr Seconds kShortest = 0.12;
  // At 500 units a second, 250 units take 0.5 s; 20 units would take 0.04 s, and are raised to
  // 0.12.
  const Seconds time =
      std::max<Seconds>(GetRect().AnchoredPosition().Length() / _moveSpeed, kShortest);
  const Sequence glide = Sequence(this)
                             .Append(MoveTo(*this, {0, 0}, time))
                             .Join(ScaleTo(*this, 1, time))
                             .Join(RotateTo(*this, 0, time))
                             .Call([this] { Fade().SetAlpha(1); });
  SetMovement(glide);
  return glide;
}

void CardMatchController::Land() const {
  Tween(_flight).Complete();  // of a copy, as this card may be gone before that returns
}

void CardMatchController::ShakeHead() {
  const CardLocationType location = CDSubject().GetCardSlotLocationType();
  const bool inHand = location == CardLocationType::InInventoryPlayer0 ||
                      location == CardLocationType::InInventoryPlayer1;
  // A shake that still runs isn't started again, so pulls don't add up.
  if (!inHand || !normalView || IsShownLarge() || _headShake.Running()) return;
  // The view shakes, not the card, so the card's own position stays right for a glide.
  _headShake = PunchMove(normalView->GetRect(), {32, 0}, 0.4, 8);
}

// The spin is relative and makes three whole turns, so the card ends at the angle it began with.
// The scale starts from what the card has, so AnimatePortalIn shows it growing only after
// AnimatePortalOut has left it at 0. Neither goes through SetMovement, so StopMoving doesn't end
// them.
Sequence CardMatchController::Whirl(float toScale) {
  return Sequence(this)
      .Append(ScaleTo(*this, toScale, _portalTime))
      .Join(SpinTo(*this, -1080, _portalTime).Relative().Ease(Ease::InQuad));
}

Sequence CardMatchController::AnimatePortalOut() {
  return Whirl(0);
}

Sequence CardMatchController::AnimatePortalIn() {
  return Whirl(1);
}

// What happens to it.

void CardMatchController::AnimateApplyDamage(int32_t inNewHealth, bool inSelfInflicted) {
  // The new health is in the data and on the view before the show begins. Without a board view
  // only the data changes.
  CDSubject().SetHealth(inNewHealth);
  RefreshBoardView();
  if (cardViewBoard) cardViewBoard->AnimateApplyDamageHealthAbility(inSelfInflicted);
}

void CardMatchController::AnimateAddHealth(int32_t inNewHealth, bool inSelfInflicted,
                                           bool isBlooming) {
  CDSubject().SetHealth(inNewHealth);
  RefreshBoardView();
  if (cardViewBoard) cardViewBoard->AnimateAddHealthAbility(inSelfInflicted, isBlooming);
}

void CardMatchController::AnimateReduceCost(int32_t newCost) {
  CDSubject().AnimateReduceCost(newCost);
}

void CardMatchController::AnimateChangeOwner(PlayerId inNewOwner, Seconds inAnimationTime) {
  SetOwner(inNewOwner);
  // The room loses the old owner's light now, and gets the new one's when the animation is done.
  // It is kept for that callback, since _slot may have changed by then.
  const Ref<CardSlot> slot = LeaveSlot();
  if (!cardViewBoard) return;
  cardViewBoard->SetOwner(inNewOwner);
  cardViewBoard->AnimateChangeOwner(inAnimationTime).Call([this, slot] {
    // A friend that has moved to another room meanwhile doesn't light up this one.
    if (slot && slot->GetCardSlotData().id == CDSubject().GetCardSlotData().id) Greet(*slot);
  });
}

void CardMatchController::PlayPowerSFX() {
  if (CDSubject().GetCardType() != CardType::Power) return;
  GetService<AudioManagerService>()->PlaySfxPower(CDSubject().GetCardName());
}

void CardMatchController::PlayAbilityAnimation(const std::string& abilityName,
                                               const std::string& triggerName, int durationMs) {
  // Only a friend on the board has this animation; the effects below can start from any card.
  if (!IsOnBoard()) return;
  cardViewBoard->DoAbilityAnimation(abilityName, triggerName, AtLeastAMoment(durationMs));
}

void CardMatchController::PlayAbilityVFX(const std::string& abilityName,
                                         const std::string& triggerName, CardSlot& destSlot,
                                         int durationMs, size_t startAtIndex) {
  // The slot serves both as the room of the effect and, by its position, as the goal.
  PlayAbilityVFX(abilityName, triggerName, &destSlot, destSlot.GetRect().WorldPosition(),
                 durationMs, startAtIndex);
}

void CardMatchController::PlayAbilityVFX(const std::string& abilityName,
                                         const std::string& triggerName, CardSlot* destSlot,
                                         Vec3 destPos, int durationMs, size_t startAtIndex) {
  // The effect starts where the card is at this moment, even in the middle of a glide. Without a
  // board view there is no skin, and both names stay empty.
  GetService<AbilityEffects>()->Play(
      {.card = CDSubject().GetCardDbRecord(),
       .ability = abilityName,
       .trigger = triggerName,
       .skin = cardViewBoard ? cardViewBoard->CosmeticCanonicalName : "",
       .skinSet = cardViewBoard ? cardViewBoard->CosmeticNames.SetName : "",
       .from = GetRect().WorldPosition(),
       .to = destPos,
       .room = destSlot,
       .duration = AtLeastAMoment(durationMs)},
      startAtIndex);
}

void CardMatchController::DoDestroyAnimation(int durationMs) {
  const Seconds time = AtLeastAMoment(durationMs);
  // A card on its way out no longer takes touches, however long its show lasts.
  Fade().SetBlocksTouches(false);
  if (IsOnBoard()) {
    // The view calls Vanish through the function that SetupBoardView gave it. The room is left
    // already now, while the show still runs.
    cardViewBoard->DoDestroyAnimation(time);
    LeaveSlot();
  } else if (normalView && normalView->IsActive()) {
    ShakeMove(normalView->GetRect(), {1, 1, 1}, time).OnEnd(this, &CardMatchController::Vanish);
  } else {
    // Nothing of the card is seen, so there is no show to wait for.
    Vanish();
  }
}

void CardMatchController::DoRemoveAnimation(int durationMs, RemoveCardReason removeReason) {
  const Seconds time = AtLeastAMoment(durationMs);
  Fade().SetBlocksTouches(false);
  if (IsOnBoard()) {
    cardViewBoard->DoRemoveAnimation(time, removeReason);
    LeaveSlot();
    return;
  }
  if (!normalView || !normalView->IsActive()) return Vanish();

  const CardType type = CDSubject().GetCardType();
  const bool own = CDSubject().GetOwner() == GetService<Player>()->currentId;
  Template<> effect = own ? playerPowerUsedVFX : opponentPowerPlayedVFX;
  // The player's own friend gets no effect here, while an opponent's has one of its own; other
  // types keep the power's.
  if (type == CardType::Friend) effect = own ? Template<>() : opponentFriendPlayedVFX;
  // What a draft leaves over hasn't been played.
  const CardLocationType place = CDSubject().GetCardSlotLocationType();
  const bool isInDraft =
      place == CardLocationType::InDraftPlayer0 || place == CardLocationType::InDraftPlayer1;
  if (effect && type != CardType::Superpower && !isInDraft) {
    // It becomes a neighbour of the card, not its child, or it would be destroyed together with
    // it.
    Rect& puff = Instantiate(effect, GetObject().Parent()).GetRect();
    puff.SetWorldPosition(GetRect().WorldPosition());
    puff.SetScale(GetRect().Scale());
  }
  // Only the view shrinks; the whole card goes at the end of it.
  ScaleTo(normalView->GetRect(), 0, time)
      .Ease(Ease::InBack)
      .OnEnd(this, &CardMatchController::Vanish);
}

void CardMatchController::Vanish() {
  // Destroyed then gives up the slot, so the count needs no care here.
  GetObject().Destroy();
}
