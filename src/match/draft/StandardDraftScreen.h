#pragma once

#include <set>

#include "engine/draw/Sprite.h"
#include "match/draft/DraftScreen.h"

class Animator;
class GroupFade;
struct HideStandardDraftCommand;
struct SetStandardDraftWaitingCommand;
struct ShowStandardDraftCommand;

/// The frame of one offered card. When the card flies off, it sparkles.
class StandardDraftSlot : public Component {
 public:
  /// Where a card lies in it.
  Rect& Area() const { return *_area; }
  void AnimateMoveTo(CardDataSubject& card, Object& newParent,
                     std::function<void()> onComplete = {});
  /// As before any pick.
  void Reset();

 private:
  Task ShowFrame(std::function<void()> onComplete);

  // Set in the template.
  Ref<Animator> animator;
  Ref<Rect> _area;
  Ref<GroupFade> _frame;
  std::vector<Ref<Image>> cardBGImage;
  Sprite cardPowerBG, cardFriendBG;

  BOOST_DESCRIBE_CLASS(StandardDraftSlot, (Component), (), (),
                       (animator, _area, _frame, cardBGImage, cardPowerBG, cardFriendBG))
};

/// The player picks a hand from some cards, with the superpower in view. Picked cards fly to a row
/// at the foot.
class StandardDraftScreen : public DraftScreen {
 public:
  void Created() override;

 private:
  void OnSlot(const DraftSlots::Offer& offer);
  void OnShow(const ShowStandardDraftCommand& command);
  void OnWaiting(const SetStandardDraftWaitingCommand& command);
  void OnHide(const HideStandardDraftCommand& command);
  Task HideSoon();
  void ClearPicks();
  void OnInstantiateCard(const InstantiateCardCommand& command);
  void ShowIfSuperpower(const CardDbRecord& record);
  bool OnPicked(int32_t cardId, CardSlot& origin) override;

  // Set in the template.
  Ref<Object> _cardOptions;
  std::vector<Ref<Object>> _slotParents;
  Ref<Text> _cardsSelectedText, _maxCardsSelectedText;
  Ref<Object> _superPowerParent;
  std::vector<Ref<Object>> _chosenCardParents;
  Template<CardDataSubject> _cardTemplate;  // a picked card, or a superpower

  std::set<int32_t> _picked;
  int _maxPicks = 0;
  TaskHandle _hiding;

  BOOST_DESCRIBE_CLASS(StandardDraftScreen, (DraftScreen), (), (),
                       (_cardOptions, _slotParents, _cardsSelectedText, _maxCardsSelectedText,
                        _superPowerParent, _chosenCardParents, _cardTemplate))
};
