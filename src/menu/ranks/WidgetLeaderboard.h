#pragma once

#include <string>
#include <vector>

#include "data/social/LeaderboardService.h"
#include "engine/device/DateTime.h"
#include "ui/binding/PictureLoad.h"
#include "ui/screens/WidgetOwner.h"

class GroupFade;
class Image;
class Text;
class WidgetRanking;

/// The small picture of what a leaderboard counts. It is off until it has one.
class WidgetScoreIcon : public Component {
 public:
  /// Without a name it hides.
  void SetIcon(const std::string& iconName);

 private:
  Ref<Image> _image;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(WidgetScoreIcon, (Component), (), (), (_image))
};

/// A player's place, name and score on a leaderboard.
class LeaderboardRow : public Component {
 public:
  void Show(const LeaderboardDetails& leaderboard, const LeaderboardValue& value);
  void SetScoreShown(bool shown);

 private:
  // Set in the template.
  Ref<Text> _textName, _textRank, _textScore;
  Ref<WidgetRanking> _widgetRanking;
  Ref<WidgetScoreIcon> _scoreIcon;

  BOOST_DESCRIBE_CLASS(LeaderboardRow, (Component), (), (),
                       (_textName, _textRank, _textScore, _widgetRanking, _scoreIcon))
};

/// The leaderboards, one at a time: the best in two columns, the player's own row with an arrow
/// when his place has changed since he last looked, and on a board's last day the time until it
/// begins anew. A tap on a row shows that player's profile.
class WidgetLeaderboard : public WidgetOwner {
 public:
  /// Ranked players from this place on aren't told it.
  static constexpr int HideRankIndexAtNumber = 1000;

  void Previous() { TurnPage(-1); }
  void Next() { TurnPage(1); }

  void Created() override;

 private:
  void OnVisible();
  void OnLeaderboards();
  void OnTopRows(const ReceivedTopLeaderboard& event);
  void OnOwnRow(const ReceivedPlayerRankAndScore& event);

  void TurnPage(int step);
  /// The sun, for when the answer takes long.
  void ShowLoading();
  /// `step`: to which side the page turns, if it does.
  void RefreshCurrent(int step = 0);
  /// Null when the answer is for a page that the player has left.
  const LeaderboardDetails* AnsweredLeaderboard(const std::string& key) const;
  void ShowRows(const LeaderboardDetails& leaderboard, const LeaderboardValuesByRank& byRank);
  void ShowArrow(const std::string& leaderboardName, int32_t rank);
  void OpenPlayerCard(int32_t playerId, Component& row);
  /// At its end the service reads the boards again.
  Task CountDown(DateTime resetTime);

  // Set in the template.
  Ref<Object> _page;  // what the buttons turn
  Ref<Text> _leaderboardTitle, _leaderboardSubTitle;
  Ref<WidgetScoreIcon> _headerIcon;
  Ref<Rect> _leftColumn, _rightColumn;
  Template<LeaderboardRow> _firstPlaceTemplate, _rowTemplate;
  Ref<LeaderboardRow> _playerEntry;
  Ref<Rect> _playerEntryArrow;  // points down until it is turned
  Color _risenColor, _fallenColor;
  Ref<Object> _rankIndexBadge = MayBeMissing;
  Ref<GroupFade> _loadingGroup;
  Ref<Object> _resetRoot;
  Ref<Object> _resetLabel;  // with the timer in it
  Ref<Text> _resetTimer;
  int _entriesPerColumn = 5;
  int _refreshThresholdSeconds = 30;

  std::vector<LeaderboardDetails> _leaderboards;
  int _currentLeaderboardIndex = 0;
  ReceivedTopLeaderboard _shown;   // turned to without a line, the current one isn't shown yet
  int32_t _openingPlayerCard = 0;  // who is asked for; 0: nobody
  DateTime _lastRefresh;           // because the page was opened
  TaskHandle _countdown;

  BOOST_DESCRIBE_CLASS(WidgetLeaderboard, (WidgetOwner), (Previous, Next), (),
                       (_page, _leaderboardTitle, _leaderboardSubTitle, _headerIcon, _leftColumn,
                        _rightColumn, _firstPlaceTemplate, _rowTemplate, _playerEntry,
                        _playerEntryArrow, _risenColor, _fallenColor, _rankIndexBadge,
                        _loadingGroup, _resetRoot, _resetLabel, _resetTimer, _entriesPerColumn,
                        _refreshThresholdSeconds))
};
