/*
 * Fills a banner with a mode's name, plate and logo, and plays the timed announcement around it.
 * Show resets the object and the click flag, fills in the texts and runs Presentation. That opens
 * the band step by step, waits for the flag that OnClickContinue sets, folds up and switches the
 * object off.
 */
#include "progression/unlocks/WidgetNewGameMode.h"

#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/game/GameModeMetaData.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Text.h"
#include "ui/kit/effects/Iris.h"

REGISTER_COMPONENT(DiscoveryRoadGameModeBanner);
REGISTER_COMPONENT(WidgetNewGameMode);

namespace {
/// "DailyChallenge" becomes "Daily Challenge".
std::string SplitAtCapitals(std::string_view name) {
  std::string words;
  for (char letter : name) {
    // The first letter gets no space and each later capital does, so "PVPMode" would become "P V P
    // Mode".
    if (letter >= 'A' && letter <= 'Z' && !words.empty()) words += ' ';
    words += letter;
  }
  return words;
}
}  // namespace

void DiscoveryRoadGameModeBanner::Init(GameType gameType) {
  const GameModeMetaData& mode = GameModeMetaData::Get(gameType);
  _titleText->SetEnabled(!mode.DisplayName.empty());
  if (mode.DisplayName.empty()) {
    _titleText->Get<Text>()->SetText(SplitAtCapitals(EnumName(gameType)));
  } else {
    _titleText->SetKey(mode.DisplayName);
  }
  if (_backing) _backing->SetSprite(mode.IsPVP ? _backingPVP : _backingPVE);
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_logo, mode.LogoAssetKey);
}

TaskHandle WidgetNewGameMode::Show(GameType gameType) {
  // Off and on again: what an earlier mode has begun is over, and the poster starts anew.
  GetObject().SetActive(false);
  StopTweens(GetObject());
  GetObject().SetActive(true);
  // Cleared before the new run starts, as a click left from an earlier mode would end its wait at
  // once.
  _didClickContinue = false;
  _modeBanner->Init(gameType);
  _textDescription->SetText(GameModeMetaData::Get(gameType).Description);
  return Run(Presentation());
}

Task WidgetNewGameMode::Presentation() {
  const Vec2 flat{1, 0};
  _rootContent->SetScale(Vec3(1, 0, 1));
  _rootContent->SetSizeDelta({});
  _modeBanner->GetRect().SetScale(Vec3(1, 0, 1));
  _textDescription->SetAlpha(0);
  _buttonBackground->SetLocalPosition(_buttonStart->LocalPosition());
  _continue->SetAlpha(0);
  // At alpha 0 the button must not catch touches; they are let in again after the slide.
  _continue->SetBlocksTouches(false);

  // Not awaited, so the band starts to open after 0.2 of this fade's 0.4.
  FadeTo(*_background, 1, 0.4).From(0.f).Ease(Ease::InQuad);
  co_await Pause(0.2);
  ScaleTo(*_rootContent, 1, 0.1);
  GetService<AudioManagerService>()->PlaySfxUI("Game Mode Unlock");
  co_await ResizeTo(*_rootContent, {0, _contentHeight}, 0.4).Ease(Ease::OutCirc);
  co_await ScaleTo(*_modeBanner, 1, 0.3).Ease(Ease::OutCirc);
  co_await FadeTo(*_textDescription, 1, 0.3).Ease(Ease::InOutQuad);
  co_await Pause(2);
  // The awaited steps before this take 0.2 + 0.4 + 0.3 + 0.3 + 2 = 3.2; with this slide the button
  // appears after 3.86.
  co_await MoveLocalTo(*_buttonBackground, _buttonTarget->LocalPosition(), 0.66);
  FadeTo(*_continue, 1, 0.2);
  _continue->SetBlocksTouches(true);
  co_await Until([this] { return _didClickContinue; });

  co_await Get<Iris>()->Leave();
  ScaleTo(*_rootContent, flat, 0.25).Ease(Ease::OutCubic);
  ScaleTo(*_modeBanner, flat, 0.1).Ease(Ease::OutCirc);
  // The band folds up first.
  co_await FadeTo(*_background, 0, 0.5).Ease(Ease::InOutQuad);
  DispatchEvent(ScreenClosedEvent{GetObject()});
  GetObject().SetActive(false);
}
