#pragma once

#include <string>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/Command.h"
#include "ui/binding/PictureLoad.h"

class Button;
class MapWidget;
class Text;
struct ConnectionStateChanged;
struct GameModeDbRecord;
struct GameModeSelectedCommand;
struct MapOfferCommand;
struct MapSelectedCommand;
struct OfferGameModesCommand;
struct OfferTeamBuilderDecksCommand;
struct TeamBuilderDeckDbRecord;
struct TeamBuilderDeckSelectedCommand;
template <class T>
struct ScheduledCommand;

// Before some matches one player chooses the mode, the map or the deck group.

/// Friends who pose for a mode or a deck group, on its colour.
class OfferPicture : public Component {
 public:
  void Show(Color color, const std::vector<std::string>& guestKeys);

 private:
  Ref<Graphic> _ground = MayBeMissing;
  std::vector<Ref<Image>> _guests;

  std::vector<PictureLoad> _loads;

  BOOST_DESCRIBE_CLASS(OfferPicture, (Component), (), (), (_ground, _guests))
};

/// One of the choices.
class OfferButton : public Component {
 public:
  Ref<Button> button;
  Ref<Text> name, description;

  BOOST_DESCRIBE_CLASS(OfferButton, (Component), (button, name, description), (), ())
};

/// A page of choices for the one who chooses, and a word for the one who waits. When the server has
/// taken a choice both see it for a moment, and the page goes.
class OfferSelector : public Component {
 public:
  void Created() override;
  void Hide();

 protected:
  /// Without choices the player is told to wait. Add them afterwards.
  void ShowOffer(bool hasChoices, const std::string& waitingText);
  /// A tap sends the answer.
  OfferButton& AddChoice(const std::string& name, const std::string& description,
                         AnyCommand answer);
  void ShowSelection(const std::string& name);

 private:
  void RemoveChoices();
  void OnConnection(const ConnectionStateChanged& event);

  // Set in the template.
  Ref<GroupFade> _panel;
  Ref<Object> _question;
  Ref<Object> _offerRoot;
  Ref<ScrollView> _list;
  Template<OfferButton> buttonTemplate;
  Ref<Object> _waiting;
  Ref<Text> _waitingText;
  Ref<GroupFade> _selection;
  Ref<Text> selectedText;  // its style writes capitals

  Tween _fading;
  AnyCommand _answer;  // the player's; none: he hasn't chosen

  BOOST_DESCRIBE_CLASS(OfferSelector, (Component), (), (),
                       (_panel, _question, _offerRoot, _list, buttonTemplate, _waiting,
                        _waitingText, _selection, selectedText))
};

class GameModeSelector : public OfferSelector {
 public:
  void Created() override;

 private:
  void ShowGameModeOptions(const OfferGameModesCommand& command);
  void ShowSelectedGameMode(const ScheduledCommand<GameModeSelectedCommand>& command);
  void Picture(OfferPicture& picture, const GameModeDbRecord& mode) const;

  Ref<OfferPicture> _selectedPicture;
  std::vector<std::vector<std::string>> _guestsByMode;

  BOOST_DESCRIBE_CLASS(GameModeSelector, (OfferSelector), (), (), (_selectedPicture, _guestsByMode))
};

class MatchMapSelector : public OfferSelector {
 public:
  void Created() override;

 private:
  void ShowMapOptions(const MapOfferCommand& command);
  void ShowSelectedMap(const ScheduledCommand<MapSelectedCommand>& command);

  Ref<MapWidget> _selectedMap;

  BOOST_DESCRIBE_CLASS(MatchMapSelector, (OfferSelector), (), (), (_selectedMap))
};

class TeamBuilderDeckSelector : public OfferSelector {
 public:
  void Created() override;

 private:
  void ShowTeamBuilderDeckOptions(const OfferTeamBuilderDecksCommand& command);
  void ShowSelectedTeamBuilderDeck(const TeamBuilderDeckSelectedCommand& command);
  /// The pros of the group's classes.
  void Picture(OfferPicture& picture, const TeamBuilderDeckDbRecord& deck) const;

  Ref<OfferPicture> _selectedPicture;

  BOOST_DESCRIBE_CLASS(TeamBuilderDeckSelector, (OfferSelector), (), (), (_selectedPicture))
};
