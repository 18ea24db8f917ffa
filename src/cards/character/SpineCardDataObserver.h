#pragma once

#include <optional>

#include "cards/character/CharacterAnimation.h"
#include "cards/character/SpineCharacter.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"

class AudioManagerService;

/// The friend of the subject's card, alive and in the card's skin: it drops in and then idles, and
/// looks hurt while the card is. In a list it is loaded only once it comes onto the screen.
class SpineCardDataObserver : public DataObserver<CardDataElement> {
 public:
  /// The character is loaded and set up.
  bool IsReady() const { return _isReady; }
  /// Idles follow it; after a death animation the observer's object is destroyed.
  void AnimateCharacter(const std::string& name, const AnimateCharacterParams& params = {});
  void PlayNextIdle(const std::optional<AnimateCharacterParams>& params = {},
                    bool retainCurrentIdle = false);

 private:
  void UpdateState() override;
  void ObserverOnDestroy() override { UnloadBanks(); }
  void Load();
  void SetUp();
  void UnloadBanks();

  // Set in the template.
  Ref<SpineCharacter> _spineObject = MayBeMissing;
  LayerRoots _layerRoots;
  /// Off: it stands still, and needs no sounds.
  bool _animateOnReady = true;
  /// Its shadow tells the owner, not the card's level.
  bool _usePlayerColor = false;
  /// It is paler while the subject says "Locked".
  bool _showAsLocked = false;

  std::optional<std::pair<int32_t, int32_t>> _cardAndSkin;  // that is shown, or waited for
  IdleCycle _idles;
  Ref<SkeletonPlay> _currentTrackEntry;
  Ref<AudioManagerService> _audio;  // while it has banks loaded
  CosmeticSoundNames _sounds;
  bool _inDeathAnim = false;
  bool _isReady = false;

  BOOST_DESCRIBE_CLASS(SpineCardDataObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _spineObject, _layerRoots, _animateOnReady, _usePlayerColor,
                        _showAsLocked))
};
