#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/motion/Ease.h"
#include "engine/scene/Template.h"
#include "ui/binding/DataSubject.h"

class Animator;
class CardDataSubject;
class OverlayScreen;
struct ResearchPack;

/// The cards that a pack may hold, on a panel. A tap on one opens its details.
class ScreenResearchPack : public DataSubject, public ICoversMenu {
 public:
  /// With an activated card (else 0) the pack is there to be opened, and the screen can't be
  /// closed.
  void Init(const std::vector<int32_t>& cardIds, int32_t activatedCard, bool disallowPurchase);
  void OpenScreen();
  void CloseScreen();
  void Close() override { CloseScreen(); }

 protected:
  // Set in the template.
  Ref<Object> _openPackButton, _closeButton;
  Ref<Animator> _boxAnim;

  std::vector<Ref<Animator>> _animators;  // of the cards
  Ref<CardDataSubject> _activatedCardSubject;
  int _activatedCardIndex = -1;

 private:
  // Set in the template.
  Template<CardDataSubject> _cardTemplate;
  Ref<Rect> _cardContainer;
  Ref<OverlayScreen> _screen;

  BOOST_DESCRIBE_CLASS(ScreenResearchPack, (DataSubject), (CloseScreen),
                       (_openPackButton, _closeButton, _boxAnim),
                       (_cardTemplate, _cardContainer, _screen))
};

/// The same for a pack that the player has won: a light runs twice around its cards, ever more
/// slowly, and chooses his. Then that is celebrated, or he is shown its rebate.
class RewardScreenResearchPack : public ScreenResearchPack {
 public:
  void Init(const ResearchPack& pack);
  void OpenPack();
  void PackOpenAnimationComplete();

 private:
  Task RunHighlight();
  Task ShowResult();

  // Set in the template.
  Ref<CardDataSubject> _displayCard;
  Curve _animateDelayCurve;

  uint32_t _cardId = 0;
  uint32_t _rebateAmount = 0;

  BOOST_DESCRIBE_CLASS(RewardScreenResearchPack, (ScreenResearchPack),
                       (OpenPack, PackOpenAnimationComplete), (),
                       (_displayCard, _animateDelayCurve))
};

/// A pack's cards as small pictures; a tap lists them.
class RewardResearchPackWidget : public DataSubject {
 public:
  void Init(std::vector<int32_t> cardIds);
  void OnClick();

 private:
  Ref<Rect> _cardContainer;
  Template<DataSubject> _cardTemplate;

  std::vector<int32_t> _cardIds;

  BOOST_DESCRIBE_CLASS(RewardResearchPackWidget, (DataSubject), (OnClick), (),
                       (_cardContainer, _cardTemplate))
};
