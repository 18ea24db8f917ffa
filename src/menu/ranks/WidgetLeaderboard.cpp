/*
 * Shows one leaderboard at a time, drawn from answers that arrive as events. The list of boards
 * fills _leaderboards, then RefreshCurrent asks for the top rows and the player's own row of the
 * current board. The two answers are handled apart, so neither has to come first, and one whose
 * key isn't the current board's is dropped. _shown remembers the board and rows last drawn, so
 * that an unchanged answer leaves them alone. AppState keeps the chosen page and the player's last
 * rank on each board.
 */
#include "menu/ranks/WidgetLeaderboard.h"

#include "core/ListenToAny.h"
#include "core/state/AppState.h"
#include "data/modes/CentralCircuitService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "engine/device/Alphabet.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "menu/people/ScreenPlayerStatsInspector.h"
#include "net/Ask.h"
#include "net/NetworkedConnection.h"
#include "progression/ranks/WidgetRanking.h"
#include "ui/kit/animation/TurnPage.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(WidgetScoreIcon);
REGISTER_COMPONENT(LeaderboardRow);
REGISTER_COMPONENT(WidgetLeaderboard);

namespace {
constexpr const char* kCurrentLeaderboard = "CurrentLeaderboardIndex";
// The board's name is appended, so ranks on different boards are remembered apart.
constexpr const char* kLastPlayerIndex = "LBLastPlayerIndex_";
// The two leaderboards whose scores aren't plain numbers.
constexpr std::string_view kRatingBoard = "OverallRanking";
constexpr std::string_view kRunTimeBoard = "CentralCircuitFastestTime";
constexpr int64_t kLowestRatingShown = 300;
}  // namespace

void WidgetScoreIcon::SetIcon(const std::string& iconName) {
  if (iconName.empty()) {
    _picture.Forget();
    return GetObject().SetActive(false);
  }
  // The object comes on when its picture has loaded. If the load fails, just the image is
  // disabled, and an object that was off stays off.
  _picture.Show(*this, *_image, fmt::format("LeaderboardIcons[{}]", iconName), [this](bool shown) {
    _image->SetEnabled(shown);
    if (shown) GetObject().SetActive(true);
  });
}

void LeaderboardRow::Show(const LeaderboardDetails& leaderboard, const LeaderboardValue& value) {
  _textName->SetText(value.PlayerName);
  _textRank->SetText(std::to_string(value.Rank));
  // On the run time board the score is a duration and is formatted as one.
  _textScore->SetText(leaderboard.Name == kRunTimeBoard
                          ? CentralCircuitService::FormatRunDuration(value.Score)
                          : std::to_string(value.Score));
  _widgetRanking->GetObject().SetActive(leaderboard.Name == kRatingBoard);
  _widgetRanking->ShowRating(value.Rating);
  _scoreIcon->SetIcon(leaderboard.ScoreIconName);
}

void LeaderboardRow::SetScoreShown(bool shown) {
  _textScore->GetObject().SetActive(shown);
}

void WidgetLeaderboard::Created() {
  ListenToAny<LeaderBoardVisible>(*this, &WidgetLeaderboard::OnVisible);
  ListenToAny<LeaderboardsUpdated>(*this, &WidgetLeaderboard::OnLeaderboards);
  Listen(&WidgetLeaderboard::OnTopRows);
  Listen(&WidgetLeaderboard::OnOwnRow);
  // The page is filled before somebody comes to it; without a line, once there is one again.
  if (GetService<NetworkedConnection>()->IsConnected()) OnLeaderboards();
}

void WidgetLeaderboard::OnVisible() {
  if ((DateTime::UtcNow() - _lastRefresh).TotalSeconds() <= _refreshThresholdSeconds) return;
  // Set when asking, not when the answer comes, so that opening the page again meanwhile doesn't
  // ask twice. With a threshold of 30, a visit 20 seconds later asks nothing and one 40 seconds
  // later does.
  _lastRefresh = DateTime::UtcNow();
  if (_leaderboards.empty()) ShowLoading();  // its sun doesn't turn before somebody looks
  GetService<LeaderboardService>()->Request();
}

void WidgetLeaderboard::OnLeaderboards() {
  _leaderboards.clear();
  if (const auto& offered = GetService<LeaderboardService>()->Leaderboards()) {
    for (const auto& [key, leaderboard] : *offered) _leaderboards.push_back(leaderboard);
  }
  const int stored = GetService<AppState>()->GetStateVariable(kCurrentLeaderboard, 0);
  // The list may have become shorter since the index was stored: 5 with three boards gives 2. An
  // empty list gives -1, raised to 0, which is still no valid index, so readers of _leaderboards
  // check for empty first.
  _currentLeaderboardIndex = std::max(0, std::min(stored, int(_leaderboards.size()) - 1));
  RefreshCurrent();
}

void WidgetLeaderboard::TurnPage(int step) {
  const int count = int(_leaderboards.size());
  if (count == 0) return;
  // Adding count keeps the remainder from going negative: back from board 0 of 4 is (0 - 1 + 4) %
  // 4 = 3.
  _currentLeaderboardIndex = (_currentLeaderboardIndex + step + count) % count;
  GetService<AppState>()->SetStateVariable(kCurrentLeaderboard, _currentLeaderboardIndex);
  RefreshCurrent(step);
}

void WidgetLeaderboard::ShowLoading() {
  // A fade-out begun by OnTopRows may still be running and would work against this fade-in.
  StopTweens(*_loadingGroup);
  _loadingGroup->GetObject().SetActive(true);
  FadeTo(*_loadingGroup, 1, 0.3);
}

void WidgetLeaderboard::RefreshCurrent(int step) {
  // Forgets the tapped row, so that a late answer doesn't open a profile over another board.
  if (step != 0) _openingPlayerCard = 0;
  if (_leaderboards.empty() || GetService<NetworkedConnection>()->ShowAlertPopups()) return;
  if (step != 0) ::TurnPage(*_page, float(step));
  const LeaderboardDetails& leaderboard = _leaderboards[size_t(_currentLeaderboardIndex)];
  // Rows that are only read again stay in sight.
  if (_shown.LeaderboardKey != leaderboard.Name) {
    // The new record has no rows either. That brings up the loading sun below, and lets ShowRows
    // draw the first rows of this board even if they equal those of the last one.
    _shown = {.LeaderboardKey = leaderboard.Name};
    RecycleAllWidgets();
    _playerEntry->GetObject().SetActive(false);
    _resetRoot->SetActive(false);
  }
  if (_shown.Leaderboard.empty()) ShowLoading();
  _leaderboardTitle->Say(leaderboard.Title, {});
  _leaderboardSubTitle->Say(leaderboard.Subtitle, {});
  _headerIcon->SetIcon(leaderboard.HeaderIconName);
  auto* service = GetService<LeaderboardService>();
  // Enough for both columns: 10 rows at 5 to a column.
  service->RequestTopLeaderboard(leaderboard.Name, 2 * _entriesPerColumn);
  service->RequestPlayerRankAndScore(leaderboard.Name);
}

// The pointer leads into _leaderboards and is good only until OnLeaderboards refills the list, so
// callers use it at once and don't keep it.
const LeaderboardDetails* WidgetLeaderboard::AnsweredLeaderboard(const std::string& key) const {
  if (_leaderboards.empty()) {
    LogInfo("Current leaderboard metadata was null.");
    return nullptr;
  }
  const LeaderboardDetails& current = _leaderboards[size_t(_currentLeaderboardIndex)];
  return current.Name == key ? &current : nullptr;
}

void WidgetLeaderboard::OnTopRows(const ReceivedTopLeaderboard& event) {
  const LeaderboardDetails* leaderboard = AnsweredLeaderboard(event.LeaderboardKey);
  if (!leaderboard) return;
  StopTweens(*_loadingGroup);
  FadeTo(*_loadingGroup, 0, 0.1).OnComplete(this, [this] {
    _loadingGroup->GetObject().SetActive(false);
  });

  ShowRows(*leaderboard, event.Leaderboard);

  const bool resets = leaderboard->UnixExpireTime != 0;
  _resetRoot->SetActive(resets);
  // Each answer may bring another expiry time. The old countdown has to end first, or two of them
  // would write to the same timer.
  _countdown.Stop();
  if (resets) _countdown = Run(CountDown(DateTime::FromUnixSeconds(leaderboard->UnixExpireTime)));
}

void WidgetLeaderboard::ShowRows(const LeaderboardDetails& leaderboard,
                                 const LeaderboardValuesByRank& byRank) {
  // A finger may be on one of them.
  if (std::exchange(_shown.Leaderboard, byRank) == byRank) return;

  RecycleAllWidgets();
  std::vector<LeaderboardValue> values;
  for (const auto& [rank, value] : byRank) values.push_back(value);
  // Players with the same rank keep the order they had in byRank.
  std::ranges::stable_sort(values, {}, &LeaderboardValue::Rank);
  for (int place = 0; const LeaderboardValue& value : values) {
    // The template goes by rank, the column by position. Two players who share rank 1 both get the
    // first place template, while with 5 to a column positions 0 to 4 go left and the rest right,
    // whatever their ranks.
    LeaderboardRow& row = Spawn(value.Rank < 2 ? _firstPlaceTemplate : _rowTemplate,
                                place++ < _entriesPerColumn ? _leftColumn : _rightColumn);
    row.Show(leaderboard, value);
    // The id is copied, since values ends with this function while the button lives on.
    row.GetObject().GetOrAdd<Button>().clicked.Add(
        this, [this, &row, id = value.PlayerId] { OpenPlayerCard(id, row); });
  }
}

void WidgetLeaderboard::OpenPlayerCard(int32_t playerId, Component& row) {
  // The id also tells which tap counts. After taps on A and then B, the answer for A finds B's id
  // here and is ignored, and the answer for B opens the card. A tap on the player's own row is
  // asked for too but opens nothing.
  _openingPlayerCard = playerId;
  auto* players = GetService<PlayerInfoService>();
  auto& tapped = row.GetObject().GetOrAdd<BusyGroup>();
  tapped.While(players->RequestPlayerInfo(playerId)).Then(*this, [=, this](const auto& reply) {
    // He may have tapped another row since, or turned the page.
    if (_openingPlayerCard != playerId) return;
    _openingPlayerCard = 0;
    if (!reply || playerId == int32_t(players->LocalPlayerInfo().PlayerId)) return;
    if (!IsStillThere(*this)) return;
    InspectPlayer(*this, *reply.Answer.PlayerInfoAndStats, ContactActions::Hidden);
  });
}

void WidgetLeaderboard::OnOwnRow(const ReceivedPlayerRankAndScore& event) {
  const LeaderboardDetails* leaderboard = AnsweredLeaderboard(event.LeaderboardKey);
  if (!leaderboard) return;
  _playerEntry->GetObject().SetActive(!event.PlayerLeaderboardDetails.empty());
  if (event.PlayerLeaderboardDetails.empty()) return;

  const LeaderboardValue& own = event.PlayerLeaderboardDetails.begin()->second;
  _playerEntry->Show(*leaderboard, own);
  // A rating of 299 is hidden and 300 is shown; scores of other boards are shown whatever they
  // are.
  _playerEntry->SetScoreShown(leaderboard->Name != kRatingBoard || own.Score >= kLowestRatingShown);
  // Whether a board is ranked is read from its title, in any case of letters. On such a board rank
  // 999 still has its badge and 1000 has none; other boards keep it at any rank.
  const bool isRanked = Alphabet::ToLower(leaderboard->Title).find("ranked") != std::string::npos;
  if (_rankIndexBadge) _rankIndexBadge->SetActive(!isRanked || own.Rank < HideRankIndexAtNumber);
  ShowArrow(leaderboard->Name, own.Rank);
}

void WidgetLeaderboard::ShowArrow(const std::string& leaderboardName, int32_t rank) {
  auto* state = GetService<AppState>();
  const std::string key = kLastPlayerIndex + leaderboardName;
  // Read before the new rank is stored over it. -1 means that none was stored yet, and then there
  // is no arrow.
  const int before = state->GetStateVariable(key, -1);
  // Rows also come while the player is on another page, as after a lost connection.
  if (UiRoot::Of(GetObject())->IsEnabled()) state->SetStateVariable(key, int(rank));

  const bool hasMoved = before > 0 && before != rank;
  // The bounce below scales relative to the present size. One cut off halfway would leave the
  // arrow at a wrong size for the next to start from.
  CompleteTweens(*_playerEntryArrow);
  _playerEntryArrow->GetObject().SetActive(hasMoved);
  if (!hasMoved) return;
  // A smaller rank is better: from 12 to 8 is a rise, and the arrow is turned by 180 degrees to
  // point up.
  const bool hasRisen = rank < before;
  _playerEntryArrow->SetRotation({0, 0, hasRisen ? 180.f : 0.f});
  _playerEntryArrow->Find<Image>()->SetColor(hasRisen ? _risenColor : _fallenColor);
  // Four yoyo loops go out and back twice, so the arrow ends at the size it began with.
  ScaleTo(*_playerEntryArrow, 2, 0.1).Relative().Loops(4, Loop::Yoyo);
}

Task WidgetLeaderboard::CountDown(DateTime resetTime) {
  while (DateTime::UtcNow() <= resetTime) {
    const TimeSpan left = resetTime - DateTime::UtcNow();
    // Hours() leaves out whole days, so the timer would mislead while a day or more is left; the
    // label that holds it is hidden until then.
    _resetLabel->SetActive(left.Days() < 1);
    _resetTimer->SetText(
        fmt::format("{:02}:{:02}:{:02}", left.Hours(), left.Minutes(), left.Seconds()));
    co_await Pause(1);
  }
  // A reset time already past skips the loop, so the label has to be switched on here as well.
  _resetLabel->SetActive(true);
  _resetTimer->SetText("---");
}
