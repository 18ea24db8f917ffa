/*
 * Plays one of three celebrations on a single reusable overlay. Each Play method calls Begin,
 * which clears the last sequence and shows the matching look, then prepares its item and runs a
 * coroutine. The card's coroutine waits until _setClose is set by Close or OpenDeckBuilder; those
 * for skins and emotes run on time and end through Leave. A skin's tile stays in its own place and
 * is lifted above the overlay until the overlay is disabled.
 */
#include "cards/rewards/WidgetItemUnlocked.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardExpandedView.h"
#include "cards/rewards/EmoteUnlockView.h"
#include "cards/skins/CosmeticRevealWidget.h"
#include "cards/skins/WidgetCosmetic.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "ui/kit/effects/Iris.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(WidgetItemUnlocked);

namespace {
constexpr Seconds kCardFadeOut = 5.0 / 12;
/// What the animations "Open" and "Close" are given.
constexpr Seconds kEntrance = 0.3;
}  // namespace

void WidgetItemUnlocked::Begin(const Ref<Object>& look, const char* sound) {
  // Off and on again: that ends the sequence, and lets the animations start anew.
  GetObject().SetActive(false);
  StopTweens(GetObject());
  RecycleAllWidgets();
  // Left at true from the last card, it would make the next card's wait end at once.
  _setClose = false;
  for (const Ref<Object>& each : {_cardLook, _skinLook, _emoteLook}) each->SetActive(each == look);
  for (const Ref<Image>& shadow : {_genericShadow1, _genericShadow2}) shadow->SetEnabled(false);
  // Hidden and without touches for every kind; only CardSequence brings the navigation in, so
  // skins and emotes have none.
  _navigationFadeGroup->SetAlpha(0);
  _navigationFadeGroup->SetBlocksTouches(false);
  GetObject().SetActive(true);
  GetService<AudioManagerService>()->PlaySfxUI(sound);
  _animator->Trigger("Open");
}

TaskHandle WidgetItemUnlocked::PlayCardUnlockedSequence(const CardDbRecord& card,
                                                        Callback onCloseComplete) {
  // A copy, because OpenDeckBuilder needs the card later, when the caller's record may be gone.
  _cardRecord = card;
  Begin(_cardLook, "Shop/Purchase Card");
  _unlockParticleSystem->Clear();
  _unlockParticleSystem->Play();
  CardExpandedView& view = Spawn(_expandedViewTemplate, _spawnLocation);
  CardData data{.card_db_record = _cardRecord};
  data.card_slot.location_type = CardLocationType::InDeckDisplayPlayer0;
  view.CardDataSubject().ParseCardData(data);
  view.ToggleJargon(false, false);
  return Run(CardSequence(std::move(onCloseComplete)));
}

Task WidgetItemUnlocked::CardSequence(Callback onCloseComplete) {
  FadeTo(*_navigationFadeGroup, 1, 0.2).Ease(Ease::InOutCirc);
  _navigationFadeGroup->SetBlocksTouches(true);
  // There is no time limit: the card stays until one of the two buttons' methods sets the flag.
  co_await Until([this] { return _setClose; });
  _navigationFadeGroup->SetBlocksTouches(false);
  co_await Get<Iris>()->Leave();
  _animator->Trigger("Close");
  // Not awaited after the "Close" animation but running alongside it, for 5/12 of a second, about
  // 0.42.
  co_await FadeTo(*_fadeGroup, 0, kCardFadeOut);
  GetObject().SetActive(false);
  if (onCloseComplete) onCloseComplete();
}

void WidgetItemUnlocked::OpenDeckBuilder() {
  // Set before the menu is looked for, so the overlay closes by the usual path whether or not
  // there is one.
  _setClose = true;
  GetService<ScreenManager>()->TryGet<IMainMenu>(
      [this](IMainMenu& menu) { menu.OpenCollectionDeckBuilder(_cardRecord); });
}

void WidgetItemUnlocked::PlayCosmeticUnlockedSequence(WidgetCosmetic& tile, Callback onComplete) {
  Begin(_skinLook, "Unlock Card");
  // Has to come after Begin: switching the overlay off there calls Disabled, which lowers the
  // lifted item.
  Lift(tile.GetObject());
  for (const Ref<Image>& shadow : {_genericShadow1, _genericShadow2}) {
    AssetLoaderExtensionMethods::SetSpriteWithAssetKey(*shadow,
                                                       tile.Cosmetic().Record.GetSpriteAssetPath());
  }
  Run(CosmeticSequence(tile, std::move(onComplete)));
}

Task WidgetItemUnlocked::CosmeticSequence(Ref<WidgetCosmetic> tile, Callback onComplete) {
  co_await Pause(kEntrance);
  // The tile may have gone during the pause. The cheering is skipped then, but the overlay still
  // leaves and the callback still runs.
  if (tile) {
    tile->StartUnlockFX();
    CheerAboutSkin(tile->CardBoardView());
    co_await FanOutShadows(tile);
  }
  co_await Leave();
  // Off first: the callback may start the next sequence.
  GetObject().SetActive(false);
  if (onComplete) onComplete();
}

Task WidgetItemUnlocked::FanOutShadows(Ref<WidgetCosmetic> tile) {
  Rect& behind = _shadowStartingPoint->GetObject().Parent()->GetRect();
  const auto corners = tile->GetRect().WorldCorners();
  // Corners 0 and 2 lie diagonally opposite, so their mean is the tile's centre: (0, 0) and (4, 6)
  // give (2, 3).
  behind.SetWorldPosition((corners[0] + corners[2]) / 2);
  // Dividing takes out the overlay's own scale, which the parent inherits. A tile at 1.5 in an
  // overlay at 0.5 needs 3.
  behind.SetScale(tile->GetRect().WorldScale().x / GetRect().WorldScale().x);

  const Vec2 start = _shadowStartingPoint->AnchoredPosition();
  _genericShadow1->SetEnabled(true);
  _genericShadow2->SetEnabled(true);
  // Only the second move is awaited. Both take equally long, so the pair is done when it is: 1.5
  // seconds out, then 0.5 back.
  MoveTo(*_genericShadow1, start - _shadowSpread, 1.5).From(start).Ease(Ease::OutQuad);
  co_await MoveTo(*_genericShadow2, start + _shadowSpread, 1.5).From(start).Ease(Ease::OutQuad);
  MoveTo(*_genericShadow1, start, 0.5).Ease(Ease::InQuad);
  co_await MoveTo(*_genericShadow2, start, 0.5).Ease(Ease::InQuad);
  _genericShadow1->SetEnabled(false);
  _genericShadow2->SetEnabled(false);
}

void WidgetItemUnlocked::PlayEmoteUnlockedSequence(const Emote& emote) {
  Begin(_emoteLook, "Unlock Card");
  Spawn(_emoteUnlockViewTemplate, _spawnLocation).Initialize(emote);
  Run(EmoteSequence());
}

Task WidgetItemUnlocked::EmoteSequence() {
  co_await Pause(3);
  co_await Leave();
  GetObject().SetActive(false);
}

Task WidgetItemUnlocked::Leave() {
  co_await Get<Iris>()->Leave();
  _animator->Trigger("Close");
  // Gives the "Close" animation its 0.3 seconds before the short fade, unlike the card, which
  // fades during it.
  co_await Pause(kEntrance);
  co_await FadeTo(*_fadeGroup, 0, 0.1);
}

void WidgetItemUnlocked::Lift(Object& item) {
  // An item inside the overlay is drawn with it already, and _liftedItem stays empty, so nothing
  // is lowered later.
  if (item.IsBelow(GetObject())) return;
  _liftedItem = item;
  item.GetOrAdd<TouchReceiver>();
  const UiRoot& below = *UiRoot::Of(GetObject());
  auto& root = item.GetOrAdd<UiRoot>();
  root.SetOverrideSorting(true);
  root.SetLayer(below.Layer());
  // Same layer, one order higher: over an overlay of order 10 the item gets 11.
  root.SetOrder(below.Order() + 1);
}

void WidgetItemUnlocked::LowerItem() {
  // Emptied while being read, so a second call does nothing. The added UiRoot stays on the item
  // with its override off, and the next Lift uses it again.
  if (const Ref<Object> item = std::exchange(_liftedItem, {})) {
    item->Get<UiRoot>()->SetOverrideSorting(false);
  }
}
