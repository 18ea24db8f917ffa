/*
 * Keeps the shown character in step with the bound card. A data change enters through UpdateState,
 * which clears the former character and then loads at once or waits until the smart renderer above
 * comes on. Load hands the names and the shadow colour to the character, whose callback leads to
 * SetUp, where it is shown, set moving and tinted. `_isReady` stays false from the start of a
 * change until SetUp has finished.
 */
#include "cards/character/SpineCardDataObserver.h"

#include "cards/card/CardDataSubject.h"
#include "cards/character/SpineCharacter.h"
#include "data/cards/ColorPalette.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/reflect/Register.h"
#include "net/playback/Player.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/SmartRenderer.h"

REGISTER_COMPONENT(SpineCardDataObserver);

namespace {
constexpr Color kLockedTint{0.85f, 0.85f, 0.85f, 1};
}

void SpineCardDataObserver::UpdateState() {
  const std::pair wanted(TypedData()->CardTemplateID(), TypedData()->CosmeticID());
  // The new pair is stored and compared in one step. The first call finds an empty optional and
  // goes on; (12, 3) after (12, 3) stops here, while (12, 4) reloads for the new skin.
  if (std::exchange(_cardAndSkin, wanted) == wanted) return;
  _isReady = false;
  Character().Show(false);
  Character().Unload();
  UnloadSoundBanks();

  auto* renderer = FindAbove<SmartRenderer>();
  // An action that still waits for the former card must go before any return below, or it would
  // call Load for a card that needs none.
  if (renderer) renderer->onSmartEnable.Remove(*this);
  // Powers have no character.
  if (TypedData()->CardType() != CardType::Friend) return;
  if (!renderer) {
    LogWarning(
        "There is no smart renderer in the parent hierarchy, loading this asset immediately");
  } else if (!renderer->RenderOn()) {
    return renderer->RegisterRenderAction(this, [this, renderer] {
      renderer->onSmartEnable.Remove(*this);
      Load();
    });
  }
  Load();
}

void SpineCardDataObserver::Load() {
  const CardDataElement& card = *TypedData();
  const std::string skin =
      GetService<CosmeticDatabaseService>()->GetCosmeticById(card.CosmeticID()).Record.AssetName;
  if (_animateOnReady) LoadSoundBanks(card.CanonicalName(), skin);
  const Color shadow = _usePlayerColor ? GetService<Player>()->GetColor(card.OwnerID(), false)
                                       : ColorPalette::ShaderLevelColor(card.CardFXLevel());
  Character().Load("CardCharacters", card.CanonicalName(), skin, _layerRoots, shadow,
                   [self = Ref(this)](SpineView::eLoadState, Skeleton* loaded) {
                     // The observer may be gone when the skeleton arrives, and a failed load gives
                     // null. In either case SetUp is skipped and `_isReady` stays false.
                     if (self && loaded) self->SetUp();
                   });
}

void SpineCardDataObserver::SetUp() {
  Character().Show(true);
  if (_animateOnReady) {
    RestartIdles();
    AnimateCharacter(_entrance);
  } else {
    Character().PauseOnIdle();
  }
  if (const auto locked = GetDataSubject()->Get<BoolDataElement>("Locked");
      locked && _showAsLocked) {
    Character().SetSkeletonColor(locked->Value() ? kLockedTint : Color{1, 1, 1, 1});
  }
  _isReady = true;
}

SpineCharacter& SpineCardDataObserver::Character() {
  return Target(_spineObject);
}

bool SpineCardDataObserver::IsWounded() {
  auto* card = GetDataSubject() ? GetDataSubject()->As<CardDataSubject>() : nullptr;
  return card && card->IsWounded();
}
