/*
 * Moves scenarios between the server and the controls. `DistributeScenarioDataToControls` shows
 * one and remembers it as loaded; `CollectScenarioDataFromControls` lays the controls' values over
 * that remembered one. Requests go out through the scenario service and their answers come back as
 * events, which fill the controls and show or hide the prompts. The lists work by position and the
 * data by id, so the options must be there before either direction makes sense; until then the
 * buttons are off.
 */
#include "devtools/editors/ScenarioEditor.h"

#include "core/GameEventDispatcher.h"
#include "devtools/editors/DeveloperTool.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(ScenarioPrompt);
REGISTER_COMPONENT(ScenarioEditor);

namespace {
// Escaped because the lists read markup: the deck categories are set in bold that way.
template <class Named>
std::vector<std::string> NamesOf(const std::vector<Named>& options) {
  std::vector<std::string> names;
  for (const Named& each : options) names.push_back(EscapeMarkup(each.Name));
  return names;
}

/// -1: it isn't among them.
int PositionOf(const std::vector<ScenarioOption>& options, int32_t id) {
  const auto found = std::ranges::find(options, id, &ScenarioOption::Id);
  return found == options.end() ? -1 : int(found - options.begin());
}

// A position past the end, as in an empty list, gives 0. It must not be negative, so a -1 from
// `PositionOf` can't be passed on.
int32_t IdAt(const std::vector<ScenarioOption>& options, int position) {
  return position < std::ssize(options) ? options[size_t(position)].Id : 0;
}

/// The categories stand below the decks, in one list.
int DeckPositionOf(const ScenarioService::ScenarioOptions& options,
                   const ScenarioPlayerData& player) {
  // A deck id above 1 goes before a category, so the category counts only with an id of 1 or less.
  if (player.DeckID > 1 || player.DeckCategoryID <= 0)
    return PositionOf(options.Decks, player.DeckID);
  const int category = PositionOf(options.DeckCategories, player.DeckCategoryID);
  // With five decks, the category at position 2 stands at 7 in the list.
  return category < 0 ? -1 : category + int(options.Decks.size());
}
}  // namespace

void ScenarioPrompt::Show(std::string prompt, const std::string& note,
                          std::function<void()> action) {
  // Ends the wait that an earlier `Confirm` began, as this question has its own buttons to set.
  _waiting.Stop();
  if (!note.empty()) prompt += fmt::format("\n<i>{}</i>", note);
  _textPrompt->SetText(prompt);
  _action = std::move(action);
  _confirmButton->SetInteractable(bool(_action));
  _cancelButton->SetInteractable(true);
  GetObject().SetActive(true);
}

void ScenarioPrompt::Confirm() {
  // The buttons and the wait are set before the action runs, so that a `Show` called from within
  // it has the last word.
  _confirmButton->SetInteractable(false);
  _cancelButton->SetInteractable(false);
  _waiting = Run(LetCancel());
  // Taken out before it runs: it can't run twice, and a new `Show` may set another action without
  // destroying the one at work.
  if (const auto action = std::exchange(_action, {})) action();
}

Task ScenarioPrompt::LetCancel() {
  co_await Pause(10);
  // The confirm button stays dead, as the action is spent; another `Show` is needed to try again.
  _cancelButton->SetInteractable(true);
}

Task ScenarioEditor::Start() {
  Listen(&ScenarioEditor::OnMetadata);
  Listen(&ScenarioEditor::OnOptions);
  Listen(&ScenarioEditor::OnReceived);
  Listen(&ScenarioEditor::OnSaved);
  Listen(&ScenarioEditor::OnSaveFailed);
  Listen(&ScenarioEditor::OnDeleted);
  Listen(&ScenarioEditor::OnDeleteFailed);
  // `OnOptions` turns them on again, once the lists have something to choose from.
  SetButtonsInteractable(false);

  // The template itself serves as the first player's block. The copy is made before the lists get
  // their listeners.
  _otherPlayerOptions = Instantiate(*_playerOptionsTemplate);
  _otherPlayerOptions->SetSiblingIndex(_playerOptionsTemplate->SiblingIndex() + 1);
  _otherPlayerOptions->FindByName("TextHeader")->Get<Text>()->SetText("Player 2");
  const auto controlsOf = [](const Object& block) {
    return PlayerControls{block.FindByName("ProfessionalDropdown")->Get<Dropdown>(),
                          block.FindByName("DeckDropdown")->Get<Dropdown>()};
  };
  _playerControls = {controlsOf(*_playerOptionsTemplate), controlsOf(*_otherPlayerOptions)};

  for (const auto& [pros, decks] : _playerControls) {
    NoteChoices(*pros);
    NoteChoices(*decks);
  }
  NoteChoices(*_mapDropdown);

  co_await Until([this] { return DeveloperTool::IsReady(*this); });
  GetService<ScenarioService>()->RequestAllScenarioMetadata();
  GetService<ScenarioService>()->RequestScenarioOptions();
}

// Notes a list as soon as its value changes, whoever changed it; filling the controls therefore
// ends by clearing the notes.
void ScenarioEditor::NoteChoices(Dropdown& list) {
  list.changed.Add(this, [this, &list](int) { _chosen.insert(&list); });
}

bool ScenarioEditor::KeepsUnknown(const Dropdown& list, int loadedPosition,
                                  int32_t loadedId) const {
  // An id of 0 means nothing was loaded, so there is nothing to keep.
  return loadedPosition < 0 && loadedId != 0 && !_chosen.contains(&list);
}

// With options of ids 3 and 5 and a loaded 42, an untouched list gives 42, and picking the second
// entry gives 5. A loaded 0 gives whatever the list shows, here 3.
int32_t ScenarioEditor::ChosenId(const Dropdown& list, const std::vector<ScenarioOption>& options,
                                 int32_t loaded) const {
  return KeepsUnknown(list, PositionOf(options, loaded), loaded) ? loaded
                                                                 : IdAt(options, list.Value());
}

void ScenarioEditor::SetButtonsInteractable(bool interactable) {
  for (const auto& button : {_newButton, _resetButton, _deleteButton, _loadButton, _saveButton}) {
    button->SetInteractable(interactable);
  }
}

void ScenarioEditor::OnMirrorMatchChanged(bool mirror) {
  _otherPlayerOptions->SetActive(!mirror);
}

void ScenarioEditor::OnOptions(const ScenarioOptionsUpdated&) {
  _scenarioOptions = *GetService<ScenarioService>()->Options;
  // Decks first, then categories: `DeckPositionOf` and the collecting both count on this order.
  std::vector<std::string> decks = NamesOf(_scenarioOptions.Decks);
  for (const std::string& category : NamesOf(_scenarioOptions.DeckCategories)) {
    decks.push_back(fmt::format("<b>{}</b>", category));
  }
  for (const PlayerControls& controls : _playerControls) {
    controls.proDropdown->SetOptions(NamesOf(_scenarioOptions.Professionals));
    controls.deckDropdown->SetOptions(decks);
  }
  _mapDropdown->SetOptions(NamesOf(_scenarioOptions.Maps));
  // Positions are worked out from the options, so what is loaded has to be shown again with the
  // new lists.
  DistributeScenarioDataToControls(_loadedScenarioData);
  SetButtonsInteractable(true);
}

// Taken by value, since callers also pass `_loadedScenarioData`, which is overwritten at the end.
void ScenarioEditor::DistributeScenarioDataToControls(ScenarioData scenario) {
  // One entry for each block of controls, whatever came in; collecting relies on this when it
  // indexes the players.
  scenario.PlayerData.resize(_playerControls.size());
  for (size_t i = 0; i < _playerControls.size(); ++i) {
    const ScenarioPlayerData& player = scenario.PlayerData[i];
    _playerControls[i].proDropdown->SetValue(
        PositionOf(_scenarioOptions.Professionals, player.ProfessionalID));
    _playerControls[i].deckDropdown->SetValue(DeckPositionOf(_scenarioOptions, player));
  }
  _scenarioActiveToggle->SetOn(scenario.Active);
  const std::string name = EscapeMarkup(scenario.Name);
  _scenarioInfoText->SetText(scenario.Id != 0
                                 ? fmt::format("{} ID:{}", name, scenario.Id)
                                 : fmt::format("<i>{} - not saved to database</i>", name));
  _scenarioNameInput->SetText(scenario.Name);
  _scenarioDescriptionInput->SetText(scenario.Description);
  _mapDropdown->SetValue(PositionOf(_scenarioOptions.Maps, scenario.MapId));
  _mirrorMatchToggle->SetOn(scenario.MirrorMatch);
  _loadedScenarioData = std::move(scenario);
  // Must come last, because the values set above may have been noted as choices.
  _chosen.clear();
}

ScenarioData ScenarioEditor::CollectScenarioDataFromControls() const {
  const auto& options = _scenarioOptions;
  // Starts from what was loaded, so that whatever has no control is kept.
  ScenarioData scenario = _loadedScenarioData;
  scenario.Active = _scenarioActiveToggle->IsOn();
  scenario.MapId = ChosenId(*_mapDropdown, options.Maps, scenario.MapId);
  scenario.Name = _scenarioNameInput->GetText();
  scenario.Description = _scenarioDescriptionInput->GetText();
  scenario.MirrorMatch = _mirrorMatchToggle->IsOn();
  for (size_t i = 0; i < _playerControls.size(); ++i) {
    const auto& [pros, decks] = _playerControls[i];
    ScenarioPlayerData& player = scenario.PlayerData[i];
    player.ProfessionalID = ChosenId(*pros, options.Professionals, player.ProfessionalID);
    // Not 0 if either a deck or a category was loaded; which of them it was doesn't matter here.
    const int32_t loadedId = std::max(player.DeckID, player.DeckCategoryID);
    // Leaves both ids as they were loaded.
    if (KeepsUnknown(*decks, DeckPositionOf(options, player), loadedId)) continue;
    // With five decks, position 7 is category 2, while position 3 gives -2 and so is a deck.
    const int category = decks->Value() - int(options.Decks.size());
    // For a category the deck id becomes that of the first deck, or 0 without decks.
    // `DeckPositionOf` finds the category again only if that id is 1 or less.
    player.DeckID = IdAt(options.Decks, category < 0 ? decks->Value() : 0);
    player.DeckCategoryID = category < 0 ? 0 : IdAt(options.DeckCategories, category);
  }
  LogInfo("Serialized Scenario before save attempt: {}", ToJson(scenario));
  return scenario;
}

// Copies what the controls show, unsaved edits included. "Duel" with id 7 becomes "CopyOf_Duel"
// with id 0, and id 0 marks a scenario as not saved yet.
void ScenarioEditor::CopyCurrentIntoNew() {
  ScenarioData copy = CollectScenarioDataFromControls();
  copy.Name = copy.Id <= 0 ? "NewScenario" : "CopyOf_" + copy.Name;
  copy.Id = 0;
  copy.Active = true;
  DistributeScenarioDataToControls(std::move(copy));
}

void ScenarioEditor::ResetScenarioData() {
  LogInfo("Serialized Scenario before reset: {}", ToJson(_loadedScenarioData));
  // Only the id and the loaded name survive, not a name typed since. Keeping the id means that a
  // later save overwrites the same scenario.
  DistributeScenarioDataToControls(
      {.Id = _loadedScenarioData.Id, .Active = true, .Name = _loadedScenarioData.Name});
}

void ScenarioEditor::OpenLoadPopUp() {
  // Only asks for the list; `OnMetadata` opens the pop-up when it arrives. That also happens after
  // the request in `Start`.
  if (!_loadPopUp->GetObject().IsActive())
    GetService<ScenarioService>()->RequestAllScenarioMetadata();
}

void ScenarioEditor::OnMetadata(const AllScenarioMetadataUpdated&) {
  auto* service = GetService<ScenarioService>();
  const std::vector<ScenarioMetadata>& scenarios = *service->AllMetadata;
  if (scenarios.empty()) {
    LogWarning("Server returned no scenario metadata! Does the server have any?");
    _loadedScenarioData.Name = "First Scenario";
    return;
  }
  _scenarioDropdown->SetOptions(NamesOf(scenarios));
  // The action holds its own copy of the scenarios, so the list's position still fits them if the
  // service's change.
  _loadPopUp->Show("Load a scenario", "", [this, service, scenarios] {
    service->RequestScenarioData(scenarios[size_t(_scenarioDropdown->Value())].Id);
  });
}

void ScenarioEditor::OnReceived(const ScenarioDataReceived& event) {
  _loadPopUp->Hide();
  DistributeScenarioDataToControls(event.Data);
}

void ScenarioEditor::AskToSave(const std::string& extraText) {
  // Collected once for both the question and the action, so what is saved is what was asked about,
  // not later edits.
  const ScenarioData scenario = CollectScenarioDataFromControls();
  const std::string name = EscapeMarkup(scenario.Name);
  const std::string prompt =
      scenario.Id != 0 ? fmt::format("Do you want to overwrite \"{}\" (id: {})?", name, scenario.Id)
                       : fmt::format("Save new scenario \"{}\"?", name);
  // Without an action the confirm button is dead, so a nameless scenario can't be sent.
  if (name.empty()) return _savePopUp->Show(prompt, "Scenario needs a name!", nullptr);
  _savePopUp->Show(prompt, EscapeMarkup(extraText),
                   [this, scenario] { GetService<ScenarioService>()->SaveScenario(scenario); });
}

void ScenarioEditor::OnSaved(const ScenarioSaved& event) {
  // Shows the data that came with the event and makes it the loaded one, with the id it has there.
  DistributeScenarioDataToControls(event.Data);
  _savePopUp->Hide();
}

void ScenarioEditor::OnSaveFailed(const ScenarioSavedError& event) {
  // Asks again with the error as the note, which revives the buttons. The controls are read anew,
  // so a correction made meanwhile is included.
  AskToSave(event.Error);
  LogError("Server said the save failed: {}", event.Error);
}

void ScenarioEditor::AskToDelete(const std::string& extraText) {
  // The id is fixed when the question is asked, so the action deletes the scenario named in it.
  const int32_t id = _loadedScenarioData.Id;
  const std::string note = EscapeMarkup(extraText);
  if (id <= 0) {
    return _deletePopUp->Show("Haven't saved this Scenario - perhaps Reset is the button for you?",
                              note, nullptr);
  }
  const std::string name = EscapeMarkup(_loadedScenarioData.Name);
  _deletePopUp->Show(
      fmt::format("Do you want to DELETE  {} (id: {})?", name, id), note, [this, id] {
        LogInfo("Serialized Scenario before delete: {}", ToJson(CollectScenarioDataFromControls()));
        GetService<ScenarioService>()->DeleteScenario(id);
      });
}

void ScenarioEditor::OnDeleted(const ScenarioDeleted&) {
  // With id 0 the scenario counts as unsaved: its loaded data stays in the controls, and saving
  // asks for a new one instead of overwriting.
  _loadedScenarioData.Id = 0;
  DistributeScenarioDataToControls(_loadedScenarioData);
  _deletePopUp->Hide();
}

void ScenarioEditor::OnDeleteFailed(const ScenarioDeletedError& event) {
  // Opens the question again with the error below it, ready for another try.
  AskToDelete(event.Error);
  LogError("Server said the delete failed: {}", event.Error);
}
