#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/ServiceLocator.h"
#include "engine/scene/Template.h"
#include "protocol/board/CardData.h"

class CardDataSubject;
class CardMatchController;
class CardSlot;
struct ClearPlayableCardSlotsCommand;
struct SendAffectedCardSlotsForAllSlotsCommand;
struct SendPlayableCardSlotsCommand;
struct SendTargetedLocationCardSlotCommand;

/// Knows every slot and every card of the match, makes the cards' views, and shows on the slots
/// where a dragged card may go. It decides no rule: `BoardCommands` tells it what the server says.
/// It belongs to the match's scene; outside a match `GetService` gives none.
///
/// It owns nothing. Slots belong to the house, a hand or a draft, and cards to their slots; what
/// has gone is passed over.
class CardManager : public Component, public IContainerService, public NonAddableContainerService {
 public:
  /// A tap has picked a card of a draft: the draft's screen moves it before the server does.
  struct CardDrafted {
    int32_t CardId = 0;
    int32_t SlotId = 0;
    int32_t OriginSlotId = 0;
  };

  /// Whether it is an error when nothing is found.
  enum class Report { No, Yes };

  void Created() override;
  void Disabled() override;

  // Slots, in the order in which they came. They are known while they are switched on.

  void RegisterCardSlot(CardSlot& slot);
  void UnregisterCardSlot(const CardSlot& slot);
  /// By its place: kind, level and track. The house's rooms have one before they have an id.
  CardSlot* GetMatchingCardSlot(const CardSlotData& data) const;
  CardSlot* GetCardSlot(const CardSlotData& data) const { return GetCardSlotById(data.id); }
  CardSlot* GetCardSlotById(int32_t slotId, Report report = Report::No) const;
  std::vector<CardSlot*> GetSlotsWhere(const std::function<bool(const CardSlot&)>& condition) const;
  /// The rooms: all of the house but the Business line.
  std::vector<CardSlot*> TrackSlots() const;
  std::vector<CardSlot*> GetCardsInRow(TrackLevelType level, Report report = Report::No) const;
  std::vector<CardSlot*> GetCardsInColumn(int32_t trackId, Report report = Report::No) const;

  /// Never marked as playable, and a drop there is refused.
  std::vector<Ref<CardSlot>> ClientDisabledSlots;
  /// A drop there brings the card back, with a word from the tutorial.
  std::vector<Ref<CardSlot>> ClientDiscouragedSlots;
  /// Lets several slots have the same place.
  bool DebugModeForCardViewer = false;

  // Cards, by their ids in this match.

  using CardCondition = std::function<bool(const CardDataSubject&)>;

  /// Null, and an error in the log, when there is none.
  CardDataSubject* GetCardById(int32_t cardId) const;
  CardMatchController* GetCardMCById(int32_t cardId) const;
  bool HasCard(int32_t cardId) const;
  CardDataSubject* GetCardWhere(const CardCondition& condition) const;
  std::vector<CardDataSubject*> GetCardsWhere(const CardCondition& condition) const;
  std::vector<CardDataSubject*> GetCardsInPlayerInventory(PlayerId player) const;
  std::vector<CardDataSubject*> GetCardsInPlayerDeckDisplay(PlayerId player) const;
  std::vector<CardDataSubject*> GetFriendCardsInSlotId(int32_t slotId) const;

  /// It is the player's own, and he has unlocked its answer to a tap.
  bool CanTapEmote(const CardData& card) const;
  Color GetOwnerColor(PlayerId owner, bool primary) const;

  /// The view that suits the card and the slot. It isn't known by its id: `AddCard` is for that.
  CardDataSubject& InstantiateCard(CardSlot& slot, const CardData& data);
  /// A new view that is known from now on, instead of any other with its id.
  CardDataSubject& AddCard(CardSlot& slot, const CardData& data);
  /// Forgets the id; the view stays.
  void RemoveCard(int32_t cardId);
  /// Makes the card anew in a slot of another kind, where it looks different.
  CardDataSubject& RecreateCard(CardDataSubject& card, CardSlot& slot);
  /// Puts the real face in the place of a hidden card.
  CardDataSubject& CopyOpponentPlayedCard(CardDataSubject& card, const CardData& realData);
  /// The played card goes, and its friend lands in the room.
  void PlayFriend(CardDataSubject& card, CardSlot& newSlot);
  /// For the cards that are made from now on.
  void SetHideCoinCosts(bool hide) { _hideCoinCosts = hide; }
  void DebugClearCardsAndSlots();

  // While a card is dragged.

  /// Asks the server where the dragged card may go, what it would aim at and whom it would affect.
  void EnterCardAssistMode();
  void ExitCardAssistMode();
  /// Marks the friends that the card would help or harm from this slot.
  void ShowAffectedCardsForSlot(int32_t slotId);
  void ResetAffectedCardsForSlot();
  static bool IsDragging(const CardDataSubject& card);

 private:
  std::vector<CardSlot*> AllSlots() const;
  std::vector<CardDataSubject*> GetCardsIn(PlayerId player, CardLocationType ofP0,
                                           CardLocationType ofP1) const;
  const Template<CardDataSubject>& TemplateFor(const CardSlot& slot, const CardData& data) const;

  void UpdateTargetedCardSlotUIFlags(const SendTargetedLocationCardSlotCommand& answer);
  void UpdatePlayableCardSlotUIFlags(const SendPlayableCardSlotsCommand& answer);
  void UpdateAffectedCardMap(const SendAffectedCardSlotsForAllSlotsCommand& answer);
  void OnClearPlayableCardSlots(const ClearPlayableCardSlotsCommand& command);
  /// A card is dragged, or the server has asked for a room. Other marks come too late.
  bool WantsMarks() const;
  void DrawOnceAllAnswersAreIn();

  // Set in the template.
  Template<CardDataSubject> inventoryFriendTemplate;  // also every hidden card
  Template<CardDataSubject> inventoryPowerTemplate;
  Template<CardDataSubject> inventorySuperpowerTemplate;
  Template<CardDataSubject> boardFriendTemplate;
  Template<CardDataSubject> draftCardTemplate;

  std::map<int32_t, Ref<CardDataSubject>> _cards;
  std::vector<Ref<CardSlot>> _cardSlots;
  bool _hideCoinCosts = false;
  // Which of the server's three answers to a drag have come.
  bool updateTargetFlags = false;
  bool updatePlayableFlags = false;
  bool updateAffectedCards = false;

  BOOST_DESCRIBE_CLASS(CardManager, (Component), (), (),
                       (inventoryFriendTemplate, inventoryPowerTemplate,
                        inventorySuperpowerTemplate, boardFriendTemplate, draftCardTemplate))
};
