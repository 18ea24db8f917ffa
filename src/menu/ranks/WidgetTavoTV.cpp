#include "menu/ranks/WidgetTavoTV.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "menu/dashboard/WidgetCarouselSpectate.h"
#include "net/Ask.h"
#include "net/NetworkedConnection.h"

REGISTER_COMPONENT(WidgetTavoTV);

void WidgetTavoTV::Enabled() {
  Listen(&WidgetTavoTV::CreateWidgets);
  _asking = Run(AskAgainAndAgain());
}

Task WidgetTavoTV::AskAgainAndAgain() {
  for (;;) {
    co_await Until([this] { return GetService<NetworkedConnection>()->IsConnected(); });
    co_await Ask<LobbyUpdateResponse>(*this, LobbyUpdateRequest{});
    // Who comes back to the app finds no matches that were over long ago.
    co_await Pause(_refreshTime, Pause::Clock::Real);
  }
}

void WidgetTavoTV::CreateWidgets(const LobbyUpdateResponse& lobby) {
  using MatchButton = WidgetCarouselSpectateButton;
  const std::vector<MatchInfo>& matches = lobby.match_info_list;
  RecycleWidgetsWhere<MatchButton>([&](MatchButton& button) {
    return std::ranges::count(matches, button.MatchId(), &MatchInfo::id) == 0;
  });
  for (int place = 0; const MatchInfo& match : matches) {
    Rect& row = RowAt(size_t(place / kMaxDisplayedMatches));
    MatchButton* button = GetWidgetWhere(
        _templateSpectateButton, [&](MatchButton& each) { return each.MatchId() == match.id; });
    if (button) {
      button->Refresh(match);
      button->GetObject().SetParent(&row.GetObject());
    } else {
      button = &Spawn(_templateSpectateButton, row);
      button->Initialize(match);
    }
    button->GetObject().SetSiblingIndex(place++ % kMaxDisplayedMatches);
  }
  // Only now: a row that goes would take along the buttons that have moved up from it.
  const int rowsNeeded = (int(matches.size()) - 1) / kMaxDisplayedMatches + 1;
  for (; int(_rows.size()) > rowsNeeded; _rows.pop_back()) _rows.back()->GetObject().Discard();
  _textPrompt->SetActive(matches.empty());
}

Rect& WidgetTavoTV::RowAt(size_t index) {
  if (index == _rows.size()) {
    Object& row = Instantiate(_templateRow, _matchRows);
    row.SetName(fmt::format("Row {}", index));
    _rows.emplace_back(row.GetRect());
  }
  return *_rows[index];
}
