#pragma once

#include <functional>
#include <string>

#include "cards/character/CharacterActor.h"
#include "cards/character/LayerRoots.h"
#include "engine/assets/Assets.h"
#include "engine/draw/Sprite.h"
#include "engine/motion/Tween.h"
#include "protocol/board/BoardCards.h"

class FriendGlitch;
class FriendNumbers;
class Skeleton;
class TavoSpinner;
class Text;
class UiRoot;
struct EmotePanelClosed;
struct EmotePanelOpened;
struct PlayTapEmote;

/// A friend as it stands in a room: alive, on the disc of its side, with its numbers. It acts out
/// whatever happens to it. A card without a character shows its picture. Reveals and banners show
/// friends this way too:
///
///     view.UpdateUI(card);                                  // Match/Board/FriendView
///     view.WhenReady([&view] { view.AnimateSpawn(0); });
class CardViewBoard : public Component, public CharacterActor {
 public:
  CardViewBoard() : CharacterActor(this) {}
  void Enabled() override;
  void Destroyed() override { UnloadSoundBanks(); }

  /// Shows the card's numbers, and loads its character when that is another one than before.
  void UpdateUI(const CardData& newCardData);
  const CardData& GetCardData() const { return _cardData; }
  /// Its character or its picture is on the screen.
  bool IsReady() const { return _isReady; }
  /// At once if it is. A later action takes the place of one that still waits.
  void WhenReady(std::function<void()> action);
  /// Begins or ends the glitch and the cracks where they differ from what the card says.
  void ShowStates();
  bool ShowsGlitch() const;
  bool ShowsCracks() const { return _showsCracks; }

  /// What happens when it has died; at most once.
  std::function<void()> OnDestroyAction;
  /// While this says so, it idles in pain.
  std::function<bool()> IsWoundedFunction;
  bool AnimatingTapEmote = false;

  float SkeletonNormalizedHeight() const;
  void SetSkeletonColor(Color color);
  /// From now on, whoever owns it.
  void SetShadowColor(Color color);
  /// Its colours follow with the next `UpdateUI` or `AnimateChangeOwner`.
  void SetOwner(PlayerId owner) { _ownerId = owner; }
  Tween HideStats();
  Tween ShowStats();

  /// "VFX/" + name + effectTag, with the sounds of that name. Without a parent it lies above all,
  /// and outlives the card.
  void LoadAndPlayVFX(const std::string& name, Rect* parent, std::optional<Vec3> position = {},
                      const std::string& effectTag = {}, const std::string& audioTag = {});
  Rect* GetLayerRoot(eLayerDepth depth) const { return _layerRoots.GetTransformFromDepth(depth); }

  // What happens to it.

  void AnimateSpawn(int32_t fxLevel);
  void DoAbilityAnimation(const std::string& abilityName, const std::string& triggerName,
                          Seconds duration);
  // After either of these it plays no other animation.
  void DoDestroyAnimation(Seconds duration);
  void DoRemoveAnimation(Seconds duration, RemoveCardReason removeReason);
  void AnimateAddHealthAbility(bool selfInflicted, bool isBlooming);
  void AnimateAddBloomify(bool selfInflicted);
  void AnimateApplyDamageHealthAbility(bool selfInflicted);
  void AnimateActivation();
  void AnimateActivationSuspended();
  void AnimateActivationFractured();
  Sequence AnimateChangeOwner(Seconds duration);
  void AnimateGlitched(bool glitched);
  void AnimateFractured(bool fractured);
  void AnimateGameOver(bool won) { AnimateAndHold(won ? "win" : "lose"); }

  // For trying them out from a template.
  void DEBUG_AnimateAddHealthAbility() { AnimateAddHealthAbility(false, false); }
  void DEBUG_AnimateBloom() { AnimateAddHealthAbility(false, true); }
  void DEBUG_AnimateAddBloomify() { AnimateAddBloomify(false); }
  void DEBUG_AnimateApplyDamageHealthAbility() { AnimateApplyDamageHealthAbility(false); }

 private:
  SpineCharacter& Character() override;
  bool IsWounded() override { return IsWoundedFunction && IsWoundedFunction(); }
  void Die() override;

  void LoadAssets();
  void LoadCharacter();
  Task ShowSpinnerSoon();
  void EvaluateAssetState();
  void RunWaitingAction();
  void ShowOwner();
  Color ShadowColor() const;
  const std::string& NameInLog() const;

  void OnTapEmote(const PlayTapEmote& event);
  void OnEmotePanelOpened(const EmotePanelOpened& event);
  void OnEmotePanelClosed(const EmotePanelClosed& event);

  std::string ClassName() const;
  void PlayEffect(const std::string& name, eLayerDepth depth, const std::string& effectTag = {});
  void RaiseStatus(std::string_view status);
  /// All but the friend itself goes.
  void ClearRoom();

  // Set in the template.
  Ref<SpineCharacter> _character;
  Ref<Image> characterImage;
  Sprite fallbackSprite;
  Ref<Text> debugNameTextMesh;  // over the fallback picture
  Ref<TavoSpinner> _loadingSpinner = MayBeMissing;
  Ref<FriendNumbers> _numbers;
  Ref<FriendGlitch> _glitch;
  Ref<Skeleton> fracturedSkeletonGraphic;
  Ref<UiRoot> spineCanvas;  // around the character and its effects
  LayerRoots _layerRoots;
  Ref<Object> _statusAnchor;  // words rise from here, clear of its face
  Ref<Graphic> _stand;
  Color _ownStandColor;
  Color _opponentStandColor;

  CardData _cardData;
  PlayerId _ownerId = PlayerId::P0;
  std::optional<Color> _shadowColor;  // none: its owner's
  AssetHandle<Sprite> _spriteLoad;    // of the latest card: older ones don't count
  Sprite _sprite;
  bool _completedSkeletonLoadOperation = false;
  bool _completedSpriteLoadOperation = false;
  bool _hasCharacter = false;
  bool _showsFallback = false;
  bool _isReady = false;
  std::function<void()> _whenReadyAction;
  bool _showsCracks = false;

  BOOST_DESCRIBE_CLASS(CardViewBoard, (Component),
                       (DEBUG_AnimateAddHealthAbility, DEBUG_AnimateBloom, DEBUG_AnimateAddBloomify,
                        DEBUG_AnimateApplyDamageHealthAbility),
                       (),
                       (_character, characterImage, fallbackSprite, debugNameTextMesh,
                        _loadingSpinner, _numbers, _glitch, fracturedSkeletonGraphic, spineCanvas,
                        _layerRoots, _statusAnchor, _stand, _ownStandColor, _opponentStandColor))
};
