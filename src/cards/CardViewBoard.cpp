/*
 * Shows one card on the board, from the loading of its art to its end. UpdateUI takes new data
 * and, for another card, loads a picture and, for a friend, a character; EvaluateAssetState waits
 * for both, shows one of them, catches up on cracks and glitches, and runs the action left with
 * WhenReady. The Animate methods then join character animations, effects, sounds and the numbers
 * on the card. Destruction and removal both lead to Die, which hands over to OnDestroyAction.
 */
#include "cards/CardViewBoard.h"

#include "cards/EmotePanelEvents.h"
#include "cards/FriendGlitch.h"
#include "cards/FriendNumbers.h"
#include "cards/character/SpineCharacter.h"
#include "core/GameEventDispatcher.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardUtilities.h"
#include "data/emotes/EmoteService.h"
#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/motion/Skeleton.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "net/playback/Player.h"
#include "protocol/match/MatchEvents.h"
#include "ui/kit/animation/TavoSpinner.h"
#include "ui/kit/effects/EffectSlot.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(CardViewBoard);

namespace {
ValueTween Shudder(Component& view, Seconds duration) {
  return ShakeMove(view, {2, 2, 2}, duration, {.jolts = 30});
}
}  // namespace

void CardViewBoard::Enabled() {
  // A character that is still loading stays hidden. An action that came in while the view was
  // inactive runs at the end of this method.
  if (!_isReady) _character->Show(false);
  Listen(&CardViewBoard::OnTapEmote);
  Listen(&CardViewBoard::OnEmotePanelOpened);
  Listen(&CardViewBoard::OnEmotePanelClosed);
  RunWaitingAction();
}

void CardViewBoard::UpdateUI(const CardData& newCardData) {
  const std::string& name = newCardData.card_db_record.canonical_name;
  // Compared before the old data is overwritten below. New health alone leaves the art as it is,
  // without another load.
  const bool isAnother = newCardData.Cosmetic.CosmeticId != _cardData.Cosmetic.CosmeticId ||
                         name != _cardData.card_db_record.canonical_name;
  // Kept before the load: when all is in memory, that ends within its call and shows this data.
  _cardData = newCardData;
  _ownerId = _cardData.owner_id;
  ShowOwner();
  _numbers->Show(_cardData);

  if (isAnother && !_cardData.IsHidden() && !name.empty()) LoadAssets();
}

void CardViewBoard::ShowOwner() {
  const bool own = _ownerId == GetService<Player>()->GetIdFromOwner(PlayerSide::Player);
  _stand->SetColor(own ? _ownStandColor : _opponentStandColor);
}

Color CardViewBoard::ShadowColor() const {
  // A colour once set by SetShadowColor wins over the owner's, even after the card changes sides.
  return _shadowColor ? *_shadowColor : GetService<Player>()->GetColor(_ownerId, false);
}

// Loading.

void CardViewBoard::LoadAssets() {
  // Both parts are marked as open before either load starts, because a load can end within its own
  // call and goes straight to EvaluateAssetState.
  _isReady = _hasCharacter = false;
  _completedSkeletonLoadOperation = _completedSpriteLoadOperation = false;
  UnloadSoundBanks();
  debugNameTextMesh->SetEnabled(false);
  characterImage->SetEnabled(false);
  _glitch->Clear();
  _character->Show(false);
  _character->Unload();
  if (GetObject().IsActiveInHierarchy()) Run(ShowSpinnerSoon());

  _spriteLoad = Assets::Load<Sprite>("CardSprites/" + _cardData.card_db_record.canonical_name);
  _spriteLoad.Then([this, self = Ref(this)](const AssetHandle<Sprite>& load) {
    // An answer for a card shown earlier, or for a view that is gone, is dropped: just the newest
    // load may set the picture.
    if (!self || load != _spriteLoad) return;
    if (_loadingSpinner && _loadingSpinner->GetObject().IsActive()) _loadingSpinner->Hide();
    _showsFallback = !load.Result();
    _sprite = _showsFallback ? fallbackSprite : *load.Result();
    _completedSpriteLoadOperation = true;
    EvaluateAssetState();
  });

  // Other cards have no character: that half counts as done at once, and _hasCharacter stays
  // false, so the picture is shown.
  if (_cardData.card_db_record.card_type == CardType::Friend) return LoadCharacter();
  _completedSkeletonLoadOperation = true;
  EvaluateAssetState();
}

Task CardViewBoard::ShowSpinnerSoon() {
  co_await Pause(0.15);
  // Asked again after the pause, so a picture that arrives within 0.15 seconds doesn't make the
  // spinner flash.
  if (!_completedSpriteLoadOperation && _loadingSpinner) _loadingSpinner->Show();
}

void CardViewBoard::LoadCharacter() {
  const std::string name = _cardData.card_db_record.canonical_name;
  LogInfo("[PlayCard] Loading Skeleton for card={}", name);
  LoadSoundBanks(name, _cardData.Cosmetic.AssetName);
  _character->Load("CardCharacters", name, CosmeticCanonicalName, _layerRoots, ShadowColor(),
                   [this, name](SpineView::eLoadState, const Skeleton* skeleton) {
                     // Failure completes this half too; otherwise the card would never get ready.
                     // Without a skeleton the picture takes the character's place.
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
  // Set before the next two calls, which both return early while it is false.
  _isReady = true;
  ShowStates();
  RunWaitingAction();
}

void CardViewBoard::ShowStates() {
  if (!_isReady) return;
  // Compares the data with what is on view, so a state that already shows doesn't repeat its
  // animation and sound.
  if (_cardData.is_fractured != _showsCracks) AnimateFractured(_cardData.is_fractured);
  if (_cardData.is_glitched != ShowsGlitch()) AnimateGlitched(_cardData.is_glitched);
}

bool CardViewBoard::ShowsGlitch() const {
  return _glitch->IsOn();
}

void CardViewBoard::WhenReady(std::function<void()> action) {
  if (!action) LogError("Null Action passed to WhenReady: {}", NameInLog());
  // There is one slot: a second action that comes before the card is ready replaces the first,
  // which then never runs.
  _whenReadyAction = std::move(action);
  RunWaitingAction();
}

void CardViewBoard::RunWaitingAction() {
  if (!_isReady || !GetObject().IsActiveInHierarchy()) return;
  // The slot is emptied before the action runs, so an action can call WhenReady again without its
  // successor being lost or itself being repeated.
  if (const auto action = std::exchange(_whenReadyAction, nullptr)) action();
}

const std::string& CardViewBoard::NameInLog() const {
  return GetObject().Parent() ? GetObject().Parent()->Name() : GetObject().Name();
}

// The character.

SpineCharacter& CardViewBoard::Character() {
  return *_character;
}

float CardViewBoard::SkeletonNormalizedHeight() const {
  return _character->SkeletonNormalizedHeight();
}

void CardViewBoard::SetSkeletonColor(Color color) {
  _character->SetSkeletonColor(color);
}

void CardViewBoard::SetShadowColor(Color color) {
  _shadowColor = color;
  _character->SetShadowColor(color);
}

Tween CardViewBoard::HideStats() {
  return _numbers->FadeOut();
}

Tween CardViewBoard::ShowStats() {
  return _numbers->FadeIn();
}

// Sets an effect under the given parent, or else the outermost UI root, and plays its sound. With
// the name FX_Spawn and the tag _LV2 the template is VFX/FX_Spawn_LV2, while the sound is
// FX_Spawn, without the tag.
void CardViewBoard::LoadAndPlayVFX(const std::string& name, Rect* parent,
                                   std::optional<Vec3> position, const std::string& effectTag,
                                   const std::string& audioTag) {
  const UiRoot* root = UiRoot::Of(GetObject());
  if (!parent && root) parent = &root->Outermost().GetRect();
  const auto play = [=, this, parent = Ref(parent)](const Template<>& effect) {
    if (!parent) return;
    Vec3 middle = characterImage->GetRect().WorldPosition();
    // The character can stand beside the picture's middle, so it gives x; height and depth remain
    // the picture's. A given position overrides both.
    if (_character->IsShowing()) middle.x = _character->GetRect().WorldPosition().x;
    Instantiate(effect, parent).GetRect().SetWorldPosition(position.value_or(middle));
    PlaySFX(name);
    if (audioTag.empty()) return;
    // Only some effects have a class's sound on top of their own.
    const std::string layer = name + "_" + audioTag;
    PlaySFX(layer, HasSFX(layer));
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
  // Should an earlier emote still be playing, `end` is called for that one within this call: so the
  // flag is set only after it.
  AnimatingTapEmote = AnimateTapEmote(end);
  // When no animation began, nothing else here would send EndTapEmote.
  if (!AnimatingTapEmote) end();
}

void CardViewBoard::OnEmotePanelOpened(const EmotePanelOpened& event) {
  if (event.CanTapEmote(_cardData)) spineCanvas->SetOverrideSorting(true);
}

void CardViewBoard::OnEmotePanelClosed(const EmotePanelClosed&) {
  spineCanvas->SetOverrideSorting(false);
}

// What happens to it.

std::string CardViewBoard::ClassName() const {
  return CardUtilities::GetNameFromCardClass(_cardData.card_db_record.card_class);
}

void CardViewBoard::PlayEffect(const std::string& name, eLayerDepth depth,
                               const std::string& effectTag) {
  LoadAndPlayVFX(name, GetLayerRoot(depth), {}, effectTag, ClassName());
}

void CardViewBoard::RaiseStatus(std::string_view status) {
  const std::string text = TextAutoStyler::GetStatusText(status);
  if (!text.empty())
    DispatchEvent(NotificationCommand{.message = text, .anchorNode = *_statusAnchor});
}

void CardViewBoard::AnimateSpawn(int32_t fxLevel) {
  LogInfo("[Anim] Playing anim: {}", NameInLog());
  AnimateCharacter("spawn");
  if (!GetObject().IsActiveInHierarchy()) {
    return LogInfo("[Spawn] Would've played spawn VFX, but not active in hierarchy: {}",
                   NameInLog());
  }
  PlayEffect("FX_Spawn", eLayerDepth::Under, fmt::format("_LV{}", fxLevel));
}

void CardViewBoard::DoAbilityAnimation(const std::string& abilityName,
                                       const std::string& triggerName, Seconds duration) {
  const std::string name = InLowerCase(fmt::format("ability_{}_{}", abilityName, triggerName));
  const bool isAtOne =
      _character->IsShowing() && _character->GetCurrentAnimationName().starts_with("ability");
  // An ability animation under way isn't cut short by the generic one; one made for this very
  // ability and trigger may still replace it.
  if (isAtOne && !_character->HasAnimation(name)) return;
  const char* generic = abilityName == "Bloom" ? "health_gain" : "ability";
  // For Bloom with the trigger Play the name is ability_bloom_play; a skeleton without it plays
  // health_gain, and a card without a character gets a punch of its picture. The fallbacks hold
  // references to locals, so they must run within this call.
  AnimateCharacter(name, {.FallbackAnimMissing = [&] { AnimateCharacter(generic); },
                          .FallbackNoCharacter =
                              [&] {
                                PunchScale(*characterImage, {0.3f, 0.3f}, duration);
                              }});
}

// Its end.

void CardViewBoard::ClearRoom() {
  HideStats();
  FadeTo(*_stand, 0, 0.25);
  fracturedSkeletonGraphic->GetObject().SetActive(false);
}

void CardViewBoard::Die() {
  // Taken out before it is called, so two endings of the same card run it once.
  if (const auto action = std::exchange(OnDestroyAction, nullptr)) action();
}

void CardViewBoard::DoDestroyAnimation(Seconds duration) {
  PlayEffect("FX_Destroy", eLayerDepth::None);
  ClearRoom();
  const auto shudder = [&] { Shudder(*this, duration).OnEnd(this, &CardViewBoard::Die); };
  // Both callbacks end in Die, the shudder by way of its tween's end.
  AnimateCharacter("destroy", {shudder, [this] { Die(); }, true});
}

void CardViewBoard::DoRemoveAnimation(Seconds duration, RemoveCardReason removeReason) {
  RaiseStatus(TextAutoStyler::GetRemoveReasonText(removeReason));
  ClearRoom();
  const auto die = [this] { Die(); };
  const auto flatten = [&] {
    ScaleTo(*this, 0, duration).Along(Axis::Vertical).OnEnd(this, &CardViewBoard::Die);
  };
  // A chain: remove first, then lose as its substitute, then flattening the card to no height over
  // the duration. Each of them hands on Die.
  AnimateCharacter("remove", {[&] { AnimateCharacter("lose", {flatten, die, true}); }, die, true});
}

// Health and Bloom.

void CardViewBoard::AnimateAddHealthAbility(bool selfInflicted, bool isBlooming) {
  if (!selfInflicted) AnimateCharacter("health_gain");
  _numbers->GainHealth(isBlooming);
  PlaySFX("FX_Health_Gain");
}

void CardViewBoard::AnimateAddBloomify(bool selfInflicted) {
  if (!selfInflicted) AnimateCharacter("health_gain");
  _numbers->GainBloom();
  PlayEffect("FX_Health_Gain", eLayerDepth::Over);
  PlaySFX("FX_Bloom_Gain");
  RaiseStatus("bloom");
}

void CardViewBoard::AnimateApplyDamageHealthAbility(bool selfInflicted) {
  if (!selfInflicted) AnimateCharacter("health_loss");
  _numbers->LoseHealth();
  PlaySFX("FX_Health_Loss_" + ClassName());
}

// The night.

void CardViewBoard::AnimateActivation() {
  PlayEffect("FX_Energize_Slot_Hit", eLayerDepth::Under);
  AnimateCharacter("activate", {.FallbackAnimMissing = [this] { AnimateCharacter("energize"); }});
  PlaySFX("FX_Energize", false);
  _numbers->LightHeart({1, 1, 1, 1}, 1.5);
}

void CardViewBoard::AnimateActivationSuspended() {
  // Grey instead of white, and for a third of the time. The effect follows at 0.1, on the heart
  // rather than in the card's middle.
  _numbers->LightHeart({0.5f, 0.5f, 0.5f, 1}, 0.5).CallAt(0.1, [this] {
    LoadAndPlayVFX("FX_Energize_HeartSuspended", GetLayerRoot(eLayerDepth::Top),
                   _numbers->HeartPosition(), {}, ClassName());
  });
}

void CardViewBoard::AnimateActivationFractured() {
  PlayEffect("FX_Energize_Slot_Hit_Fracture", eLayerDepth::Under);
  AnimateCharacter("health_loss",
                   {.FallbackAnimMissing = [this] { AnimateCharacter("energize"); }});
  PlaySFX("FX_Energize", false);
}

// Hacked, glitched, fractured.

Sequence CardViewBoard::AnimateChangeOwner(Seconds duration) {
  PlaySFX("Friend Hacked");
  SetIdlesUntilVar(0);
  RaiseStatus("hacked");
  // The emote panel lifts only those who do tricks for the player.
  spineCanvas->SetOverrideSorting(false);
  // With a duration of 1 the card shudders for 0.7 and is punched for 0.3. The colours change in
  // between; they go by _ownerId, which UpdateUI sets, so the new data has to be there by then.
  return Sequence(this)
      .Append(Shudder(*this, 0.7 * duration))
      .Call([this] {
        _character->SetShadowColor(ShadowColor());
        ShowOwner();
      })
      .Append(PunchScale(*this, {0.4f, 0.4f}, 0.3 * duration));
}

void CardViewBoard::AnimateGlitched(bool glitched) {
  PlaySFX("Friend Glitched");
  if (glitched) RaiseStatus("glitched");
  // A friend that is still loading can't show it yet: `ShowStates` begins it afterwards.
  if (_isReady) glitched ? _glitch->Begin() : _glitch->End();
}

void CardViewBoard::AnimateFractured(bool fractured) {
  _showsCracks = fractured;
  // The object may be off, as after ClearRoom. Cracks play in and then idle; healing plays out and
  // then hidden, with no sound or status.
  fracturedSkeletonGraphic->GetObject().SetActive(true);
  fracturedSkeletonGraphic->Play(fractured ? "in" : "out");
  fracturedSkeletonGraphic->Queue(fractured ? "idle" : "hidden");
  if (!fractured) return;
  PlaySFX("Friend Fractured");
  RaiseStatus("fractured");
}
