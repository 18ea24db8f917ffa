#include "cards/character/SpineCardDataObserver.h"

#include "cards/card/CardDataSubject.h"
#include "core/audio/AudioManagerService.h"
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
  if (std::exchange(_cardAndSkin, wanted) == wanted) return;
  _isReady = false;
  Target(_spineObject).Show(false);
  _spineObject->Unload();
  UnloadBanks();

  auto* renderer = FindAbove<SmartRenderer>();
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
  if (_animateOnReady) {
    _sounds = CosmeticSoundNames(card.CanonicalName(), skin);
    _audio = GetService<AudioManagerService>();
    _audio->LoadBanks({_sounds.SetBankName, _sounds.BankName});
  }
  const Color shadow = _usePlayerColor ? GetService<Player>()->GetColor(card.OwnerID(), false)
                                       : ColorPalette::ShaderLevelColor(card.CardFXLevel());
  _spineObject->Load("CardCharacters", card.CanonicalName(), skin, _layerRoots, shadow,
                     [self = Ref(this)](SpineView::eLoadState, Skeleton* loaded) {
                       if (self && loaded) self->SetUp();
                     });
}

void SpineCardDataObserver::UnloadBanks() {
  if (const auto audio = std::exchange(_audio, nullptr)) {
    audio->UnloadBanks({_sounds.SetBankName, _sounds.BankName});
  }
}

void SpineCardDataObserver::SetUp() {
  _spineObject->Show(true);
  if (_animateOnReady) {
    _idles.Restart();
    AnimateCharacter("spawn");
  } else {
    _spineObject->PauseOnIdle();
  }
  if (const auto locked = GetDataSubject()->Get<BoolDataElement>("Locked");
      locked && _showAsLocked) {
    _spineObject->SetSkeletonColor(locked->Value() ? kLockedTint : Color{1, 1, 1, 1});
  }
  _isReady = true;
}

void SpineCardDataObserver::AnimateCharacter(const std::string& name,
                                             const AnimateCharacterParams& params) {
  if (_inDeathAnim) return;
  SpineCharacter& character = Target(_spineObject);
  if (!character.IsShowing()) {
    if (params.FallbackNoCharacter) params.FallbackNoCharacter();
    return;
  }
  const std::string animation = character.ResolveAnim(name);
  if (animation.empty()) {
    return params.FallbackAnimMissing ? params.FallbackAnimMissing() : PlayNextIdle();
  }

  const Seconds reached = _currentTrackEntry ? _currentTrackEntry->Time() : 0;
  _currentTrackEntry = character.PlayAnimation(animation, false);
  if (!_currentTrackEntry) return;
  if (params.RetainTrackTime) _currentTrackEntry->SetTime(reached);
  _inDeathAnim = params.FlagAsDeathAnim;
  _currentTrackEntry->OnComplete(this, [this, entry = _currentTrackEntry] {
    if (_inDeathAnim) return GetObject().Destroy();
    if (entry) PlayNextIdle();  // one that was replaced has no handle any more
  });
}

void SpineCardDataObserver::PlayNextIdle(const std::optional<AnimateCharacterParams>& params,
                                         bool retainCurrentIdle) {
  SpineCharacter& character = Target(_spineObject);
  std::string name = _currentTrackEntry ? _currentTrackEntry->Animation() : "";
  if (!retainCurrentIdle || name.find(SpineView::AnimIdle) == name.npos) {
    auto* card = GetDataSubject() ? GetDataSubject()->As<CardDataSubject>() : nullptr;
    name = character.ResolveAnim(_idles.Next(card && card->IsWounded()));
    if (name.empty()) name = character.ResolveAnim(SpineView::AnimIdle);
  }
  // A character without any idle stops, whoever asks: else it would ask for one for ever.
  AnimateCharacterParams how = params.value_or(AnimateCharacterParams{});
  if (!how.FallbackAnimMissing) how.FallbackAnimMissing = [] {};
  AnimateCharacter(name, how);
}
