/*
 * Runs the pages on which one player picks a mode, a map or a deck group while the other waits. An
 * offer goes through ShowOffer, which empties the page, and then AddChoice for each option. A tap
 * keeps its command in `_answer` and sends it, and a reconnect sends it again until the page is
 * emptied. The announced choice goes through ShowSelection, whose sequence ends in Hide. `_fading`
 * holds the panel's running motion, so each of these steps stops it first.
 */
#include "match/offers/OfferSelectors.h"

#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "net/NetworkedConnection.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/TeamBuilderDeckOffer.h"
#include "protocol/session/ConnectionEvents.h"
#include "ui/widgets/MapWidget.h"

REGISTER_COMPONENT(OfferPicture);
REGISTER_COMPONENT(OfferButton);
REGISTER_COMPONENT(GameModeSelector);
REGISTER_COMPONENT(MatchMapSelector);
REGISTER_COMPONENT(TeamBuilderDeckSelector);

namespace {
constexpr Seconds kOfferFade = 0.2;
constexpr Seconds kSelectionStays = 1, kSelectionFades = 1;
}  // namespace

void OfferPicture::Show(Color color, const std::vector<std::string>& guestKeys) {
  if (_ground) _ground->SetColor(color);
  _loads.resize(_guests.size());
  for (size_t i = 0; i < _guests.size(); ++i) {
    // With two keys and three guests, the first two load and the third is switched off. Keys
    // beyond the last guest are dropped.
    _guests[i]->GetObject().SetActive(i < guestKeys.size());
    if (i >= guestKeys.size()) continue;
    // Disabled before the load starts, so the former picture isn't seen in the meantime. The
    // callback enables it, or leaves it disabled if nothing is shown.
    _guests[i]->SetEnabled(false);
    _loads[i].Show(*this, *_guests[i], guestKeys[i],
                   [guest = _guests[i]](bool shown) { guest->SetEnabled(shown); });
  }
}

void OfferSelector::Created() {
  Listen(&OfferSelector::OnConnection);
  Hide();
}

void OfferSelector::Hide() {
  // Hide also comes in the middle of a fade, which would otherwise go on changing the alpha set
  // below.
  _fading.Stop();
  RemoveChoices();
  _question->SetActive(false);
  _panel->SetAlpha(0);
  _panel->GetObject().SetActive(false);
}

void OfferSelector::RemoveChoices() {
  // From here on a reconnect has nothing to send, so an old answer can't reach a new offer.
  _answer = {};
  for (Object* choice : _list->Content()->GetObject().Children()) choice->Discard();
}

void OfferSelector::ShowOffer(bool hasChoices, const std::string& waitingText) {
  _fading.Stop();
  RemoveChoices();
  _panel->GetObject().SetActive(true);
  _selection->GetObject().SetActive(false);
  // An earlier selection may have switched the question off.
  _question->SetActive(true);
  _waiting->SetActive(!hasChoices);
  _waitingText->SetText(waitingText);
  _offerRoot->SetActive(hasChoices);
  _list->SetNormalizedPosition({0, 1});
  _fading = FadeTo(*_panel, 1, kOfferFade).From(0);
}

OfferButton& OfferSelector::AddChoice(const std::string& name, const std::string& description,
                                      AnyCommand answer) {
  OfferButton& choice = Instantiate(buttonTemplate, _list->Content()->GetObject());
  choice.name->SetText(name);
  choice.description->SetText(description);
  // Each button keeps its own copy of the command. A later tap on another choice replaces the
  // answer, so a reconnect repeats the last one.
  choice.button->clicked.Add(this, [this, answer = std::move(answer)] {
    _answer = answer;
    GetService<NetworkedConnection>()->SendCommand(_answer);
  });
  return choice;
}

void OfferSelector::OnConnection(const ConnectionStateChanged& event) {
  // It may have been lost with the line. Hearing it twice changes nothing.
  if (event.IsConnected && _answer) GetService<NetworkedConnection>()->SendCommand(_answer);
}

void OfferSelector::ShowSelection(const std::string& name) {
  _fading.Stop();
  // A selection can come without an offer before it, while the panel is still switched off by
  // Hide.
  _panel->GetObject().SetActive(true);
  _selection->GetObject().SetActive(true);
  selectedText->SetText(name);
  // A punch that was stopped halfway may have left the text at another size.
  selectedText->GetRect().SetScale(1);
  // The panel and the selection fade in until 0.2 s, when the question behind them goes. The punch
  // ends at 0.4 s, the panel fades out from 1 s to 2 s, and Hide clears the page. The panel's
  // first fade has no From, so a page that is already open doesn't blink.
  _fading = Sequence(this)
                .Append(FadeTo(*_panel, 1, kOfferFade))
                .Join(FadeTo(*_selection, 1, kOfferFade).From(0))
                .Join(PunchScale(*selectedText, {0.3f, 0.3f}, 0.4, 10, 0.2f))
                .CallAt(kOfferFade, [this] { _question->SetActive(false); })
                .Insert(kSelectionStays, FadeTo(*_panel, 0, kSelectionFades).Ease(Ease::InCubic))
                .OnComplete(&OfferSelector::Hide);
}

// Modes.

void GameModeSelector::Created() {
  Listen(&GameModeSelector::ShowGameModeOptions);
  Listen(&GameModeSelector::ShowSelectedGameMode);
  // The base listens for the connection and hides the page. Without this call the override would
  // leave out both.
  OfferSelector::Created();
}

void GameModeSelector::ShowGameModeOptions(const OfferGameModesCommand& command) {
  const auto& modes = command.all_game_modes.game_modes;
  ShowOffer(!modes.empty(), "Waiting for opponent\nto pick a Game Mode");
  for (const GameModeDbRecord& mode : modes) {
    const OfferButton& choice =
        AddChoice(mode.name, mode.description, GameModeSelectedCommand{.game_mode_selected = mode});
    Picture(*choice.Find<OfferPicture>(), mode);
  }
}

void GameModeSelector::ShowSelectedGameMode(
    const ScheduledCommand<GameModeSelectedCommand>& command) {
  // Without time to show it, as with a duration of 0, the choice isn't presented and the page goes
  // at once.
  if (command.DurationMs <= 0) return Hide();
  ShowSelection(command->game_mode_selected.name);
  Picture(*_selectedPicture, command->game_mode_selected);
}

// The row is the id modulo the number of rows: with four rows, id 6 takes row 2. The template has
// to fill at least one row.
void GameModeSelector::Picture(OfferPicture& picture, const GameModeDbRecord& mode) const {
  // A mode that this client doesn't know yet borrows another's friends.
  picture.Show(mode.RankedColors.GetModeBGColor(),
               _guestsByMode[size_t(mode.id) % _guestsByMode.size()]);
}

// Maps.

void MatchMapSelector::Created() {
  Listen(&MatchMapSelector::ShowMapOptions);
  Listen(&MatchMapSelector::ShowSelectedMap);
  OfferSelector::Created();
}

void MatchMapSelector::ShowMapOptions(const MapOfferCommand& command) {
  ShowOffer(!command.mapDb.maps.empty(), "Waiting for opponent\nto pick a map");
  for (const MapDbRecord& map : command.mapDb.maps) {
    // The button template of this page has to carry a MapWidget, where the other two pages look
    // for an OfferPicture.
    AddChoice(map.name, map.description, MapSelectedCommand{.map_selected = map})
        .Find<MapWidget>()
        ->SetMap(map);
  }
}

void MatchMapSelector::ShowSelectedMap(const ScheduledCommand<MapSelectedCommand>& command) {
  if (command.DurationMs <= 0) return Hide();
  ShowSelection(command->map_selected.name);
  _selectedMap->SetMap(command->map_selected);
}

// Deck groups.

void TeamBuilderDeckSelector::Created() {
  Listen(&TeamBuilderDeckSelector::ShowTeamBuilderDeckOptions);
  Listen(&TeamBuilderDeckSelector::ShowSelectedTeamBuilderDeck);
  OfferSelector::Created();
}

void TeamBuilderDeckSelector::ShowTeamBuilderDeckOptions(
    const OfferTeamBuilderDecksCommand& command) {
  ShowOffer(!command.decks.empty(), "Waiting for opponent\nto pick a Deck Group");
  for (const TeamBuilderDeckDbRecord& deck : command.decks) {
    const OfferButton& choice =
        AddChoice(deck.name, deck.description,
                  TeamBuilderDeckSelectedCommand{.team_builder_deck_selected = deck});
    Picture(*choice.Find<OfferPicture>(), deck);
  }
}

void TeamBuilderDeckSelector::ShowSelectedTeamBuilderDeck(
    const TeamBuilderDeckSelectedCommand& command) {
  // This command comes without a schedule, so there is no duration to test and the selection is
  // shown each time.
  ShowSelection(command.team_builder_deck_selected.name);
  Picture(*_selectedPicture, command.team_builder_deck_selected);
}

void TeamBuilderDeckSelector::Picture(OfferPicture& picture,
                                      const TeamBuilderDeckDbRecord& deck) const {
  Color color;
  std::vector<std::string> guests;
  // Classes whose pro has no name are skipped. Each of the others adds a guest and overwrites the
  // colour, so the last one decides the ground: pools A and B show both pros on B's colour. With
  // no pro at all, every guest is switched off.
  for (const int32_t pool : deck.card_pools) {
    const auto& pro = GetService<ProfessionalDatabaseService>()->GetProForClass(CardClass(pool));
    if (pro.Name.empty()) continue;
    color = pro.GetColor(true, true);
    guests.push_back(AssetLoaderExtensionMethods::GetProfessionalAssetKey(pro.Name, false));
  }
  picture.Show(color, guests);
}
