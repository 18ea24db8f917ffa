/*
 * Draws a room of the house: its chance, the marks for a dragged card, the light of the night's
 * roll and its owner's colour. The `CardManager` sets the flags inherited from `CardSlot`, and the
 * drawing methods read them. Since the finger may arrive before or after the server's answers,
 * both `OnPointerEnter` and `DoInitialAssistModeVisualUpdate` can lead to `ShowAim`. Whether the
 * room is lit is kept in `dataSubject`, and the outline's animations share one image, which
 * `ShowOutline` resets before each use.
 */
#include "match/board/RoomSlot.h"

#include "cards/CardViewBoard.h"
#include "core/GameEventDispatcher.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/board/CardManager.h"
#include "match/board/cards/CardMatchController.h"
#include "match/board/dressing/BoardLabelSettings.h"
#include "match/hud/turn/Notification.h"
#include "net/playback/Player.h"
#include "protocol/match/MatchEvents.h"
#include "ui/binding/RollObservers.h"
#include "ui/binding/ValueElements.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(RoomSlot);

namespace {
// Tracks are counted from 0, so a full row ends at this one.
constexpr int32_t kLastTrack = 3;
constexpr uint32_t kLineTargets = CardSlot::RowTarget | CardSlot::ColTarget;
constexpr Color kNoChanceColor{0.8f, 0.8f, 0.8f, 0.5f};

/// Its own clips make it come and go.
void ShowLayer(Object& layer, bool shown) {
  // Hiding doesn't deactivate the layer, as that would cut off the clip that fades it out. A layer
  // that isn't active in the hierarchy has its animator left alone.
  if (shown) layer.SetActive(true);
  if (layer.IsActiveInHierarchy()) layer.Get<Animator>()->Set("Shown", shown);
}
}  // namespace

void RoomSlot::UpdateUi() {
  slotHoverArea->SetEnabled(true);
  // The light comes from the Business line: to the Basement from above.
  if (GetCardSlotData().location_index == TrackLevelBasement) {
    _imageEnergizedOutline->SetFillOrigin(1);
  }
  // A room without a chance leaves its text, pips and overlay untouched.
  if (!HasChance()) return;
  const bool always = GetService<ShowBoardPercentService>()->ShowBoardPercent();
  always ? ShowFriendProbabilityText() : HideProbabilityText();
  if (auto* pips = GetObject().Find<PipValueIndicatorObserver>(Search::All)) {
    pips->SetRange(int(GetCardSlotData().location_index), GetCardSlotData().probability);
  }
  // A probability of 45 gives an alpha of 0.45, and 120 is held at 1.
  probabilityOverlay->SetAlpha(std::min(float(GetCardSlotData().probability) / 100, 1.0f));
}

bool RoomSlot::HasChance() const {
  // Zero is still a chance and is shown as such; a negative probability means there is none.
  return GetCardSlotData().probability >= 0 &&
         GetCardSlotData().location_index != TrackLevelPenthouse;
}

void RoomSlot::ShowFriendProbabilityText() {
  if (!HasData()) return;
  _textProbabilityFriend->SetEnabled(true);
  _textProbabilityFriend->SetText(
      HasChance() ? fmt::format("{}<size=60%>%</size>", GetCardSlotData().probability) : "");
  if (!HasChance()) _textProbabilityFriend->SetColor(kNoChanceColor);
  if (_probabilityBacking) _probabilityBacking->SetEnabled(HasChance());
}

void RoomSlot::HideProbabilityText() {
  // When the setting shows chances permanently, nothing here changes, not even the dark layer.
  // `ClearSlotOverlay` takes that away at the end of a drag.
  if (GetService<ShowBoardPercentService>()->ShowBoardPercent()) return;
  _textProbabilityFriend->SetEnabled(false);
  if (_probabilityBacking) _probabilityBacking->SetEnabled(false);
  ShowLayer(*darkenLayer, false);
}

// What a dragged card would do.

void RoomSlot::UpdatePlayableAreaVisuals(CardClass sourceClass) {
  // There is no verdict on this room yet, so its layers stay as they are.
  if (VisualPlayableFlags == eVisualPlayableFlags::None) return;
  const bool open = VisualPlayableFlags == eVisualPlayableFlags::ValidTarget;
  ShowLayer(*darkenLayer, !open);
  ShowLayer(*lightenLayer, open);
  if (!open) {
    _moveHighlight.Clear();
  } else if (Selectable && sourceClass == CardClassDistortion) {
    // The common redraw passes no class and so doesn't start this effect, but it doesn't clear it
    // from an open room either.
    _moveHighlight.Show(*this, *_upperEffects, "VFX/FX_Distortion_Move_Highlight_UI");
  }
}

void RoomSlot::ClearSlotOverlay() {
  ShowLayer(*darkenLayer, false);
  ShowLayer(*lightenLayer, false);
  _moveHighlight.Clear();
}

void RoomSlot::DoInitialAssistModeVisualUpdate() {
  // The finger may have come in before the answers, when `OnPointerEnter` had nothing to show;
  // this catches up.
  if (_finger && IsAimedAtBy(*_finger)) ShowAim();
  // The frame around a block shows wherever the finger is, while single and line targets return
  // early in `UpdateSlotBorders` and wait for the finger.
  if (VisualTargetingFlags != NoTarget) UpdateSlotBorders();
  UpdatePlayableAreaVisuals();
}

bool RoomSlot::IsAimedAtBy(const PointerEvent& finger) const {
  const CardDataSubject* carried = _cards->GetCardWhere(CardManager::IsDragging);
  // While a card is carried, just the finger that drags it counts. With none carried, any finger
  // may aim.
  return !carried || finger.dragged.Get() == &carried->GetObject();
}

void RoomSlot::OnPointerEnter(PointerEvent& event) {
  if (!_cards || !IsAimedAtBy(event)) return;
  // Kept even if nothing can be shown yet, for the later redraw and so that `OnPointerExit` can
  // tell this finger from another.
  _finger = event.Keep();
  if (VisualPlayableFlags != eVisualPlayableFlags::None) ShowAim();
}

void RoomSlot::ShowAim() {
  UpdateTargetedAreaVisuals();
  _cards->ShowAffectedCardsForSlot(GetCardSlotData().id);
}

void RoomSlot::OnPointerExit(PointerEvent& event) {
  // Another finger leaving the room must not wipe the marks of the one that aims.
  if (!_cards || _finger.get() != &event) return;
  _finger = nullptr;
  // For a block this draws the frame again, so it outlasts the finger. Single and line targets
  // pass through unchanged and are hidden by the next two steps.
  UpdateSlotBorders();
  if (VisualTargetingFlags & SingularTarget) HideAllBorders();
  // A line's border hangs on its first room, which may not be this one, so the whole line is
  // cleared.
  for (RoomSlot* room : TargetedLine()) room->HideAllBorders();
  _cards->ResetAffectedCardsForSlot();
}

void RoomSlot::UpdateTargetedAreaVisuals() {
  if (VisualTargetingFlags == NoTarget) {
    HideAllBorders();
  } else if (VisualTargetingFlags & SingularTarget) {
    // A single target gets its border if the card may be played there; blocks and lines don't
    // check this.
    if (VisualPlayableFlags == eVisualPlayableFlags::ValidTarget) ShowBorder();
  } else {
    // Just one of these two draws: the first finds no rooms without a line flag, and the second
    // returns early with one.
    UpdateRowColTargets();
    UpdateSlotBorders();
  }
}

void RoomSlot::UpdateSlotBorders() {
  if (VisualTargetingFlags & (SingularTarget | kLineTargets)) return;
  // The other rooms of the block hide their own border, so that one frame is drawn and not
  // several.
  if (!(VisualTargetingFlags & BottomLeftValidLocation)) return HideAllBorders();
  // From its lower left room on, one border frames the whole block.
  const auto isLastCorner = [](const CardSlot& slot) {
    return slot.VisualTargetingFlags & TopRightValidLocation;
  };
  for (const CardSlot* slot : _cards->GetSlotsWhere(isLastCorner)) {
    // The far corner is measured in units of this room. With a local box that starts at (-50,
    // -25), 100 wide and 50 high, a corner at (150, 75) gives (200 / 100, 100 / 50), a span of 2
    // by 2.
    const Vec3 corner = GetRect().ToLocal(slot->GetRect().WorldCorners()[2]);
    const Box own = GetRect().LocalBox();
    ShowBorder({(corner.x - own.x) / own.width, (corner.y - own.y) / own.height});
  }
}

std::vector<RoomSlot*> RoomSlot::TargetedLine() const {
  if (!(VisualTargetingFlags & kLineTargets)) return {};
  constexpr auto kReport = CardManager::Report::Yes;
  // The column wins if both line flags are set.
  const auto line = VisualTargetingFlags & ColTarget
                        ? _cards->GetCardsInColumn(GetCardSlotData().track_id, kReport)
                        : _cards->GetCardsInRow(GetCardSlotData().location_index, kReport);
  // The places of a hand have levels and tracks too.
  std::vector<RoomSlot*> rooms;
  for (CardSlot* slot : line) {
    if (auto* room = dynamic_cast<RoomSlot*>(slot)) rooms.push_back(room);
  }
  return rooms;
}

void RoomSlot::UpdateRowColTargets() {
  const bool column = VisualTargetingFlags & ColTarget;
  // `first` is the room at the lower or left end, which carries the border; `whole` says that the
  // far end is there too. If either is missing, no border is drawn, since `_lineSpan` is a fixed
  // length for a full line.
  RoomSlot* first = nullptr;
  bool whole = false;
  for (RoomSlot* room : TargetedLine()) {
    const CardSlotData& data = room->GetCardSlotData();
    if (column ? data.location_index == TrackLevelBasement : data.track_id == 0) first = room;
    whole |= column ? data.location_index == TrackLevelPenthouse : data.track_id == kLastTrack;
  }
  if (first && whole) first->ShowBorder(column ? Vec2{1, _lineSpan.y} : Vec2{_lineSpan.x, 1});
}

void RoomSlot::ShowBorder(Vec2 span) {
  // Anchors are fractions of the room, so a span above 1 stretches the border over its neighbours.
  _select->SetAnchors({0, 0}, span);
  _select->GetObject().SetActive(true);
}

void RoomSlot::HideAllBorders() {
  _select->GetObject().SetActive(false);
}

void RoomSlot::UpdateCardAffectedVisuals(bool positive) {
  (positive ? _buffed : _hit)->SetActive(true);
  // A friend that the card would help or harm is seen clearly, even in a dark room.
  _shade->SetActive(false);
}

void RoomSlot::ResetCardAffectVisual() {
  _buffed->SetActive(false);
  _hit->SetActive(false);
  // The shade is the normal state and comes back in each room, whether or not it was marked.
  _shade->SetActive(true);
}

// The night.

void RoomSlot::AnimateEnergizeOn(Seconds duration) {
  using enum CardSlotEnergized::EnergizingTarget;
  // Stays `EmptySlot` if nobody lives here. With several friends, the last one decides.
  auto target = EmptySlot;
  for (const CardDataSubject* card : _cards->GetFriendCardsInSlotId(GetCardSlotData().id)) {
    target = card->GetOwner() == GetService<Player>()->currentId ? Ally : Enemy;
  }
  Graphic& flash = *_imageEnergizedOutlineAndInterior;
  // The server tells of each room twice: alone, and in a list.
  if (!flash.IsEnabled()) DispatchEvent(CardSlotEnergized{{}, GetRect(), target});
  // An ability can light a room on which no roll lands.
  SetEnergized(true);

  // The earlier run is stopped before the flash starts over, so two sequences don't drive the same
  // image.
  StopTweens(flash);
  flash.SetEnabled(true);
  flash.SetAlpha(0);
  // With a duration of 1 second the flash appears at 1, starts to fade at 1.3 and is gone and
  // disabled at 1.65.
  Sequence(flash)
      .CallAt(duration, [&flash] { flash.SetAlpha(1); })
      .Insert(duration + 0.3, FadeTo(flash, 0, 0.35))
      .OnComplete([&flash] { flash.SetEnabled(false); });
}

void RoomSlot::AnimateEnergizeSuspended(Seconds duration) {
  Image& outline = ShowOutline(0.3f);
  // The dim outline creeps from empty to full over the duration.
  const Sequence creep = Sequence(outline).Append(FillTo(outline, 1, duration).From(0));
  for (const CardDataSubject* card : _cards->GetFriendCardsInSlotId(GetCardSlotData().id)) {
    // With a duration of 2 seconds this comes at 1.6, just before the outline is full. The view is
    // held by `Ref` and checked, since it may be gone by then.
    creep.CallAt(0.8 * duration, [view = Ref(card->MatchController()->BoardView())] {
      if (view) view->AnimateActivationSuspended();
    });
  }
}

void RoomSlot::AnimateEnergizeOff() {
  // Going through `ShowOutline` first stops any tween that still runs on the outline.
  ShowOutline(0).SetEnabled(false);
  SetEnergized(false);
}

void RoomSlot::AnimateShowRoll(bool energized) {
  SetEnergized(energized);
  // A miss clears the state but leaves the outline as it is.
  if (!energized) return;
  Image& outline = ShowOutline(1);
  // One blink: lit at once, dark at 0.03 seconds, lit again at 0.06, and it stays lit.
  Sequence(outline).CallAt(0.03, [&outline] { outline.SetAlpha(0); }).CallAt(0.06, [&outline] {
    outline.SetAlpha(1);
  });
}

Image& RoomSlot::ShowOutline(float alpha) {
  Image& outline = *_imageEnergizedOutline;
  // A tween stopped midway leaves its alpha and fill where they were, so both are set anew.
  StopTweens(outline);
  outline.SetEnabled(true);
  outline.SetAlpha(alpha);
  outline.SetFillAmount(1);
  return outline;
}

void RoomSlot::SetEnergized(bool energized) {
  // This is the room's one record of being lit, and `Energized` reads it back. It is set before
  // the return below, so rooms without a backing have it too.
  dataSubject->Set(BoolDataElement(energized), "Energized");
  if (!_probabilityBacking) return;
  _probabilityBacking->SetColor(energized ? _probabilityBackingEnergizingColor
                                          : _probabilityBackingColor);
}

bool RoomSlot::Energized() const {
  const auto energized = dataSubject->Get<BoolDataElement>("Energized");
  // Before the first `SetEnergized` the element may be missing, which counts as not lit.
  return energized && energized->Value();
}

void RoomSlot::AnimateFrozenOn() {
  // The effect hangs from the Penthouse over the whole column.
  if (GetCardSlotData().location_index != TrackLevelPenthouse) return;
  Notification::PlayStatusEffectText(*this, GetObject(),
                                     TextAutoStyler::GetStatusText("suspended"));
  _frozen.Show(*this, *GetObject().Parent(), "VFX/FX_Distortion_FreezeBusiness_UI");
}

void RoomSlot::AnimateFrozenOff() {
  _frozen.Clear();
}

void RoomSlot::AnimateFinancialTargetOn() {
  _financialTarget.Show(*this, LowerEffectRoot(), "VFX/FX_Distortion_Result_Box_UI");
}

void RoomSlot::AnimateFinancialTargetOff() {
  _financialTarget.Clear();
}

// Whose friend lives here.

void RoomSlot::AnimateCardEntered(Color ownerColor) {
  Graphic& ground = *_imageOwnerBackground;
  // If the last friend is still fading out, its sequence would go on to disable the ground under
  // the new one.
  StopTweens(ground);
  ground.SetEnabled(true);
  ground.SetColor(ownerColor);
  FadeTo(ground, 1, 0.8).From(0).Ease(Ease::OutBounce);
}

void RoomSlot::AnimateCardLeft() {
  Graphic& ground = *_imageOwnerBackground;
  StopTweens(ground);
  // Flashes for 0.2 seconds and fades for 1.8, so the ground is disabled after 2 seconds in all.
  Sequence(ground)
      .Append(FadeTo(ground, 0.5f, 0.2).Ease(Ease::Flash, 2))
      .Append(FadeTo(ground, 0, 1.8))
      .OnComplete([&ground] { ground.SetEnabled(false); });
}
