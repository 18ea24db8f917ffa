#include "cards/CardViewBoard.h"

#include "cards/EmotePanelEvents.h"
#include "cards/character/SpineCharacter.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/emotes/EmoteService.h"
#include "engine/Log.h"
#include "engine/motion/Skeleton.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "net/playback/Player.h"
#include "ui/kit/animation/TavoSpinner.h"
#include "ui/kit/effects/EffectSlot.h"

REGISTER_COMPONENT(CardViewBoard);

const AnimateCharacterParams CardViewBoard::kDefaultIdleParams{.FallbackAnimMissing = [] {},
                                                               .RetainTrackTime = true};

void CardViewBoard::Enabled() {
  if (!_isReady) _character->Show(false);
  for (const auto& overlay :
       {healthIconOverlayEnergized, healthIconOverlayOverbright, bloomIconOverlayOverbright}) {
    overlay->GetObject().SetActive(false);
  }
  Listen(&CardViewBoard::OnTapEmote);
  Listen(&CardViewBoard::OnEmotePanelOpened);
  Listen(&CardViewBoard::OnEmotePanelClosed);
  RunWaitingAction();
}

void CardViewBoard::UpdateUI(const CardData& newCardData) {
  const std::string& name = newCardData.card_db_record.canonical_name;
  const bool isAnother = newCardData.Cosmetic.CosmeticId != _cardData.Cosmetic.CosmeticId ||
                         name != _cardData.card_db_record.canonical_name;
  // Before the load, which ends within its call when all is in memory.
  _cardData = newCardData;
  _ownerId = _cardData.owner_id;
  ShowOwner();

  healthIcon->SetEnabled(true);
  healthText->SetEnabled(true);
  healthText->SetText(std::to_string(_cardData.current_health));
  bloomText->GetObject().Parent()->SetActive(_cardData.bloomify_count > 0);
  bloomText->SetText(std::to_string(_cardData.bloomify_count));
  ShowDailyLimit();

  if (isAnother && !_cardData.IsHidden() && !name.empty()) LoadAssets();
}

void CardViewBoard::ShowDailyLimit() {
  dailyLimitRootImage->SetActive(_cardData.is_limited);
  const bool on = !_cardData.has_been_triggered;
  if (std::exchange(_lampIsOn, on) == on) return;
  Image& lamp = *dailyLimitOnImage;
  StopTweens(lamp);
  lamp.GetObject().SetActive(true);
  if (on) {
    FadeTo(lamp, 1, 0.4).Ease(Ease::Flash, 5);
  } else {
    FadeTo(lamp, 0, 0.3).Ease(Ease::Flash, 3).OnEnd(&lamp, [&lamp] {
      lamp.GetObject().SetActive(false);
    });
  }
}

void CardViewBoard::ShowOwner() {
  const bool own = _ownerId == GetService<Player>()->GetIdFromOwner(PlayerSide::Player);
  _stand->SetColor(own ? _ownStandColor : _opponentStandColor);
}

Color CardViewBoard::ShadowColor() const {
  return GetService<Player>()->GetColor(_ownerId, false);
}

// Loading.

void CardViewBoard::LoadAssets() {
  _isReady = _hasCharacter = false;
  _completedSkeletonLoadOperation = _completedSpriteLoadOperation = false;
  UnloadSoundBanks();
  debugNameTextMesh->SetEnabled(false);
  characterImage->SetEnabled(false);
  _character->Show(false);
  _character->Unload();
  if (GetObject().IsActiveInHierarchy()) Run(ShowSpinnerSoon());

  _spriteLoad = Assets::Load<Sprite>("CardSprites/" + _cardData.card_db_record.canonical_name);
  _spriteLoad.Then([this, self = Ref(this)](const AssetHandle<Sprite>& load) {
    if (!self || load != _spriteLoad) return;
    if (_loadingSpinner && _loadingSpinner->GetObject().IsActive()) _loadingSpinner->Hide();
    _showsFallback = !load.Result();
    _sprite = _showsFallback ? fallbackSprite : *load.Result();
    _completedSpriteLoadOperation = true;
    EvaluateAssetState();
  });

  if (_cardData.card_db_record.card_type == CardType::Friend) return LoadCharacter();
  _completedSkeletonLoadOperation = true;
  EvaluateAssetState();
}

Task CardViewBoard::ShowSpinnerSoon() {
  co_await Pause(0.15);
  if (!_completedSpriteLoadOperation && _loadingSpinner) _loadingSpinner->Show();
}

void CardViewBoard::LoadCharacter() {
  const std::string name = _cardData.card_db_record.canonical_name;
  LogInfo("[PlayCard] Loading Skeleton for card={}", name);
  CosmeticCanonicalName = _cardData.Cosmetic.AssetName;
  CosmeticNames = CosmeticSoundNames(name, CosmeticCanonicalName);
  _audio = GetService<AudioManagerService>();
  _audio->LoadBanks({CosmeticNames.SetBankName, CosmeticNames.BankName});

  _character->Load("CardCharacters", name, CosmeticCanonicalName, _layerRoots, ShadowColor(),
                   [this, name](SpineView::eLoadState, const Skeleton* skeleton) {
                     _completedSkeletonLoadOperation = true;
                     _hasCharacter = skeleton != nullptr;
                     if (skeleton) {
                       LogInfo("[PlayCard] Loaded Skeleton for card={}", name);
                     } else {
                       LogError("[PlayCard] Failed to load Skeleton for card={}", name);
                     }
                     EvaluateAssetState();
                   });
}

void CardViewBoard::UnloadSoundBanks() {
  if (_audio) _audio->UnloadBanks({CosmeticNames.SetBankName, CosmeticNames.BankName});
  CosmeticNames = {};
  CosmeticCanonicalName.clear();
}

void CardViewBoard::EvaluateAssetState() {
  if (!_completedSkeletonLoadOperation || !_completedSpriteLoadOperation) return;
  if (_hasCharacter) {
    _character->Show(true);
    StartAnimatingCharacter();
  } else {
    characterImage->SetEnabled(true);
    characterImage->SetSprite(_sprite);
    debugNameTextMesh->SetEnabled(_showsFallback);
    debugNameTextMesh->SetText(_cardData.card_db_record.name);
  }
  _isReady = true;
  ShowStates();
  RunWaitingAction();
}

void CardViewBoard::ShowStates() {
  if (!_isReady) return;
  if (_cardData.is_fractured != _showsCracks) AnimateFractured(_cardData.is_fractured);
  if (_cardData.is_glitched != _showsGlitch) AnimateGlitched(_cardData.is_glitched);
}

void CardViewBoard::WhenReady(std::function<void()> action) {
  if (!action) LogError("Null Action passed to WhenReady: {}", NameInLog());
  _whenReadyAction = std::move(action);
  RunWaitingAction();
}

void CardViewBoard::RunWaitingAction() {
  if (!_isReady || !GetObject().IsActiveInHierarchy()) return;
  if (const auto action = std::exchange(_whenReadyAction, nullptr)) action();
}

const std::string& CardViewBoard::NameInLog() const {
  return GetObject().Parent() ? GetObject().Parent()->Name() : GetObject().Name();
}

// The character.

void CardViewBoard::AnimateCharacter(const std::string& name, const AnimateCharacterParams& how,
                                     std::function<void()> onEnd) {
  const bool dies = how.FlagAsDeathAnim;
  if (_inDeathAnim && !dies) return;
  _inDeathAnim = dies;
  if (!_character->IsShowing()) {
    if (how.FallbackNoCharacter) how.FallbackNoCharacter();
    return;
  }

  const std::string resolved = _character->ResolveAnim(name);
  if (resolved.empty()) return how.FallbackAnimMissing ? how.FallbackAnimMissing() : PlayNextIdle();

  const Seconds reached = _currentTrackEntry ? _currentTrackEntry->Time() : 0;
  const Ref<SkeletonPlay> play = _character->PlayAnimation(resolved, false, dies);
  if (!play) return;
  _currentTrackEntry = play;
  if (how.RetainTrackTime) play->SetTime(reached);
  play->OnComplete(this, [this, play, dies] {
    if (dies) return Die();
    if (play == _character->SkeletonGraphic()->Current()) PlayNextIdle();
  });
  if (onEnd) play->OnEnd(this, std::move(onEnd));
}

void CardViewBoard::PlayNextIdle(const AnimateCharacterParams* how, bool inRetainCurrentIdle) {
  std::string name = _currentTrackEntry ? _currentTrackEntry->Animation() : "";
  if (!inRetainCurrentIdle || name.find(SpineView::AnimIdle) == std::string::npos) {
    name = _character->ResolveAnim(_idles.Next(IsWoundedFunction && IsWoundedFunction()));
    if (name.empty()) name = SpineView::AnimIdle;
  }
  // A character without any idle stands still, rather than trying for ever.
  AnimateCharacter(name, how ? *how : AnimateCharacterParams{.FallbackAnimMissing = [] {}});
}

void CardViewBoard::StartAnimatingCharacter() {
  _idles.Restart();
  PlayNextIdle();
}

float CardViewBoard::SkeletonNormalizedHeight() const {
  return _character->SkeletonNormalizedHeight();
}

void CardViewBoard::SetSkeletonColor(Color color) {
  _character->SetSkeletonColor(color);
}

void CardViewBoard::SetShadowColor(Color color) {
  _character->SetShadowColor(color);
}

Tween CardViewBoard::HideStats() {
  return FadeTo(*statsCanvas, 0, 0.25);
}

Tween CardViewBoard::ShowStats() {
  return FadeTo(*statsCanvas, 1, 0.25);
}

// Sounds and effects.

namespace {
bool HasFriendSound(const AudioManagerService& audio, const std::string& name) {
  return audio.DoesEventExist("event:/SFX/Friends/" + name);
}
}  // namespace

void CardViewBoard::PlaySFX(const std::string& name, bool doGenericFallback) {
  auto& audio = *GetService<AudioManagerService>();
  for (const std::string& prefix : {CosmeticNames.EventPrefix, CosmeticNames.SetName}) {
    const std::string own = fmt::format("Cosmetics/{} {}", prefix, name);
    if (!prefix.empty() && HasFriendSound(audio, own) && audio.PlaySfxFriend(own)) return;
  }
  if (doGenericFallback) audio.PlaySfxFriend(name);
}

void CardViewBoard::LoadAndPlayVFX(const std::string& name, Rect* parent,
                                   std::optional<Vec3> position, const std::string& effectTag,
                                   const std::string& audioTag) {
  const UiRoot* root = UiRoot::Of(GetObject());
  if (!parent && root) parent = &root->Outermost().GetRect();
  const auto play = [=, this, parent = Ref(parent)](const Template<>& effect) {
    if (!parent) return;
    Vec3 middle = characterImage->GetRect().WorldPosition();
    if (_character->IsShowing()) middle.x = _character->GetRect().WorldPosition().x;
    Instantiate(effect, parent).GetRect().SetWorldPosition(position.value_or(middle));
    PlaySFX(name);
    if (audioTag.empty()) return;
    // Only some effects have a class's sound on top of their own.
    const std::string layer = name + "_" + audioTag;
    PlaySFX(layer, HasFriendSound(*GetService<AudioManagerService>(), layer));
  };
  LoadEffect(*this, "VFX/" + name + effectTag, play);
}

// Emotes.

void CardViewBoard::OnTapEmote(const PlayTapEmote& event) {
  if (event.CardInstanceId != _cardData.id) return;
  if (GetService<AppState>()->GetStateVariable(StateKeys::kEmotesMuted, false)) return;
  const auto end = [this] {
    AnimatingTapEmote = false;
    DispatchEvent(EndTapEmote{_cardData.id});
  };
  // An emote that it cuts short ends within the call.
  AnimatingTapEmote = _character->AnimateTapEmote(end);
  if (!AnimatingTapEmote) end();
}

void CardViewBoard::OnEmotePanelOpened(const EmotePanelOpened& event) {
  if (event.CanTapEmote(_cardData)) spineCanvas->SetOverrideSorting(true);
}

void CardViewBoard::OnEmotePanelClosed(const EmotePanelClosed&) {
  spineCanvas->SetOverrideSorting(false);
}
