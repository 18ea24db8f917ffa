#pragma once

#include "core/scenes/CoversMenu.h"
#include "protocol/collection/DeckModel.h"
#include "ui/screens/WidgetOwner.h"

class Animator;
class CardDataSubject;
class Deck;
class OverlayScreen;
class Particles;
class Toggle;

/// Warns the player who copies a ready-made deck that he lacks some of its cards. He can silence it
/// for good.
class ProDeckDuplicationScreen : public Component, public ICoversMenu {
 public:
  void Open(const DeckModel& deck);
  void OnDuplicate();
  void OnCancel() { Close(); }
  void Close() override;

 private:
  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<Toggle> _doNotShowToggle;

  DeckModel _deckModel;

  BOOST_DESCRIBE_CLASS(ProDeckDuplicationScreen, (Component), (OnDuplicate, OnCancel, Close), (),
                       (_screen, _doNotShowToggle))
};

/// A ready-made deck has been unlocked: its banner spins in above three of its friends. A tap
/// goes on.
class ProDeckUnlockedScreen : public WidgetOwner {
 public:
  void PlayUnlockSequence(const DeckModel& deck);
  void OnClose() { GetObject().Destroy(); }

 private:
  // Set in the template.
  Template<Deck> _deckTemplate;
  Ref<Rect> _spawnLocation;
  Template<CardDataSubject> _friendTemplate;
  Ref<Rect> _friends;
  Ref<Animator> _animator;
  Ref<Particles> _unlockParticleSystem;

  BOOST_DESCRIBE_CLASS(ProDeckUnlockedScreen, (WidgetOwner), (OnClose), (),
                       (_deckTemplate, _spawnLocation, _friendTemplate, _friends, _animator,
                        _unlockParticleSystem))
};
