#pragma once

#include "engine/scene/Template.h"
#include "modes/practice/OptionsPayload.h"
#include "ui/ways/PracticeOptions.h"

class MultiToggle;
class ScrollView;

/// The player chooses a pro to practise against, and how hard the computer plays it.
class PracticeOptionsPayload : public OptionsPayload, public IPracticeOptions {
 public:
  PracticeOptionsPayload();

  /// How many of this many opponents stand in each row: about four, and what is left in the first,
  /// or one in each row where the first would get too full.
  static std::vector<int> RowLengths(int opponents);

  void Initialize(bool allowGameModeSelection) override;
  void Open() override;

  void ProSelected(const MatchOpponentProButton& button, int32_t proId);
  void SelectedDifficulty(int index);
  void Play();

 private:
  void BeginMatch();
  void LockTeamBuilderIfNeeded();
  void CreateProButtons();
  void AddProButton(Object& row, int32_t proId);
  void ShowLocks();
  int32_t StoredPro() const;
  int StoredDifficulty() const;

  // Set in the template.
  Ref<MultiToggle> _difficultyToggle;
  Ref<ScrollView> _scrollView;
  Ref<Object> _opponents;
  Template<> _opponentRowTemplate;
  Template<MatchOpponentProButton> _opponentButtonTemplate;
  Ref<Object> _draftGameModeLockedRoot, _draftGameModeUnlockedRoot;
  Ref<Text> _draftGameModeLockedText;
  Ref<Object> _gameModesContainer, _gameModesTitle;

  std::vector<std::pair<int32_t, Ref<MatchOpponentProButton>>> _proButtons;

  BOOST_DESCRIBE_CLASS(PracticeOptionsPayload, (OptionsPayload), (Play), (),
                       (_difficultyToggle, _scrollView, _opponents, _opponentRowTemplate,
                        _opponentButtonTemplate, _draftGameModeLockedRoot,
                        _draftGameModeUnlockedRoot, _draftGameModeLockedText, _gameModesContainer,
                        _gameModesTitle))
};
