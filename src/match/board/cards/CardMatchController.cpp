#include "match/board/cards/CardMatchController.h"

#include "cards/CardViewBoard.h"
#include "cards/card/CardExpandedView.h"
#include "cards/card/CardRegularView.h"
#include "cards/card/TooltipAnchor.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Clip.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/UiRoot.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardDragDrop.h"
#include "match/board/effects/AbilityEffects.h"
#include "net/playback/Player.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/Turns.h"
#include "ui/binding/ImageObservers.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(CardMatchController);
REGISTER_COMPONENT(CardCostElement);

namespace {

/// Long enough for an end to be seen as one.
Seconds AtLeastAMoment(int durationMs) {
  return std::max(durationMs, 30) / 1000.0;
}

}  // namespace

void CardMatchController::Created() {
  GlowOverrideState.OnChanged = [this] { EvaluateGlow(); };
  SelectableOverrideState.OnChanged = [this] { EvaluateSelectable(); };
  DraggableOverrideState.OnChanged = [this] { EvaluateDraggable(); };
  Listen(&CardMatchController::OnDragBegin);
  Listen(&CardMatchController::OnSlotsSelectable);
  Listen(&CardMatchController::OnPhase);
  Listen(&CardMatchController::OnMove);
  Listen(&CardMatchController::OnPlayed);
  Listen(&CardMatchController::OnDragCanceled);
  Listen(&CardMatchController::OnVisibility);
}

CardDataSubject& CardMatchController::CDSubject() const {
  return *Get<CardDataSubject>();
}

CardDragDrop* CardMatchController::DragDrop() const {
  return Get<CardDragDrop>();
}

GroupFade& CardMatchController::Fade() const {
  return GetObject().GetOrAdd<GroupFade>();
}

bool CardMatchController::IsOnBoard() const {
  return cardViewBoard && cardViewBoard->IsActiveAndEnabled();
}

// What the server says.

bool CardMatchController::Flag(std::string_view tag) const {
  const auto element = CDSubject().Get<BoolDataElement>(tag);
  return element && element->Value();
}

int32_t CardMatchController::Number(std::string_view tag) const {
  const auto element = CDSubject().Get<IntDataElement>(tag);
  return element ? element->Value() : 0;
}

CardInteractionState CardMatchController::InteractionState() const {
  return {Flag("IsDraggable"), Flag("IsSelectable"), Flag("IsPlayable")};
}

CardData CardMatchController::GenerateCardData() const {
  const CardDataSubject& card = CDSubject();
  const CardData& parsed = card.CardDataElement()->CardData();
  return {
      .id = card.GetCardId(),
      .card_db_record = parsed.card_db_record,
      .card_slot = card.GetCardSlotData(),
      .owner_id = parsed.owner_id,
      .current_health = card.GetHealth(),
      .InteractionState = InteractionState(),
      .is_limited = Flag("DailyIsLimited"),
      .is_glitched = IsGlitched(),
      .is_fractured = IsFractured(),
      .has_been_triggered = Flag("DailyIsTriggered"),
      .bloomify_count = Number("BloomCount"),
      .draft_pair = Number("DraftPair"),
      .Cosmetic =
          GetService<CosmeticDatabaseService>()->GetCosmeticById(parsed.Cosmetic.CosmeticId).Record,
      .CardFXLevel = parsed.CardFXLevel};
}

void CardMatchController::SetMatchStateValues(const CardData& data) {
  SetGlitched(data.is_glitched, UpdateBoard::No);
  SetFractured(data.is_fractured, UpdateBoard::No);
  SetBloomifyCount(data.bloomify_count, UpdateBoard::No);
  SetDailyLimit(data.is_limited, data.has_been_triggered, UpdateBoard::No);
  SetIsPlayable(data.InteractionState.IsPlayable);
  SetIsDraggable(data.InteractionState.IsDraggable);
  SetIsSelectable(data.InteractionState.IsSelectable);
  CDSubject().Set(IntDataElement(data.draft_pair), "DraftPair");
}

void CardMatchController::SetGlitched(bool glitched, UpdateBoard update) {
  CDSubject().Set(BoolDataElement(glitched), "IsGlitched");
  if (update == UpdateBoard::Yes) RefreshBoardView();
}

void CardMatchController::SetFractured(bool fractured, UpdateBoard update) {
  CDSubject().Set(BoolDataElement(fractured), "IsFractured");
  if (update == UpdateBoard::Yes) RefreshBoardView();
}

void CardMatchController::SetBloomifyCount(int32_t bloomifyCount, UpdateBoard update) {
  CDSubject().Set(IntDataElement(bloomifyCount), "BloomCount");
  if (update == UpdateBoard::Yes) RefreshBoardView();
}

void CardMatchController::SetDailyLimit(bool isLimited, bool hasBeenTriggered, UpdateBoard update) {
  CDSubject().Set(BoolDataElement(isLimited), "DailyIsLimited");
  CDSubject().Set(BoolDataElement(hasBeenTriggered), "DailyIsTriggered");
  if (update == UpdateBoard::Yes) RefreshBoardView();
}

void CardMatchController::SetIsPlayable(bool playable) {
  CDSubject().Set(BoolDataElement(playable), "IsPlayable");
  EvaluateGlow();
}

void CardMatchController::SetIsDraggable(bool draggable) {
  CDSubject().Set(BoolDataElement(draggable), "IsDraggable");
  EvaluateDraggable();
}

void CardMatchController::SetIsSelectable(bool selectable) {
  CDSubject().Set(BoolDataElement(selectable), "IsSelectable");
  EvaluateSelectable();
}

void CardMatchController::SetOwner(PlayerId newOwner) {
  CDSubject().SetOwner(newOwner);
}

// Lit, draggable, selectable.

void CardMatchController::EvaluateStates() {
  EvaluateDraggable();
  EvaluateGlow();
  EvaluateSelectable();
}

void CardMatchController::EvaluateDraggable() {
  if (auto* drag = DragDrop()) {
    drag->SetIsDraggable(DraggableOverrideState.Value().value_or(Flag("IsDraggable")));
  }
}

void CardMatchController::EvaluateSelectable() {
  if (auto* drag = DragDrop()) {
    drag->SetIsSelectable(SelectableOverrideState.Value().value_or(Flag("IsSelectable")));
  }
}

void CardMatchController::EvaluateGlow() {
  const PlayerId self = GetService<Player>()->currentId;
  const CardLocationType location = CDSubject().GetCardSlotLocationType();
  const bool inOwnHand =
      (self == PlayerId::P0 && location == CardLocationType::InInventoryPlayer0) ||
      (self == PlayerId::P1 && location == CardLocationType::InInventoryPlayer1);
  auto* view = inOwnHand ? Find<CardRegularView>() : nullptr;
  if (!view) return;
  const bool lit = GlowOverrideState.Value().value_or(Flag("IsPlayable"));
  view->ToggleDarken(!lit);
  view->ToggleSelected(lit);
}

void CardMatchController::SetGlowOverrideState(Component& context, bool state, int priority) {
  GlowOverrideState.Add({context, state, priority});
}

void CardMatchController::SetDraggableOverrideState(Component& context, bool state, int priority) {
  DraggableOverrideState.Add({context, state, priority});
}

void CardMatchController::RemoveOverrideStates(const Component& context) {
  DraggableOverrideState.RemoveWithContext(context);
  RemoveGlowOverrideState(context);
}

void CardMatchController::RemoveGlowOverrideState(const Component& context) {
  GlowOverrideState.RemoveWithContext(context);
}

void CardMatchController::StandBack() {
  SetGlowOverrideState(*this, false, 0);
  SetDraggableOverrideState(*this, false, 0);
}

void CardMatchController::OnDragBegin(const CardDragBeginCommand& event) {
  if (event.card_id != CDSubject().GetCardId()) StandBack();
}

void CardMatchController::OnSlotsSelectable(const SetCardSlotsSelectableCommand& command) {
  command.card_slots_data ? StandBack() : RemoveOverrideStates(*this);
}

void CardMatchController::OnPhase(const SetMatchPhaseCommand& command) {
  if (command.CurrentPlayerId == CDSubject().GetOwner()) RemoveOverrideStates(*this);
}

void CardMatchController::OnMove(const MoveCardCommand& command) {
  // The server has sent a card back.
  if (command.slot_id == command.origin_slot_id) RemoveOverrideStates(*this);
}

void CardMatchController::OnPlayed(const ScheduledCommand<AnimatePlayedCard>& command) {
  if (command->card_id == CDSubject().GetCardId()) RemoveGlowOverrideState(*this);
}

void CardMatchController::OnDragCanceled(const CardDragCanceledCommand&) {
  RemoveOverrideStates(*this);
}

void CardMatchController::OnVisibility(const SetCardVisibilityCommand& command) {
  if (command.CardEntityId == CDSubject().GetCardId()) SetVisibility(command.Visible);
}

// Its look.

void CardMatchController::UpdateUI() {
  EvaluateStates();
  UpdateAnchors(true);
  if (cardViewBoard && cardViewBoard->GetObject().IsActive()) RefreshBoardView();
}

void CardMatchController::RefreshBoardView() {
  if (cardViewBoard) cardViewBoard->UpdateUI(GenerateCardData());
}

void CardMatchController::SetupBoardView() {
  if (!cardViewBoard) return;
  cardViewBoard->GetObject().SetActive(true);
  SetVisibility(false);
  cardViewBoard->OnDestroyAction = [this] { Vanish(); };
  cardViewBoard->IsWoundedFunction = [this] { return CDSubject().IsWounded(); };
  RefreshBoardView();
  cardViewBoard->WhenReady(
      [this] { cardViewBoard->AnimateSpawn(CDSubject().CardDataElement()->CardFXLevel()); });
}

void CardMatchController::SetVisibility(bool visible) {
  if (normalView) normalView->SetActive(visible);
}

void CardMatchController::HideAllButSprite() {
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

void CardMatchController::ReplaceView(const Template<>& view) {
  if (normalView) normalView->Discard();
  normalView = Instantiate(view, *this);
}

void CardMatchController::SetExpandedSortOrder(int order) {
  auto* root = Get<UiRoot>();
  if (!root) return;
  root->SetOverrideSorting(order > 0);
  root->SetOrder(order);
}

// Its place.

void CardMatchController::SetSlotParent(CardSlot* slot, Greeting greeting) {
  if (!slot || !slot->parentForCard) {
    return LogError("Attempting to parent to null slot: {}", GetObject().Name());
  }
  LeaveSlot();
  CDSubject().SetCardSlotData(slot->GetCardSlotData());
  // The hand brings a slot out for its first card, and puts it away after the last.
  const Ref<CardSlot> before = std::exchange(_slot, slot);
  slot->CountCard(1);
  GetObject().SetParent(&slot->parentForCard->GetObject(), Keep::World);
  if (before) before->CountCard(-1);
  GetRect().SetScale(1);
  if (greeting == Greeting::Yes) Greet(*slot);
}

void CardMatchController::GiveUpSlot() {
  if (const Ref<CardSlot> slot = std::exchange(_slot, {})) slot->CountCard(-1);
}

void CardMatchController::Greet(CardSlot& slot) const {
  if (CDSubject().GetCardType() != CardType::Friend) return;
  slot.AnimateCardEntered(GetService<CardManager>()->GetOwnerColor(CDSubject().GetOwner(), true));
}

CardSlot* CardMatchController::LeaveSlot() {
  const CardDataSubject& card = CDSubject();
  if (card.GetCardType() != CardType::Friend) return nullptr;
  const auto& cards = *GetService<CardManager>();
  CardSlot* slot = cards.GetMatchingCardSlot(card.GetCardSlotData());
  if (!slot || slot->GetCardSlotData().location_type != CardLocationType::InTrack) return nullptr;
  auto others = cards.GetFriendCardsInSlotId(slot->GetCardSlotData().id);
  std::erase(others, &card);
  if (others.empty()) slot->AnimateCardLeft();
  return slot;
}

void CardMatchController::UpdateAnchors(bool instantaneous) {
  if (instantaneous) return GetRect().FillParent();
  constexpr Seconds kTime = 0.33;
  SetMovement(Sequence(this)
                  .Append(AnchorsTo(*this, {0, 0}, {1, 1}, kTime))
                  .Join(OffsetsTo(*this, {0, 0}, {0, 0}, kTime)));
}

void CardMatchController::SetMovement(const Sequence& movement) {
  const Tween before = std::exchange(_movement, movement);
  before.Stop();
  const auto* root = Get<UiRoot>();
  if (root && !root->OverridesSorting()) SetExpandedSortOrder(_movingSortOrder);
  movement.OnComplete([this] { SetExpandedSortOrder(0); });
}

Sequence CardMatchController::MoveToSlot() {
  if (!IsOnBoard()) SetVisibility(true);
  // A card that was dropped right beside its place still has to grow and straighten.
  constexpr Seconds kShortest = 0.12;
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

void CardMatchController::ShakeHead() {
  const CardLocationType location = CDSubject().GetCardSlotLocationType();
  const bool inHand = location == CardLocationType::InInventoryPlayer0 ||
                      location == CardLocationType::InInventoryPlayer1;
  const auto* large = Find<TooltipAnchor>();
  if (!inHand || !normalView || (large && large->IsEnabled()) || _headShake.Running()) return;
  _headShake = PunchMove(normalView->GetRect(), {32, 0}, 0.4, 8);
}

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
  const Ref<CardSlot> slot = LeaveSlot();
  if (!cardViewBoard) return;
  cardViewBoard->SetOwner(inNewOwner);
  cardViewBoard->AnimateChangeOwner(inAnimationTime).Call([this, slot] {
    if (slot && slot->GetCardSlotData().id == CDSubject().GetCardSlotData().id) Greet(*slot);
  });
}

void CardMatchController::PlayPowerSFX() {
  if (CDSubject().GetCardType() != CardType::Power) return;
  GetService<AudioManagerService>()->PlaySfxPower(CDSubject().GetCardName());
}

void CardMatchController::PlayAbilityAnimation(const std::string& abilityName,
                                               const std::string& triggerName, int durationMs) {
  if (!IsOnBoard()) return;
  cardViewBoard->DoAbilityAnimation(abilityName, triggerName, AtLeastAMoment(durationMs));
}

void CardMatchController::PlayAbilityVFX(const std::string& abilityName,
                                         const std::string& triggerName, CardSlot& destSlot,
                                         int durationMs, size_t startAtIndex) {
  GetService<AbilityEffects>()->Play(
      {.card = CDSubject().GetCardDbRecord(),
       .ability = abilityName,
       .trigger = triggerName,
       .skin = cardViewBoard ? cardViewBoard->CosmeticCanonicalName : "",
       .skinSet = cardViewBoard ? cardViewBoard->CosmeticNames.SetName : "",
       .from = GetRect().WorldPosition(),
       .to = destSlot,
       .duration = AtLeastAMoment(durationMs)},
      startAtIndex);
}

void CardMatchController::DoDestroyAnimation(int durationMs) {
  const Seconds time = AtLeastAMoment(durationMs);
  Fade().SetBlocksTouches(false);
  if (IsOnBoard()) {
    cardViewBoard->DoDestroyAnimation(time);
    LeaveSlot();
  } else if (normalView && normalView->IsActive()) {
    ShakeMove(normalView->GetRect(), {3, 3, 0}, time).OnEnd(this, &CardMatchController::Vanish);
  } else {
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
  if (type == CardType::Friend) effect = own ? Template<>() : opponentFriendPlayedVFX;
  if (effect && type != CardType::Superpower) {
    Rect& puff = Instantiate(effect, GetObject().Parent()).GetRect();
    puff.SetWorldPosition(GetRect().WorldPosition());
    puff.SetScale(GetRect().Scale());
  }
  ScaleTo(normalView->GetRect(), 0, time)
      .Ease(Ease::InBack)
      .OnEnd(this, &CardMatchController::Vanish);
}

void CardMatchController::Vanish() {
  GetObject().Destroy();
}
