/*
 * Stores the player's choices about board labels in AppState and tells the board about them
 * through commands. Views read the stored value when they start or are enabled and follow the show
 * and hide commands after that. The choice for the chances is spread over two flags, of which
 * "always" outranks "while dragging".
 */
#include "match/board/dressing/BoardLabelSettings.h"

#include "core/GameEventDispatcher.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/Toggle.h"
#include "protocol/board/BoardLabels.h"
#include "ui/kit/controls/MultiToggle.h"

REGISTER_COMPONENT(PercentageOverlayShowHide);
REGISTER_COMPONENT(PercentageOverlayButton);
REGISTER_COMPONENT(SettingToggleBoardPercentages);
REGISTER_COMPONENT(PlayableBoundaryCheckboxToggle);
REGISTER_COMPONENT(RowLabel);
REGISTER_COMPONENT(SettingToggleRowLabels);

namespace {
// The values are the indices of the MultiToggle's choices, and the range check in
// OnMultiToggleChanged relies on kAlways being first and kNever last.
enum ChanceChoice { kAlways, kWhileDragging, kNever };
}

void ShowBoardPercentService::Created() {
  Listen(&ShowBoardPercentService::OnButton);
}

void ShowBoardPercentService::OnButton(const SetShowBoardPercentCommand& command) {
  SetShowPercent(command.Value);
}

bool ShowBoardPercentService::ShowBoardPercent() const {
  return GetService<AppState>()->GetStateVariable(ShowPercentPrefKey, false);
}

// Defaults to true while ShowBoardPercent defaults to false, so a player who has chosen nothing
// gets the chances while dragging.
bool ShowBoardPercentService::ShowBoardPercentOnDrag() const {
  return GetService<AppState>()->GetStateVariable(ShowPercentOnDragPrefKey, true);
}

void ShowBoardPercentService::SetShowPercent(bool show) {
  // Stored before the event goes out, so a listener that asks the service gets the new value.
  GetService<AppState>()->SetStateVariable(ShowPercentPrefKey, show);
  show ? DispatchEvent(ShowPercentageOverlayCommand{})
       : DispatchEvent(HidePercentageOverlayCommand{});
}

void ShowBoardPercentService::SetShowPercentOnDrag(bool show) {
  GetService<AppState>()->SetStateVariable(ShowPercentOnDragPrefKey, show);
}

void PercentageOverlayShowHide::Started() {
  Listen(&PercentageOverlayShowHide::OnShow);
  Listen(&PercentageOverlayShowHide::OnHide);
  GetObject().SetActive(GetService<ShowBoardPercentService>()->ShowBoardPercent());
}

void PercentageOverlayShowHide::OnShow(const ShowPercentageOverlayCommand&) {
  GetObject().SetActive(true);
}

void PercentageOverlayShowHide::OnHide(const HidePercentageOverlayCommand&) {
  GetObject().SetActive(false);
}

// Flips only the "always" flag, by way of the service's OnButton. From "while dragging" (false,
// true) a press gives (true, true), which counts as always, and the next press leads back to
// "while dragging".
void PercentageOverlayButton::OnPointerDown(PointerEvent&) {
  DispatchEvent(
      SetShowBoardPercentCommand{{}, !GetService<ShowBoardPercentService>()->ShowBoardPercent()});
}

void SettingToggleBoardPercentages::Enabled() {
  const auto& setting = *GetService<ShowBoardPercentService>();
  const int state = setting.ShowBoardPercent()         ? kAlways
                    : setting.ShowBoardPercentOnDrag() ? kWhileDragging
                                                       : kNever;
  _mToggle->Setup(state, [this](int index) { OnMultiToggleChanged(index); });
}

void SettingToggleBoardPercentages::OnMultiToggleChanged(int index) {
  if (index < kAlways || index > kNever) return;
  auto& setting = *GetService<ShowBoardPercentService>();
  // The two flags become (true, false) for always, (false, true) for while dragging and (false,
  // false) for never.
  setting.SetShowPercent(index == kAlways);
  setting.SetShowPercentOnDrag(index == kWhileDragging);
}

void RowLabel::Enabled() {
  Listen(&RowLabel::OnShow);
  Listen(&RowLabel::OnHide);
  SetVisible(GetService<AppState>()->GetStateVariable(StateKeys::ShowRowLabels, true));
}

void RowLabel::SetVisible(bool visible) {
  _image->SetEnabled(visible);
  _fill->SetEnabled(visible);
  // A hidden sign must not answer taps with its tooltip.
  _tooltipButton->SetInteractable(visible);
}

void SettingToggleRowLabels::Enabled() {
  // Set silently, because showing the stored value is not a change made by the player.
  _toggle->SetOnSilently(GetService<AppState>()->GetStateVariable(StateKeys::ShowRowLabels, true));
  _toggle->changed.Add(this, &SettingToggleRowLabels::OnToggleChanged);
}

void SettingToggleRowLabels::OnToggleChanged(bool on) {
  // RowLabel takes the new state from the type of the command, so it does not depend on the
  // setting, which is stored only afterwards.
  on ? DispatchEvent(ShowRowLabelsCommand{}) : DispatchEvent(HideRowLabelsCommand{});
  GetService<AppState>()->SetStateVariable(StateKeys::ShowRowLabels, on);
}

void PlayableBoundaryCheckboxToggle::EachFrame() {
  // It may also be set without a word to its listeners.
  const bool on = Get<Toggle>()->IsOn();
  // Exchange stores the new state and returns the old one. The cache starts empty, which equals
  // neither true nor false, so the first frame always paints.
  if (std::exchange(cachedIsOn, on) == on) return;
  textBacking->SetColor(on ? backingColorOn : backingColorDefault);
  frameImage->SetSprite(on ? frameOnSprite : frameDefaultSprite);
  labelText->SetFontMaterial(on ? textOntMat : textDefaultMat);
  labelText->SetColor(on ? textColorOn : textColorDefault);
}
