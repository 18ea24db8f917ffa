/*
 * Shows a slot's chance as a row of pips and recolours them as the night goes on. InjectData comes
 * first: it sets how many pips are filled, whether the row is seen at all, and the idle look. A
 * roll then picks a destination pip and marks it after a delay, and slot animations switch the
 * whole row between its states. The destination outlives the roll, so that energizing can stress
 * the same pip, until the idle state clears it.
 */
#include "match/hud/night/CardSlotProbabilityWidget.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "match/board/CardSlot.h"
#include "net/playback/ScheduledCommand.h"

REGISTER_COMPONENT(CardSlotProbabilityWidget);
REGISTER_DESCRIBED_ENUM(CardSlotProbabilityWidget::PipType);

void CardSlotProbabilityWidget::Created() {
  // The order of the children is the pips' order in all index arithmetic below.
  for (Object* pip : _pipRow->Children()) _pips.emplace_back(pip->Get<Graphic>());
  ShowPreview(false);
  _pipRow->SetActive(false);
  auto* slot = FindAbove<CardSlot>();
  if (!slot) return;
  slot->injected.Add(this, &CardSlotProbabilityWidget::InjectData);
  // The slot may have received its data before this listener was added, so data that is already
  // there is fetched by hand.
  if (slot->HasData()) InjectData(slot->GetCardSlotData());
}

void CardSlotProbabilityWidget::Enabled() {
  Listen(&CardSlotProbabilityWidget::OnBoardAnimation);
  Listen(&CardSlotProbabilityWidget::OnSlotAnimation);
  Listen(&CardSlotProbabilityWidget::OnRoll);
}

void CardSlotProbabilityWidget::InjectData(const CardSlotData& data) {
  _cardSlotData = data;
  const float chance = float(std::clamp(data.probability, 0, 100)) / 100;
  // Halves go to the even neighbour in the default rounding mode: of 10 pips, 25 percent gives 2.5
  // and lights 2, while 75 percent gives 7.5 and lights 8.
  _filledPips = int(std::nearbyint(chance * float(_pips.size())));
  _pipRow->SetActive(IsSlotEnergizable());
  SetVisualState(PipState::Idle);
}

bool CardSlotProbabilityWidget::IsSlotEnergizable() const {
  const TrackLevelType level = _cardSlotData.location_index;
  return level == TrackLevelBasement || level == TrackLevelLobby || level == TrackLevelMezzanine;
}

bool CardSlotProbabilityWidget::IsPipEnergizable(int pip) const {
  // With 3 of 10 pips filled, the Basement has pips 0 to 2 and the other levels have 7 to 9. Low
  // rolls therefore hit the Basement and high ones the floors above.
  if (_cardSlotData.location_index == TrackLevelBasement) return pip < _filledPips;
  return pip >= std::ssize(_pips) - _filledPips;
}

void CardSlotProbabilityWidget::OnBoardAnimation(
    const ScheduledCommand<PlayBoardAnimationCommand>& command) {
  if (IsSlotEnergizable() && command->animation == AnimBoardStopEnergizing) {
    SetVisualState(PipState::Idle);
  }
}

void CardSlotProbabilityWidget::OnSlotAnimation(
    const ScheduledCommand<PlayCardSlotAnimationCommandV2>& command) {
  const auto isMine = [this](const CardSlotData& slot) {
    return slot.id == _cardSlotData.id && slot.track_id == _cardSlotData.track_id;
  };
  if (!IsSlotEnergizable() || std::ranges::none_of(command->card_slots, isMine)) return;
  switch (command->animation) {
    case AnimCardSlotEnergizeOn:
      return SetVisualState(PipState::Energizing);
    case AnimCardSlotEnergizeOff:
      return SetVisualState(PipState::Idle);
    case AnimCardSlotEnergizeSuspended:
      return SetVisualState(PipState::Suspended);
    default:
      return;
  }
}

void CardSlotProbabilityWidget::OnRoll(
    const ScheduledCommand<PlayProbabilityAnimationCommandV2>& command) {
  // A roll is meant for the whole column, so the widgets of all its energizable slots answer it,
  // each with its own hit or miss. An empty row has to leave here, or the index below would become
  // -1.
  if (!IsSlotEnergizable() || command->track_id != _cardSlotData.track_id || _pips.empty()) return;
  SetPipsColor(_activeColor);
  const int count = int(_pips.size());
  // Of 10 pips, a roll of 45 gives 450 / 100, cut to pip 4. A roll of 100 would give 10, one past
  // the end, so it is held at 9.
  _destinationPipIndex =
      std::min(std::clamp(command->probability, 0, 100) * count / 100, count - 1);
  PlayBlinkingAnimation();
}

void CardSlotProbabilityWidget::PlayBlinkingAnimation() {
  _blink.Stop();
  if (_destinationPipIndex < 0) return;
  // The further along the pip, the later its mark: with 10 pips, pip 4 is marked after 0.3 + 0.03
  // * 4 = 0.42 seconds.
  _blink = Sequence(this).CallAt(0.3 + 0.3 / double(_pips.size()) * _destinationPipIndex,
                                 &CardSlotProbabilityWidget::MarkDestination);
}

void CardSlotProbabilityWidget::MarkDestination() {
  const bool hits = IsPipEnergizable(_destinationPipIndex);
  // A miss is marked only if the widget is set up to show it; the frame below is updated either
  // way.
  if (hits || _showNotEnergized) {
    Graphic& pip = *_pips[size_t(_destinationPipIndex)];
    // The colour is set at once here, and a tint that is still running would paint over it.
    StopTweens(pip);
    pip.SetColor(hits ? _energizedColorCursor : _blinkingColorNotEnergizable);
  }
  TrySetEnergizingOutline(_destinationPipIndex);
}

void CardSlotProbabilityWidget::TrySetEnergizingOutline(int pip) {
  ShowPreview(IsPipEnergizable(pip));
}

void CardSlotProbabilityWidget::SetVisualState(PipState state) {
  const bool isBackground = _pipType == PipType::Background;
  switch (state) {
    case PipState::Idle:
      // A mark that still waits for its time is dropped, or it would colour a pip after the row
      // has become idle.
      _blink.Stop();
      // A room that is overridden tomorrow is lit without a roll.
      _destinationPipIndex = -1;
      SetPipsColor(isBackground ? _inactiveColor
                                : GetActiveColorFromTrackLevel(_cardSlotData.location_index));
      if (isBackground) ShowPreview(false);
      break;
    case PipState::Active:
      if (!isBackground) break;
      SetPipsColor(_activeColor);
      ShowPreview(false);
      break;
    case PipState::Energizing:
      SetPipsColor(_energizedColor);
      // This has to follow SetPipsColor, which has just begun to tint this pip like the rest; the
      // new tint replaces that one.
      if (_destinationPipIndex >= 0) {
        SetColor(*_pips[size_t(_destinationPipIndex)], _energizedColorCursor);
      }
      ShowPreview(false);
      break;
    case PipState::Suspended:
      SetPipsColor(_suspendedColor);
      break;
  }
}

Color CardSlotProbabilityWidget::GetActiveColorFromTrackLevel(TrackLevelType level) const {
  switch (level) {
    case TrackLevelBasement:
      return _basementColor;
    case TrackLevelLobby:
      return _lobbyColor;
    case TrackLevelMezzanine:
      return _mezzanineColor;
    default:
      return {};
  }
}

void CardSlotProbabilityWidget::SetPipsColor(Color color) {
  for (int i = 0; const Ref<Graphic>& pip : _pips) {
    SetColor(*pip, IsPipEnergizable(i++) ? color : _inactiveColor);
  }
}

void CardSlotProbabilityWidget::SetColor(Graphic& image, Color color) {
  // Stopped even if the colour is right already, because a running tint would carry it away again.
  StopTweens(image);
  if (image.GetColor() != color) TintTo(image, color, 0.15);
}

void CardSlotProbabilityWidget::ShowPreview(bool shown) {
  if (_energizePreviewImage) _energizePreviewImage->SetEnabled(shown);
}
