#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/board/CardPlaces.h"
#include "protocol/match/PlayerId.h"

class CardSlot;
class Graphic;
class Grid;
class GroupFade;
class Text;
struct CardSlotTaken;
struct PopulateOrInstantiateCardSlotCommand;
struct SetMatchPhaseCommand;
struct SetPlayerProfessionalsAndColor;
struct UpdatePlayerHandCardCount;
template <class T>
struct ConsumableCommand;

/// Where the slots of one side's hand stand. It makes those that the server names, on a ground in
/// the pro's colour that is dimmed while the side has nothing to do. Cards belong to their slots.
class HandView : public Component {
 public:
  void Enabled() override;

 protected:
  /// One of this side's hand.
  bool Owns(const CardSlotData& slot) const;
  virtual CardSlot& MakeSlot(const Template<CardSlot>& source) = 0;
  /// `waits`: the other side plays, or it is night.
  virtual void OnTurnChanged(bool waits) {}

 private:
  void OnPopulateOrInstantiateCardSlotCommand(
      const ConsumableCommand<PopulateOrInstantiateCardSlotCommand>& offer);
  void OnProsAndColors(const SetPlayerProfessionalsAndColor& pros);
  void OnSetMatchPhaseCommand(const SetMatchPhaseCommand& command);

  Ref<Graphic> _imageBackground;
  Template<CardSlot> _cardSlotTemplate;

  BOOST_DESCRIBE_CLASS(HandView, (Component), (), (), (_imageBackground, _cardSlotTemplate))
};

/// The hand that cards are played from. Only slots with a card are seen, spread evenly over two or
/// three groups; the more there are the smaller they get, and they slide together when one leaves.
class PlayerHand : public HandView {
 public:
  /// How a hand of at least this many cards is laid out.
  struct Sizing {
    int fromCards = 0;
    Vec2 cellSize;
    Vec2 groupSpacing;
    float regionSpacing = 0;
  };

  static bool GetLocationTypeIsInventory(CardLocationType location);
  /// Whose draft or hand it is; `Null` for all other places.
  static PlayerId GetPlayerIdFromSlotLocation(CardLocationType location);

  void Enabled() override;

  int CardsInHand() const;
  void MoveCardSlotToHand(CardSlot& slot);
  /// Parks it out of sight.
  void OnCardRemovedFromSlot(CardSlot& slot);
  void OrganizeHand();
  Rect& GetLeastFullLayoutGroup() const;

 private:
  CardSlot& MakeSlot(const Template<CardSlot>& source) override;
  void OnSlotTaken(const CardSlotTaken& event);
  /// Gives the slot another parent; the cards that have to make way for that glide there.
  void Rearrange(CardSlot& slot, Object& parent, Keep keep);
  void Balance();
  void Resize();

  Ref<Rect> _fittingRegion;
  Ref<Object> _slotPool;
  std::vector<Ref<Grid>> _layoutGroups;
  /// From few cards to many. None: those that suit the number of groups.
  std::vector<Sizing> _sizings;
  Seconds _glideTime = 0.25;

  BOOST_DESCRIBE_CLASS(PlayerHand, (HandView), (), (),
                       (_fittingRegion, _slotPool, _layoutGroups, _sizings, _glideTime))
};

/// A hand whose slots stay where they were made, row after row.
class PlayerInventory : public HandView {
 public:
  Rect& GetParentForNewCardSlot() const;

 private:
  CardSlot& MakeSlot(const Template<CardSlot>& source) override;
  void OnTurnChanged(bool waits) override;

  Ref<GroupFade> _groupFader;
  std::vector<Ref<Object>> _rows;
  int _maxSlotsPerRow = 5;

  BOOST_DESCRIBE_CLASS(PlayerInventory, (HandView), (), (), (_groupFader, _rows, _maxSlotsPerRow))
};

/// Writes into the first text below it how many cards the side holds.
class PlayerCardsInHand : public Component {
 public:
  void Enabled() override;

 private:
  void OnUpdatePlayerCardsInHandCommand(const UpdatePlayerHandCardCount& command);

  BOOST_DESCRIBE_CLASS(PlayerCardsInHand, (Component), (), (), ())
};
