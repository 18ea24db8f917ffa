#pragma once

#include <vector>

#include "menu/dashboard/WidgetCarouselSpectate.h"

struct TabChangedEvent;

/// All matches that are being played, in rows of three; a tap on one watches it. While it is on it
/// keeps asking the server for them, and the dashboard's carousel lives on the same answers.
class WidgetTavoTV : public LiveMatchPlaces {
 public:
  static constexpr size_t kMaxDisplayedMatches = 3;  ///< in a row

  void Enabled() override;
  void Disabled() override { _asking.Stop(); }

 private:
  Task AskAgainAndAgain();
  void CreateWidgets(const LobbyUpdateResponse& lobby);
  Object& PlaceAt(size_t index) override;
  void OnTabChanged(const TabChangedEvent& event);
  void DropEmptyRows();

  // Set in the template.
  MatchButton _templateSpectateButton;
  Template<> _templateRow;
  Ref<Rect> _matchRows;
  Ref<Object> _textPrompt;
  Seconds _refreshTime = 10;

  std::vector<Ref<Rect>> _rows;
  TaskHandle _asking;

  BOOST_DESCRIBE_CLASS(WidgetTavoTV, (LiveMatchPlaces), (), (),
                       (_templateSpectateButton, _templateRow, _matchRows, _textPrompt,
                        _refreshTime))
};
