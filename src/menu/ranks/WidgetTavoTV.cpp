/*
 * Keeps a grid of the matches being played up to date. While the widget is enabled, a task asks
 * for the lobby, pauses and asks again; CreateWidgets takes each answer, has the matches shown and
 * trims the rows. PlaceAt turns a running index into a spot in the grid and adds rows as they are
 * needed.
 */
#include "menu/ranks/WidgetTavoTV.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "net/Ask.h"
#include "net/NetworkedConnection.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(WidgetTavoTV);

void WidgetTavoTV::Enabled() {
  Listen(&WidgetTavoTV::CreateWidgets);
  Listen(&WidgetTavoTV::OnTabChanged);
  _asking = Run(AskAgainAndAgain());
}

Task WidgetTavoTV::AskAgainAndAgain() {
  for (;;) {
    co_await Until([this] { return GetService<NetworkedConnection>()->IsConnected(); });
    co_await Ask<LobbyUpdateResponse>(*this, LobbyUpdateRequest{});
    // Whoever comes back to the app finds no matches that were over long ago.
    co_await Pause(_refreshTime, Pause::Clock::Real);
  }
}

void WidgetTavoTV::CreateWidgets(const LobbyUpdateResponse& lobby) {
  ShowMatches(lobby.match_info_list);
  DropEmptyRows();
  _matchRows->GetObject().SetActive(!lobby.match_info_list.empty());
}

Object& WidgetTavoTV::PlaceAt(size_t index) {
  // Index 7 is row 2, child 1. At most one row is made per call, so indexes have to be asked for
  // without skipping a row, and the row template needs three children.
  const size_t row = index / kMaxDisplayedMatches;
  if (row == _rows.size()) {
    Object& made = Instantiate(_templateRow, _matchRows);
    made.SetName(fmt::format("Row {}", row));
    _rows.emplace_back(made.GetRect());
  }
  return *_rows[row]->GetObject().Child(int(index % kMaxDisplayedMatches));
}

void WidgetTavoTV::OnTabChanged(const TabChangedEvent& event) {
  if (event.newPage != MenuPage::LeaderboardAndTV) return;
  // Before he looks, the gaps that matches have left are closed.
  size_t place = 0;
  for (auto* button : _matchRows->GetObject().FindAll<WidgetCarouselSpectateButton>(Search::All)) {
    button->GetObject().SetParent(&PlaceAt(place++));
  }
  DropEmptyRows();
}

void WidgetTavoTV::DropEmptyRows() {
  // Only rows at the end go, and the first one stays. An empty row between others remains until
  // OnTabChanged moves the buttons up.
  while (_rows.size() > 1 &&
         !_rows.back()->GetObject().Find<WidgetCarouselSpectateButton>(Search::All)) {
    _rows.back()->GetObject().Discard();
    _rows.pop_back();
  }
}
