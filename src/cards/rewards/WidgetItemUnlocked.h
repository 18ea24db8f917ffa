#pragma once

#include <functional>

#include "data/progression/DiscoveryRoad.h"
#include "engine/scene/Template.h"
#include "protocol/collection/CardDbRecord.h"
#include "ui/screens/WidgetOwner.h"

class Animator;
class CardExpandedView;
class EmoteUnlockView;
class GroupFade;
class Image;
class Particles;
class WidgetCosmetic;
struct Emote;

/// Celebrates one thing that has become the player's. A card waits for him to close it or to put it
/// into a deck; a skin and an emote pass by themselves. A screen that needs it has the template
/// `Progression/ItemUnlocked`, and uses it again and again.
///
/// A sequence that is replaced by another one never calls back.
class WidgetItemUnlocked : public WidgetOwner, public ICoversRoad {
 public:
  using Callback = std::function<void()>;

  TaskHandle PlayCardUnlockedSequence(const CardDbRecord& card, Callback onCloseComplete = {});
  /// The tile shows the skin already. It stays where it is, and is drawn above the overlay.
  void PlayCosmeticUnlockedSequence(WidgetCosmetic& tile, Callback onComplete = {});
  void PlayEmoteUnlockedSequence(const Emote& emote);

  void Close() { _setClose = true; }
  void OpenDeckBuilder();
  bool Finished() const { return _setClose; }

  void Disabled() override { LowerItem(); }

 private:
  /// Clears away what the last sequence has left.
  void Begin(const Ref<Object>& look, const char* sound);
  Task CardSequence(Callback onCloseComplete);
  Task CosmeticSequence(Ref<WidgetCosmetic> tile, Callback onComplete);
  Task EmoteSequence();
  Task FanOutShadows(Ref<WidgetCosmetic> tile);
  Task Leave();
  void Lift(Object& item);
  void LowerItem();

  // Set in the template. Each kind has its own poster and caption.
  Ref<Object> _cardLook, _skinLook, _emoteLook;
  Template<CardExpandedView> _expandedViewTemplate;
  Template<EmoteUnlockView> _emoteUnlockViewTemplate;
  Ref<Rect> _spawnLocation;
  /// Two bright copies of a skin, which fan out behind it. Their parent is laid over its tile.
  Ref<Image> _genericShadow1, _genericShadow2;
  Ref<Rect> _shadowStartingPoint;
  Vec2 _shadowSpread;
  Ref<GroupFade> _fadeGroup;
  Ref<GroupFade> _navigationFadeGroup;
  Ref<Particles> _unlockParticleSystem;
  Ref<Animator> _animator;

  CardDbRecord _cardRecord;
  Ref<Object> _liftedItem;
  bool _setClose = false;

  BOOST_DESCRIBE_CLASS(WidgetItemUnlocked, (WidgetOwner), (Close, OpenDeckBuilder), (),
                       (_cardLook, _skinLook, _emoteLook, _expandedViewTemplate,
                        _emoteUnlockViewTemplate, _spawnLocation, _genericShadow1, _genericShadow2,
                        _shadowStartingPoint, _shadowSpread, _fadeGroup, _navigationFadeGroup,
                        _unlockParticleSystem, _animator))
};
