/*
 * Shows the choices for a practice match as buttons that can be selected, locked or filled with a
 * pro. Each `SetSelected` stores the choice in `IsSelected`, switches what can't be blended, such
 * as font materials, and then builds one tween sequence for the rest. `Animated::No` completes
 * that sequence at once, so both ways end in the same look. The pro button runs its `SetSelected`
 * again whenever it is enabled.
 */
#include "modes/practice/OptionButtons.h"

#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/Log.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "protocol/match/ProfessionalMoments.h"

BOOST_DESCRIBE_STRUCT(MatchOpponentProButton::Look, (),
                      (lighten, nameColor, nameMaterial, portraitScale, portraitColor, nameTop))
REGISTER_RECORD(MatchOpponentProButton::Look);
REGISTER_COMPONENT(MatchOptionsModeButton);
REGISTER_COMPONENT(MatchOpponentProButton);

void MatchOptionsModeButton::SetSelected(bool on, Animated animated) {
  IsSelected = on;
  _halftone->GetObject().SetActive(on);
  _dropBorder->SetEnabled(!on);
  _header->SetFontMaterial(on ? _textSelectedMaterial : _textDeselectedMaterial);

  // Brings a running change to its end before the next begins. The punch on the halftone starts
  // from the current scale, so stopping halfway would leave it at the wrong size.
  CompleteTweens(this);
  constexpr Seconds kTime = 0.1;
  const Color words = on ? _headerSelectedColor : _headerDeselectedColor;
  const Sequence change =
      Sequence(this)
          .Append(TintTo(*_border, on ? _borderSelectedColor : _borderDeselectedColor, kTime))
          .Join(TintTo(*_header, words, kTime))
          .Join(TintTo(*_desc, words, kTime))
          .Join(TintTo(*_headerDivider, on ? words.WithAlpha(0.6f) : _borderDeselectedColor, kTime))
          .Join(PunchScale(*_halftone, {0.1f, 0.1f}, 0.3));
  if (animated == Animated::No) change.Complete();
}

void MatchOptionsModeButton::SetInteractable(bool interactable) {
  Button->SetInteractable(interactable);
}

// Growing or shrinking the portrait takes `_transitionTime` either way, but the other changes take
// twice as long when the pro is deselected: with 0.1, they take 0.1 to step forward and 0.2 to
// fade back.
void MatchOpponentProButton::SetSelected(bool on, Animated animated) {
  IsSelected = on;
  const Look& look = on ? _selected : _deselected;
  _nameText->SetFontMaterial(look.nameMaterial);

  // Stopped, not completed: the new tweens go on from wherever the old ones were, so a quick
  // change of choice doesn't jump.
  StopTweens(this);
  const Seconds time = on ? _transitionTime : 2 * _transitionTime;
  Rect& name = _nameText->GetRect();
  const Sequence change =
      Sequence(this)
          .Append(ScaleTo(*_proImg, look.portraitScale, _transitionTime))
          .Join(TintTo(*_proImg, look.portraitColor, time))
          .Join(TintTo(*_nameText, look.nameColor, time))
          .Join(FadeTo(*_backingOff, on ? 0 : 1, time))
          .Join(FadeTo(*_backingOn, on ? 1 : 0, time))
          .Join(AnchorsTo(*_proMaskRect, {0, look.nameTop}, _proMaskRect->AnchorMax(), time))
          .Join(AnchorsTo(name, name.AnchorMin(), {name.AnchorMax().x, look.nameTop}, time))
          .Join(MaterialTo(*_proImg, "_Lighten", look.lighten, time));
  if (animated == Animated::No) change.Complete();
}

void MatchOpponentProButton::SetLocked(bool locked, int unlockLevelRequirement) {
  _lockedRoot->SetActive(locked);
  _unlockedRoot->SetActive(!locked);
  button->SetInteractable(!locked);
  // A requirement of 0 hides the level text, so a locked pro can be shown without naming a level.
  _lockedText->GetObject().SetActive(unlockLevelRequirement > 0);
  _lockedText->Say("<style=LifetimeTavoCost><size=0.6em>LVL</size>{0}</style>",
                   {unlockLevelRequirement});
}

void MatchOpponentProButton::SetProfessionalImageAndNameAsync(int32_t proId) {
  const auto* pros = GetService<ProfessionalDatabaseService>();
  // An unknown id leaves the name, colour and portrait as they were.
  if (!pros->HasRecord(proId)) {
    return LogInfo("[PRACTICE OPTIONS] Unable to find professional record with id: {}", proId);
  }
  const ProfessionalDbRecord& pro = pros->GetRecord(proId);
  _nameText->SetText(pro.DisplayName);
  // Takes only the hue from the pro and keeps the transparency that the ground already has.
  _ground->SetColor(pro.GetColor(true, true).WithAlpha(_ground->Alpha()));
  _portrait.Show(*this, *_proImg,
                 AssetLoaderExtensionMethods::GetPortraitAssetKey(
                     pro.Name, ProfessionalEmoteType::Superpower, false));
}
