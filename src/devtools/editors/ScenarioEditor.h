#pragma once

#include <array>
#include <functional>
#include <set>
#include <string>

#include "devtools/editors/ScenarioService.h"
#include "engine/scene/Task.h"

class Button;
class Dropdown;
class InputField;
class Text;
class Toggle;

/// A question of the scenario editor, with one button that does it and one that cancels. Both are
/// dead while the server is asked; when its answer is lost, one can cancel again.
class ScenarioPrompt : public Component {
 public:
  /// Without an action it can only be cancelled. `note` stands below, in italics.
  void Show(std::string prompt, const std::string& note, std::function<void()> action);
  void Hide() { GetObject().SetActive(false); }
  void Confirm();

 private:
  Task LetCancel();

  Ref<Text> _textPrompt;
  Ref<Button> _confirmButton, _cancelButton;
  std::function<void()> _action;
  TaskHandle _waiting;  // for the answer

  BOOST_DESCRIBE_CLASS(ScenarioPrompt, (Component), (Hide, Confirm), (),
                       (_textPrompt, _confirmButton, _cancelButton))
};

/// Loads, edits, copies, resets, saves and deletes the server's scenarios.
class ScenarioEditor : public Component {
 public:
  void Started() override { Run(Start()); }

  void CopyCurrentIntoNew();
  void ResetScenarioData();
  void OpenLoadPopUp();
  void OpenSavePopUp() { AskToSave(""); }
  void OpenDeletePopUp() { AskToDelete(""); }
  void OnMirrorMatchChanged(bool mirror);

 private:
  struct PlayerControls {
    Ref<Dropdown> proDropdown, deckDropdown;
  };

  Task Start();
  void SetButtonsInteractable(bool interactable);
  void NoteChoices(Dropdown& list);
  /// A list that couldn't show what was loaded stands at its first entry; that is no choice.
  bool KeepsUnknown(const Dropdown& list, int loadedPosition, int32_t loadedId) const;
  int32_t ChosenId(const Dropdown& list, const std::vector<ScenarioOption>& options,
                   int32_t loaded) const;
  void DistributeScenarioDataToControls(ScenarioData scenario);
  ScenarioData CollectScenarioDataFromControls() const;
  void AskToSave(const std::string& extraText);
  void AskToDelete(const std::string& extraText);

  void OnMetadata(const AllScenarioMetadataUpdated&);
  void OnOptions(const ScenarioOptionsUpdated&);
  void OnReceived(const ScenarioDataReceived& event);
  void OnSaved(const ScenarioSaved& event);
  void OnSaveFailed(const ScenarioSavedError& event);
  void OnDeleted(const ScenarioDeleted&);
  void OnDeleteFailed(const ScenarioDeletedError& event);

  // Set in the template.
  Ref<Button> _newButton, _resetButton, _deleteButton, _loadButton, _saveButton;
  Ref<ScenarioPrompt> _deletePopUp, _loadPopUp, _savePopUp;
  Ref<Object> _playerOptionsTemplate;
  Ref<Toggle> _scenarioActiveToggle, _mirrorMatchToggle;
  Ref<Text> _scenarioInfoText;
  Ref<InputField> _scenarioNameInput, _scenarioDescriptionInput;
  Ref<Dropdown> _mapDropdown, _scenarioDropdown;

  Ref<Object> _otherPlayerOptions;
  std::array<PlayerControls, 2> _playerControls;
  ScenarioService::ScenarioOptions _scenarioOptions;
  ScenarioData _loadedScenarioData;
  std::set<const Dropdown*> _chosen;  // in these the developer has picked something

  BOOST_DESCRIBE_CLASS(ScenarioEditor, (Component),
                       (CopyCurrentIntoNew, ResetScenarioData, OpenLoadPopUp, OpenSavePopUp,
                        OpenDeletePopUp, OnMirrorMatchChanged),
                       (),
                       (_newButton, _resetButton, _deleteButton, _loadButton, _saveButton,
                        _deletePopUp, _loadPopUp, _savePopUp, _playerOptionsTemplate,
                        _scenarioActiveToggle, _mirrorMatchToggle, _scenarioInfoText,
                        _scenarioNameInput, _scenarioDescriptionInput, _mapDropdown,
                        _scenarioDropdown))
};
