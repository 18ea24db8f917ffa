#include "match/board/CardSlot.h"

#include <algorithm>

#include "cards/CardViewBoard.h"
#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/board/CardManager.h"
#include "match/board/TurnTracker.h"
#include "match/board/cards/CardDragDrop.h"
#include "match/board/cards/CardMatchController.h"
#include "match/board/dressing/BoardLabelSettings.h"
#include "match/hud/turn/Notification.h"
#include "net/NetworkedConnection.h"
#include "net/playback/Player.h"
#include "protocol/board/BoardLabels.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/MatchEvents.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "ui/binding/RollObservers.h"
#include "ui/binding/ValueElements.h"
#include "ui/text/TextAutoStyler.h"

BOOST_DESCRIBE_STRUCT(CardSlotIdentifiers, (), (location_type, location_index, track_id))
REGISTER_RECORD(CardSlotIdentifiers);
REGISTER_COMPONENT(CardSlot);

namespace {
constexpr int32_t kLastTrack = 3;
constexpr uint32_t kLineTargets = CardSlot::RowTarget | CardSlot::ColTarget;
constexpr Color kNoChanceColor{0.8f, 0.8f, 0.8f, 0.5f};
}  // namespace

void CardSlot::Enabled() {
  _cards = GetService<CardManager>();
  if (_cards) _cards->RegisterCardSlot(*this);
  Listen(&CardSlot::OnSetCardSlotSelectableCommand);
  Listen(&CardSlot::OnShowPercentages);
  Listen(&CardSlot::OnHidePercentages);
}

void CardSlot::Disabled() {
  if (_cards) _cards->UnregisterCardSlot(*this);
}

CardSlotIdentifiers CardSlot::GetUniqueIdentifiersFromCardSlotData(const CardSlotData& data) {
  return {data.location_type, data.location_index, data.track_id};
}

bool CardSlot::IsRoom() const {
  return _cardSlotData.location_type == CardLocationType::InTrack &&
         _cardSlotData.location_index != TrackLevelBusiness;
}

bool CardSlot::IsAmong(const std::vector<Ref<CardSlot>>& slots) const {
  return std::ranges::any_of(slots, [this](const auto& slot) { return slot.Get() == this; });
}

Object& CardSlot::LowerEffectRoot() const {
  return _lowerEffects ? *_lowerEffects : GetObject();
}

void CardSlot::NetworkInjectData(const CardSlotData& data) {
  const CardSlotIdentifiers place = GetUniqueIdentifiersFromCardSlotData(data);
  const bool isNew = !_hasData || place != uniqueIdentifiers;
  _cardSlotData = data;
  uniqueIdentifiers = place;
  _hasData = true;
  if (isNew && _cards && IsActiveAndEnabled()) _cards->RegisterCardSlot(*this);
  UpdateUi();
  injected.Raise(data);
}

void CardSlot::UpdateUi() {
  if (!HasLook()) return;
  slotHoverArea->SetEnabled(true);
  // The light comes from the Business line: to the Basement from above.
  if (_cardSlotData.location_index == TrackLevelBasement) _imageEnergizedOutline->SetFillOrigin(1);
  if (!HasChance()) return;
  const bool always = GetService<ShowBoardPercentService>()->ShowBoardPercent();
  always ? ShowFriendProbabilityText() : HideProbabilityText();
  if (auto* pips = GetObject().Find<PipValueIndicatorObserver>(Search::All)) {
    pips->SetRange(int(_cardSlotData.location_index), _cardSlotData.probability);
  }
  if (probabilityOverlay) {
    probabilityOverlay->SetAlpha(std::min(float(_cardSlotData.probability) / 100, 1.0f));
  }
}

bool CardSlot::HasChance() const {
  return _cardSlotData.probability >= 0 && _cardSlotData.location_index != TrackLevelPenthouse;
}

void CardSlot::ShowFriendProbabilityText() {
  if (!HasLook()) return;
  _textProbabilityFriend->SetEnabled(true);
  _textProbabilityFriend->SetText(
      HasChance() ? fmt::format("{}<size=60%>%</size>", _cardSlotData.probability) : "");
  if (!HasChance()) _textProbabilityFriend->SetColor(kNoChanceColor);
  if (_probabilityBacking) _probabilityBacking->SetEnabled(HasChance());
}

void CardSlot::HideProbabilityText() {
  if (!HasLook() || GetService<ShowBoardPercentService>()->ShowBoardPercent()) return;
  _textProbabilityFriend->SetEnabled(false);
  if (_probabilityBacking) _probabilityBacking->SetEnabled(false);
  darkenLayer->SetActive(false);
}

// Taps and drops.

void CardSlot::OnSetCardSlotSelectableCommand(const SetCardSlotsSelectableCommand& command) {
  Selectable =
      _hasData && command.card_slots_data &&
      std::ranges::count(*command.card_slots_data, _cardSlotData.id, &CardSlotData::id) > 0;
}

void CardSlot::OnPointerClick(PointerEvent&) {
  if (!Selectable) return;
  GetService<NetworkedConnection>()->SendCommand(
      SelectSlotCommand{{.TurnIndex = GetService<TurnTracker>()->TurnIndex}, _cardSlotData.id});
}

void CardSlot::OnDrop(PointerEvent& event) {
  LogInfo("[TRACE] OnDrop {}", GetObject().Name());
  if (_cardSlotData.location_type != CardLocationType::InTrack || !event.dragged) return;
  auto* card = event.dragged->Get<CardDragDrop>();
  if (!card || !card->IsDragging()) return;

  // A drop that isn't used brings the card back when its drag ends.
  if (IsAmong(_cards->ClientDiscouragedSlots)) {
    DispatchEvent(CardDragDiscouragedCommand{});
  } else if (IsAmong(_cards->ClientDisabledSlots)) {
    card->SendCardDragCanceledCommand();
  } else {
    card->GetRect().SetWorldPosition(GetRect().WorldPosition());
    card->SendMoveCardToSlotCommand(*this);
    _cards->ExitCardAssistMode();
    event.Use();
  }
}

// What a dragged card would do.

void CardSlot::EnterAssistMode() {
  const auto& setting = *GetService<ShowBoardPercentService>();
  if (setting.ShowBoardPercentOnDrag() || setting.ShowBoardPercent()) ShowFriendProbabilityText();
}

void CardSlot::ExitAssistMode() {
  HideProbabilityText();
  VisualTargetingFlags = NoTarget;
  VisualPlayableFlags = eVisualPlayableFlags::None;
  HideAllBorders();
  ClearSlotOverlay();
}

void CardSlot::UpdateTargetedAreaVisualEffectFlags(uint32_t flags) {
  const bool inTrack = _cardSlotData.location_type == CardLocationType::InTrack;
  VisualTargetingFlags = inTrack ? flags : uint32_t(NoTarget);
}

void CardSlot::UpdatePlayableAreaVisualEffectFlags(eVisualPlayableFlags flags) {
  const bool inTrack = _cardSlotData.location_type == CardLocationType::InTrack;
  VisualPlayableFlags = inTrack ? flags : eVisualPlayableFlags::None;
}

void CardSlot::UpdatePlayableAreaVisuals(CardClass sourceClass) {
  if (!HasLook() || VisualPlayableFlags == eVisualPlayableFlags::None) return;
  const bool open = VisualPlayableFlags == eVisualPlayableFlags::ValidTarget;
  darkenLayer->SetActive(!open);
  lightenLayer->SetActive(open);
  if (!open) {
    _moveHighlight.Clear();
  } else if (Selectable && sourceClass == CardClassDistortion) {
    _moveHighlight.Show(*this, *_upperEffects, "VFX/FX_Distortion_Move_Highlight_UI");
  }
}

void CardSlot::ClearSlotOverlay() {
  if (!HasLook()) return;
  darkenLayer->SetActive(false);
  lightenLayer->SetActive(false);
  _moveHighlight.Clear();
}

void CardSlot::DoInitialAssistModeVisualUpdate() {
  if (std::exchange(pointerHasEntered, false)) {
    UpdateTargetedAreaVisuals();
    _cards->ShowAffectedCardsForSlot(_cardSlotData.id);
  }
  if (VisualTargetingFlags != NoTarget) UpdateSlotBorders();
  UpdatePlayableAreaVisuals();
}

void CardSlot::OnPointerEnter(PointerEvent&) {
  if (!HasLook() || !_cards) return;
  pointerHasEntered = true;
  UpdateTargetedAreaVisuals();
  _cards->ShowAffectedCardsForSlot(_cardSlotData.id);
}

void CardSlot::OnPointerExit(PointerEvent&) {
  if (!HasLook() || !_cards) return;
  pointerHasEntered = false;
  UpdateSlotBorders();
  if (VisualTargetingFlags & SingularTarget) HideAllBorders();
  for (CardSlot* slot : TargetedLine()) slot->HideAllBorders();
  _cards->ResetAffectedCardsForSlot();
}

void CardSlot::UpdateTargetedAreaVisuals() {
  if (VisualTargetingFlags == NoTarget) {
    HideAllBorders();
  } else if (VisualTargetingFlags & SingularTarget) {
    if (VisualPlayableFlags == eVisualPlayableFlags::ValidTarget) ShowBorder();
  } else {
    UpdateRowColTargets();
    UpdateSlotBorders();
  }
}

void CardSlot::UpdateSlotBorders() {
  if (VisualTargetingFlags & (SingularTarget | kLineTargets)) return;
  if (!(VisualTargetingFlags & BottomLeftValidLocation)) return HideAllBorders();
  // From its lower left room on, one border frames the whole block.
  const auto isLastCorner = [](const CardSlot& slot) {
    return slot.VisualTargetingFlags & TopRightValidLocation;
  };
  for (const CardSlot* slot : _cards->GetSlotsWhere(isLastCorner)) {
    const Vec3 corner = GetRect().ToLocal(slot->GetRect().WorldCorners()[2]);
    const Box own = GetRect().LocalBox();
    ShowBorder({(corner.x - own.x) / own.width, (corner.y - own.y) / own.height});
  }
}

std::vector<CardSlot*> CardSlot::TargetedLine() const {
  if (!(VisualTargetingFlags & kLineTargets)) return {};
  constexpr auto kReport = CardManager::Report::Yes;
  auto line = VisualTargetingFlags & ColTarget
                  ? _cards->GetCardsInColumn(_cardSlotData.track_id, kReport)
                  : _cards->GetCardsInRow(_cardSlotData.location_index, kReport);
  // The places of a hand have levels and tracks too.
  std::erase_if(line, [](const CardSlot* slot) { return !slot->IsRoom(); });
  return line;
}

void CardSlot::UpdateRowColTargets() {
  const bool column = VisualTargetingFlags & ColTarget;
  CardSlot* first = nullptr;
  bool whole = false;
  for (CardSlot* slot : TargetedLine()) {
    const CardSlotData& data = slot->GetCardSlotData();
    if (column ? data.location_index == TrackLevelBasement : data.track_id == 0) first = slot;
    whole |= column ? data.location_index == TrackLevelPenthouse : data.track_id == kLastTrack;
  }
  if (first && whole) first->ShowBorder(column ? Vec2{1, _lineSpan.y} : Vec2{_lineSpan.x, 1});
}

void CardSlot::ShowBorder(Vec2 span) {
  if (!HasLook()) return;
  _select->SetAnchors({0, 0}, span);
  _select->GetObject().SetActive(true);
}

void CardSlot::HideAllBorders() {
  if (HasLook()) _select->GetObject().SetActive(false);
}

void CardSlot::UpdateCardAffectedVisuals(bool positive) {
  if (!HasLook()) return;
  (positive ? _buffed : _hit)->SetActive(true);
  // Who is concerned stands out of the dark.
  _shade->SetActive(false);
}

void CardSlot::ResetCardAffectVisual() {
  if (!HasLook()) return;
  _buffed->SetActive(false);
  _hit->SetActive(false);
  _shade->SetActive(true);
}

// The night.

void CardSlot::PlayCardSlotAnimation(AnimCardSlot animation, Seconds duration) {
  if (animation == AnimCardSlotEnergizeOn) AnimateEnergizeOn(duration);
  if (animation == AnimCardSlotEnergizeOff) AnimateEnergizeOff();
  if (animation == AnimCardSlotEnergizeSuspended) AnimateEnergizeSuspended(duration);
}

void CardSlot::AnimateEnergizeOn(Seconds duration) {
  if (!HasLook()) return;
  using enum CardSlotEnergized::EnergizingTarget;
  auto target = EmptySlot;
  for (const CardDataSubject* card : _cards->GetFriendCardsInSlotId(_cardSlotData.id)) {
    target = card->GetOwner() == GetService<Player>()->currentId ? Ally : Enemy;
  }
  Graphic& flash = *_imageEnergizedOutlineAndInterior;
  // The server tells of each room twice: alone, and in a list.
  if (!flash.IsEnabled()) DispatchEvent(CardSlotEnergized{{}, GetRect(), target});
  // No roll lands on a room that was overridden, yet it is lit.
  SetEnergized(true);

  StopTweens(flash);
  flash.SetEnabled(true);
  flash.SetAlpha(0);
  Sequence(flash)
      .CallAt(duration, [&flash] { flash.SetAlpha(1); })
      .Insert(duration + 0.3, FadeTo(flash, 0, 0.35))
      .OnComplete([&flash] { flash.SetEnabled(false); });
}

void CardSlot::AnimateEnergizeSuspended(Seconds duration) {
  if (!HasLook()) return;
  Image& outline = ShowOutline(0.3f);
  const Sequence creep = Sequence(outline).Append(FillTo(outline, 1, duration).From(0));
  for (const CardDataSubject* card : _cards->GetFriendCardsInSlotId(_cardSlotData.id)) {
    creep.CallAt(0.8 * duration, [view = Ref(card->MatchController()->BoardView())] {
      if (view) view->AnimateActivationSuspended();
    });
  }
}

void CardSlot::AnimateEnergizeOff() {
  if (!HasLook()) return;
  ShowOutline(0).SetEnabled(false);
  SetEnergized(false);
}

void CardSlot::AnimateShowRoll(bool energized) {
  if (!HasLook()) return;
  SetEnergized(energized);
  if (!energized) return;
  Image& outline = ShowOutline(1);
  Sequence(outline).CallAt(0.03, [&outline] { outline.SetAlpha(0); }).CallAt(0.06, [&outline] {
    outline.SetAlpha(1);
  });
}

Image& CardSlot::ShowOutline(float alpha) {
  Image& outline = *_imageEnergizedOutline;
  StopTweens(outline);
  outline.SetEnabled(true);
  outline.SetAlpha(alpha);
  outline.SetFillAmount(1);
  return outline;
}

void CardSlot::SetEnergized(bool energized) {
  dataSubject->Set(BoolDataElement(energized), "Energized");
  if (!_probabilityBacking) return;
  _probabilityBacking->SetColor(energized ? _probabilityBackingEnergizingColor
                                          : _probabilityBackingColor);
}

bool CardSlot::Energized() const {
  const auto energized = dataSubject ? dataSubject->Get<BoolDataElement>("Energized") : nullptr;
  return energized && energized->Value();
}

void CardSlot::AnimateFrozenOn() {
  // The effect hangs from the Penthouse over the whole column.
  if (!HasLook() || _cardSlotData.location_index != TrackLevelPenthouse) return;
  Notification::PlayStatusEffectText(*this, GetObject(),
                                     TextAutoStyler::GetStatusText("suspended"));
  _frozen.Show(*this, *GetObject().Parent(), "VFX/FX_Distortion_FreezeBusiness_UI");
}

void CardSlot::AnimateFrozenOff() {
  _frozen.Clear();
}

void CardSlot::AnimateFinancialTargetOn() {
  if (HasLook()) _financialTarget.Show(*this, LowerEffectRoot(), "VFX/FX_Distortion_Result_Box_UI");
}

void CardSlot::AnimateFinancialTargetOff() {
  _financialTarget.Clear();
}

// Whose friend lives here.

void CardSlot::AnimateCardEntered(Color ownerColor) {
  if (!HasLook()) return;
  Graphic& ground = *_imageOwnerBackground;
  StopTweens(ground);
  ground.SetEnabled(true);
  ground.SetColor(ownerColor);
  FadeTo(ground, 1, 0.8).From(0).Ease(Ease::OutBounce);
}

void CardSlot::AnimateCardLeft() {
  if (!HasLook()) return;
  Graphic& ground = *_imageOwnerBackground;
  StopTweens(ground);
  Sequence(ground)
      .Append(FadeTo(ground, 0.5f, 0.2).Ease(Ease::Flash, 2))
      .Append(FadeTo(ground, 0, 1.8))
      .OnComplete([&ground] { ground.SetEnabled(false); });
}
