#pragma once

#include <optional>

#include "cards/character/CharacterActor.h"
#include "cards/character/LayerRoots.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"

/// The friend of the subject's card, alive and in the card's skin: it drops in and then idles. In a
/// list it is loaded only once it comes onto the screen. After a death animation the observer's
/// object is destroyed.
class SpineCardDataObserver : public DataObserver<CardDataElement>, public CharacterActor {
 public:
  SpineCardDataObserver() : CharacterActor(this) {}
  /// The character is loaded and set up.
  bool IsReady() const { return _isReady; }

 private:
  void UpdateState() override;
  void ObserverOnDestroy() override { UnloadSoundBanks(); }
  void Load();
  void SetUp();

  SpineCharacter& Character() override;
  bool IsWounded() override;
  void Die() override { GetObject().Destroy(); }

  // Set in the template.
  Ref<SpineCharacter> _spineObject = MayBeMissing;
  LayerRoots _layerRoots;
  /// Off: it stands still, and needs no sounds.
  bool _animateOnReady = true;
  /// How it comes. Where a window would cut its head off, it had better not drop in.
  std::string _entrance = "spawn";
  /// Its shadow shows the owner, not the card's level.
  bool _usePlayerColor = false;
  /// It is paler while the subject says "Locked".
  bool _showAsLocked = false;

  std::optional<std::pair<int32_t, int32_t>> _cardAndSkin;  // that is shown, or waited for
  bool _isReady = false;

  BOOST_DESCRIBE_CLASS(SpineCardDataObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _spineObject, _layerRoots, _animateOnReady, _entrance,
                        _usePlayerColor, _showAsLocked))
};
