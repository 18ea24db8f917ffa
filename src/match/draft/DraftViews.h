#pragma once

#include "engine/scene/Component.h"
#include "match/draft/DraftSlots.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/lobby/GameModes.h"

class CardsByCostGraph;
class DeckFunctionsGraph;
class GroupFade;
class Image;
class MapWidget;
class Text;
struct GameModeSelectedCommand;
struct HideStandardDraftCommand;
struct MapSelectedCommand;
struct SetCurrentPlayerIdCommand;
struct SetDraftTimerCommand;
struct SetPlayerProfessionalsAndColor;
struct SetRoundNumCommand;
struct SetShowDeckDisplayAreaCommand;
struct SetTeamBuilderDraftShownCommand;
struct SetTeamBuilderDraftWaitingCommand;
struct ShowStandardDraftCommand;

/// The cards that one side of a team builder can pick from, drawn small: spectators see both
/// sides'.
class DraftSlotsView : public Component {
 public:
  void Enabled() override;

 private:
  void OnSlot(const DraftSlots::Offer& offer);
  void OnGameModeSelected(const GameModeSelectedCommand& command);
  void OnRound(const SetRoundNumCommand& command);
  void UpdateTitle();
  void OnShown(const SetTeamBuilderDraftShownCommand& command);

  // Set in the template.
  std::vector<Ref<Object>> _rows;
  std::vector<Ref<GroupFade>> _pairFades;
  Ref<Text> _titleText = MayBeMissing;
  Ref<Image> _fadeBG;
  Template<CardSlot> _slotTemplate;

  GameMode _mode = GameMode::None;
  int _roundNum = 0;

  BOOST_DESCRIBE_CLASS(DraftSlotsView, (Component), (), (),
                       (_rows, _pairFades, _titleText, _fadeBG, _slotTemplate))
};

/// What both sides of a team builder have in common, for spectators: the time for the latest pick,
/// the map, and that one side is done. Of a draft of starting hands they learn only that it goes
/// on.
class WatchedDraftStatus : public Component {
 public:
  void Created() override;

 private:
  void OnShown(const SetTeamBuilderDraftShownCommand& command);
  void OnTimer(const ScheduledCommand<SetDraftTimerCommand>& timer);
  void OnMap(const MapSelectedCommand& command);
  void OnWaiting(const SetTeamBuilderDraftWaitingCommand& command);
  void OnHandDraft(const ShowStandardDraftCommand&) { ShowHandDraft(true); }
  void OnHandsDrafted(const HideStandardDraftCommand&) { ShowHandDraft(false); }
  void ShowHandDraft(bool shown);

  // Set in the template.
  Ref<GroupFade> _panel;
  Ref<Text> _time;
  Ref<MapWidget> _map;
  Ref<Object> _waiting;
  Ref<Object> _menu;  // the way out
  Ref<Object> _handDraft;

  TaskHandle _timer;

  BOOST_DESCRIBE_CLASS(WatchedDraftStatus, (Component), (), (),
                       (_panel, _time, _map, _waiting, _menu, _handDraft))
};

/// What a side has picked so far.
struct DraftedDeck {
  static DraftedDeck Of(const Component& view);

  std::vector<int32_t> ids;
  int friends = 0;
  int powers = 0;
  std::string averageCost;
};

/// A panel with the cards of one side's deck, while the server shows it. The opponent's is only for
/// spectators, who see a deck's figures above it.
class DeckDisplay : public Component {
 public:
  void Created() override;

 private:
  void OnSlot(const DraftSlots::Offer& offer);
  void OnSetCurrentPlayerId(const SetCurrentPlayerIdCommand& command);
  void OnPros(const SetPlayerProfessionalsAndColor& pros);
  void OnShow(const SetShowDeckDisplayAreaCommand& command);
  void ShowFigures();
  void SetShown(bool shown);

  // Set in the template.
  Ref<GroupFade> _panel;
  std::vector<Ref<Object>> _rows;
  int _maxSlotsPerRow = 5;
  Ref<Text> _nameText;
  Ref<Text> _figuresText;
  Ref<Object> _graphs;
  Ref<CardsByCostGraph> _costGraph;
  Ref<DeckFunctionsGraph> _functionsGraph;
  Template<CardSlot> _slotTemplate;

  bool _isSpectator = false;
  int32_t _proId = -1;

  BOOST_DESCRIBE_CLASS(DeckDisplay, (Component), (), (),
                       (_panel, _rows, _maxSlotsPerRow, _nameText, _figuresText, _graphs,
                        _costGraph, _functionsGraph, _slotTemplate))
};
