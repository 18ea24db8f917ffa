#pragma once

#include <vector>

#include "ui/screens/WidgetOwner.h"

class WidgetCarouselSpectateButton;
struct LobbyUpdateResponse;

/// All matches that are being played, in rows of three; a tap on one watches it. While it is on it
/// keeps asking the server for them, and the dashboard's carousel lives on the same answers.
class WidgetTavoTV : public WidgetOwner {
 public:
  static constexpr int kMaxDisplayedMatches = 3;  ///< in a row

  void Enabled() override;
  void Disabled() override { _asking.Stop(); }

 private:
  Task AskAgainAndAgain();
  void CreateWidgets(const LobbyUpdateResponse& lobby);
  Rect& RowAt(size_t index);

  // Set in the template.
  Template<WidgetCarouselSpectateButton> _templateSpectateButton;
  Template<> _templateRow;
  Ref<Rect> _matchRows;
  Ref<Object> _textPrompt;
  Seconds _refreshTime = 10;

  std::vector<Ref<Rect>> _rows;
  TaskHandle _asking;

  BOOST_DESCRIBE_CLASS(WidgetTavoTV, (WidgetOwner), (), (),
                       (_templateSpectateButton, _templateRow, _matchRows, _textPrompt,
                        _refreshTime))
};
