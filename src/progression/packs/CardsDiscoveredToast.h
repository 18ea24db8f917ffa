#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class Animator;
class CardDataSubject;
class GroupFade;
class Particles;
class Text;

/// A card that the player has researched: a shadow, until it takes its colours between two bright
/// copies. A friend is alive then; a power shows its picture.
class CardDiscoveredWidget : public Component {
 public:
  static constexpr const char* kOnRevealEvent = "CardRevealed";

  void Initialize(int32_t cardId);
  void Reveal();
  void RequestSkip();
  /// Until a second after its animation, unless that is skipped.
  bool IsAnimating() const { return _isAnimating; }
  const std::string& CardName() const;

  // For the animation.
  void PlayParticles();
  void OnAnimationComplete();

 private:
  Task Linger();

  // Set in the template.
  Ref<CardDataSubject> _card;
  Ref<Animator> _anim;
  Ref<Particles> _particle;
  Ref<GroupFade> _friend, _power;

  bool _isAnimating = false;

  BOOST_DESCRIBE_CLASS(CardDiscoveredWidget, (Component), (PlayParticles, OnAnimationComplete), (),
                       (_card, _anim, _particle, _friend, _power))
};

/// A band over which researched cards slide; each stops in the middle to be revealed and named. A
/// tap goes on to the next.
class CardsDiscoveredToast : public Component {
 public:
  void Initialize(const std::vector<int32_t>& cardIds);
  Task ShowToastAndCards();
  void Skip();

 private:
  // Set in the template.
  Ref<Animator> _toastAnim;
  /// A row whose left end hangs in the toast's middle.
  Ref<Rect> _rootDiscoveredCards;
  Template<CardDiscoveredWidget> _cardTemplate;
  Ref<Object> _buttonFullscreen;
  Ref<Text> _numCardsText, _spottedText, _nameplateText;
  Ref<Rect> _namePlateRoot;
  float _offScreenPadding = 30;

  std::vector<Ref<CardDiscoveredWidget>> _cardsDiscovered;
  Ref<CardDiscoveredWidget> _currentCard;

  BOOST_DESCRIBE_CLASS(CardsDiscoveredToast, (Component), (Skip), (),
                       (_toastAnim, _rootDiscoveredCards, _cardTemplate, _buttonFullscreen,
                        _numCardsText, _spottedText, _nameplateText, _namePlateRoot,
                        _offScreenPadding))
};
