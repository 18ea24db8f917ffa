/*
 * Builds the practice overlay: rows of opponent buttons, the difficulty switch and the lock on the
 * team builder mode. Initialize restores the stored choices and makes the buttons, and Open brings
 * up the screen and sets the difficulty. A press doesn't hand its choice to the match directly but
 * writes it to AppState; BeginMatch then reads mode, pro and difficulty back from there, and the
 * timer from its toggle.
 */
#include "modes/practice/PracticeOptionsPayload.h"

#include "core/ServiceLocator.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/Random.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "ui/kit/controls/MultiToggle.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Play.h"

REGISTER_COMPONENT(PracticeOptionsPayload);

namespace {
/// No pro has this id: the server picks one.
constexpr int32_t kAnyOpponent = 1;
constexpr int32_t kFirstOpponent = 3;
constexpr int kHardestPractice = 2;
constexpr int kMostInRow = 5;
}  // namespace

PracticeOptionsPayload::PracticeOptionsPayload()
    : OptionsPayload(StateKeys::kPracticeOptionsGameMode, StateKeys::kPracticeOptionsTimer) {}

// Rounds the number of rows up, so that four is the most they hold on average, then shares out
// what the division leaves over. The lengths add up to `opponents`, which CreateProButtons relies
// on.
std::vector<int> PracticeOptionsPayload::RowLengths(int opponents) {
  const int rows = (opponents + 3) / 4;
  // Without this, no opponents would mean a division by zero below.
  if (rows == 0) return {};
  std::vector<int> lengths(size_t(rows), opponents / rows);
  const int left = opponents % rows;
  // 11 opponents make 3 rows of 3 with 2 left; 3 + 2 still fits, so the rows are 5, 3, 3. 15 make
  // 4 rows of 3 with 3 left; 6 is too many, so they are 4, 4, 4, 3. `left` is smaller than `rows`,
  // so the index stays in range.
  const bool fitInFirst = lengths.front() + left <= kMostInRow;
  for (int i = 0; i < left; ++i) ++lengths[fitInFirst ? 0 : size_t(i)];
  return lengths;
}

void PracticeOptionsPayload::Initialize(bool allowGameModeSelection) {
  RestoreChoices();
  _gameModesContainer->SetActive(allowGameModeSelection);
  _gameModesTitle->SetActive(allowGameModeSelection);
  if (allowGameModeSelection) {
    LockTeamBuilderIfNeeded();
  } else {
    // RestoreChoices may have brought back another mode, which BeginMatch would send although the
    // player can't see or change it. This also replaces the remembered mode.
    SetMode(GameMode::Constructed, Animated::No);
  }
  // The buttons have to exist before ShowLocks goes through _proButtons. They are made once: a
  // later update of the database refreshes their locks and adds no new ones.
  CreateProButtons();
  Follow<ProfessionalDatabaseService>(*this, &PracticeOptionsPayload::ShowLocks);
  ShowLocks();
}

void PracticeOptionsPayload::LockTeamBuilderIfNeeded() {
  const auto unlock = GetService<PlayerInfoService>()->IsGameTypeUnlocked(GameType::TeamBuilder);
  for (const Ref<MatchOptionsModeButton>& button : _gameModeButtons) {
    if (button->ModeOption == GameMode::TeamBuilder) button->SetInteractable(unlock.IsUnlocked);
  }
  _draftGameModeLockedRoot->SetActive(!unlock.IsUnlocked);
  _draftGameModeUnlockedRoot->SetActive(unlock.IsUnlocked);
  _draftGameModeLockedText->SetText(unlock.Label);
}

void PracticeOptionsPayload::Open() {
  GetObject().SetActive(true);
  _screen->Open([this] { _scrollView->SetNormalizedPosition({0, 1}); });
  _difficultyToggle->Setup(StoredDifficulty(), [this](int index) { SelectedDifficulty(index); });
}

void PracticeOptionsPayload::CreateProButtons() {
  // The entry for any opponent goes in first, so its button opens the first row.
  std::vector<int32_t> ids{kAnyOpponent};
  for (const auto& pro : GetService<ProfessionalDatabaseService>()->Professionals()) {
    ids.push_back(pro.id);
  }
  auto next = ids.begin();
  for (const int length : RowLengths(int(ids.size()))) {
    Object& row = Instantiate(_opponentRowTemplate, _opponents);
    for (int i = 0; i < length; ++i) AddProButton(row, *next++);
  }
}

void PracticeOptionsPayload::AddProButton(Object& row, int32_t proId) {
  MatchOpponentProButton& pro = Instantiate(_opponentButtonTemplate, row);
  // The entry for any opponent has no pro to load, and keeps the look of the template.
  if (proId != kAnyOpponent) pro.SetProfessionalImageAndNameAsync(proId);
  pro.SetSelected(proId == StoredPro(), Animated::No);
  pro.button->clicked.Add(this, [this, &pro, proId] { ProSelected(pro, proId); });
  _proButtons.emplace_back(proId, pro);
}

void PracticeOptionsPayload::ShowLocks() {
  for (const auto& [proId, button] : _proButtons) {
    if (proId == kAnyOpponent) continue;
    const auto unlock = GetService<PlayerInfoService>()->IsProUnlocked(proId);
    button->SetLocked(!unlock.IsUnlocked, unlock.Level);
  }
}

void PracticeOptionsPayload::ProSelected(const MatchOpponentProButton& button, int32_t proId) {
  for (const auto& [id, each] : _proButtons) {
    each->SetSelected(each.Get() == &button, Animated::Yes);
  }
  GetService<AppState>()->SetStateVariable(StateKeys::kPracticeOptionsPro, proId);
}

void PracticeOptionsPayload::SelectedDifficulty(int index) {
  GetService<AppState>()->SetStateVariable(StateKeys::kPracticeOptionsDifficulty,
                                           std::clamp(index, 0, kHardestPractice));
}

int32_t PracticeOptionsPayload::StoredPro() const {
  return GetService<AppState>()->GetStateVariable(StateKeys::kPracticeOptionsPro, kFirstOpponent);
}

int PracticeOptionsPayload::StoredDifficulty() const {
  return GetService<AppState>()->GetStateVariable(StateKeys::kPracticeOptionsDifficulty, 0);
}

void PracticeOptionsPayload::Play() {
  // The request is put together inside the callback, so it takes the choices as they stand when
  // that runs, not as they stood at the press.
  PlayWhenReady(*this, [this] { BeginMatch(); });
}

void PracticeOptionsPayload::BeginMatch() {
  int32_t pro = StoredPro();
  // kAnyOpponent is 1, so it passes this test and goes to the server as it is. A stored 0 or less
  // gets a random unlocked pro here, or kFirstOpponent when none is unlocked.
  if (pro <= 0) {
    const auto& owned = GetService<ProfessionalDatabaseService>()->UnlockedPros();
    pro =
        owned.empty() ? kFirstOpponent : owned[size_t(Random::Current().Int(0, int(owned.size())))];
  }
  GetService<PresenceManager>()->PlayGame(
      MatchPlayPracticeRequest{.GameMode = StoredMode(),
                               .TimerEnabled = _timerToggle->IsOn(),
                               .OpponentProId = pro,
                               .Difficulty = StoredDifficulty()});
}
