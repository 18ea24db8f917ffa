#pragma once

#include <set>

#include "match/draft/DraftScreen.h"

class CardsByCostGraph;
class DeckFunctionsGraph;
class GroupFade;
class MapWidget;
struct MapSelectedCommand;
struct SetTeamBuilderDraftShownCommand;
struct SetTeamBuilderDraftWaitingCommand;

/// The player builds a deck by picking one of two cards, again and again, with the next two and the
/// map in view. Each pick flies to its number, and the deck's figures follow.
class TeamBuilderDraftScreen : public DraftScreen {
 public:
  void Created() override;
  void RefreshStats();

 private:
  void SetMode(GameMode mode) override;
  void OnSlot(const DraftSlots::Offer& offer);
  void ShowSelectedMap(const MapSelectedCommand& command);
  void OnShown(const SetTeamBuilderDraftShownCommand& command);
  void OnWaiting(const SetTeamBuilderDraftWaitingCommand& command);
  bool OnPicked(int32_t cardId, CardSlot& origin) override;
  void FadeFrontPair(int32_t picked);
  void SwapPairs();
  void FlyToDeck(int32_t cardId);

  // Set in the template.
  Ref<GroupFade> _screen;
  Ref<Object> _deck;
  Template<> _deckSlotTemplate;
  int maxCardsInDeck = 10;
  Template<> _deckCardView;
  Ref<DeckFunctionsGraph> _functionsGraph;
  Ref<CardsByCostGraph> _costGraph;
  Ref<Text> _numPowersTxt, _numFriendsTxt, _avgCostTxt;
  Ref<MapWidget> _map;
  Ref<Object> _or;  // between the two cards
  /// Two pairs of places for slots, which take turns in the first two roots, the large ones.
  std::vector<Ref<Object>> _draftSlots, _draftSlotRoots;
  std::vector<Ref<Object>> _deactivateWhenWaiting;

  bool _draftSlotsSwitched = false;
  std::set<int32_t> _pickedCards;
  std::vector<Ref<Object>> _deckCardSlots;
  Ref<Rect> _pickedFrom;
  Seconds _pickedTime = 0;

  BOOST_DESCRIBE_CLASS(TeamBuilderDraftScreen, (DraftScreen), (), (),
                       (_screen, _deck, _deckSlotTemplate, maxCardsInDeck, _deckCardView,
                        _functionsGraph, _costGraph, _numPowersTxt, _numFriendsTxt, _avgCostTxt,
                        _map, _or, _draftSlots, _draftSlotRoots, _deactivateWhenWaiting))
};
