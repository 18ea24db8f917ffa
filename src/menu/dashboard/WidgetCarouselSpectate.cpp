/*
 * Turns the latest lobby update into at most three buttons for watching live matches.
 * OnLobbyUpdate stores the whole response and CreateWidgets draws from it; the timed loop calls
 * CreateWidgets too, so between updates it redraws the same data. SelectMatches filters, ranks and
 * cuts the list, and ShowMatches then fits it to the buttons that already stand there, matching
 * them by match id. A new button goes through Initialize, which ends in Refresh; one that stays
 * gets Refresh alone.
 */
#include "menu/dashboard/WidgetCarouselSpectate.h"

#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"

REGISTER_COMPONENT(WidgetCarouselSpectateButton);
REGISTER_COMPONENT(WidgetCarouselSpectate);

namespace {
constexpr int64_t kWinningScore = 20;

/// The lower, the better to watch.
std::pair<int64_t, int64_t> Calmness(const MatchInfo& match) {
  // Far above real distances, so a match without scores, or without exactly two, sorts behind the
  // others.
  constexpr int64_t kUnknown = std::numeric_limits<int32_t>::max();
  int64_t toWin = kUnknown;
  // Scores 17 and 12 give {3, 5}, scores 17 and 16 give {3, 1}: both are three points from the
  // end, and the smaller gap puts the second first.
  for (const int32_t score : match.scores) toWin = std::min(toWin, std::abs(score - kWinningScore));
  return {toWin, match.scores.size() == 2 ? std::abs(int64_t(match.scores[0]) - match.scores[1])
                                          : kUnknown};
}
}  // namespace

void WidgetCarouselSpectateButton::Created() {
  _button->clicked.Add(this, &WidgetCarouselSpectateButton::Join);
}

void WidgetCarouselSpectateButton::Initialize(const MatchInfo& match) {
  const auto name = [&](size_t side) {
    return side < match.names.size() ? EscapeMarkup(match.names[side]) : "";
  };
  // With both portraits off, ShowPortraits can't take its early return, so this match's own pros
  // are looked up.
  _imagePlayer0->SetEnabled(false);
  _imagePlayer1->SetEnabled(false);
  _imageRanked->SetActive(match.Ranked);
  _textVersus->SetText(name(1) + "\n<size=50%>\nVS</size>\n" + name(0));
  if (_textInfo) _textInfo->Say(match.DisplayName, {});
  Refresh(match);
}

void WidgetCarouselSpectateButton::Refresh(const MatchInfo& match) {
  const auto score = [&](size_t side) {
    return side < match.scores.size() ? std::to_string(match.scores[side]) : "";
  };
  // Stored first, because ShowPortraits reads the pros and scores from here.
  _matchInfo = match;
  _button->SetInteractable(true);  // even after a tap that led nowhere
  ShowPortraits();
  _textSpectatorCount->SetText(std::to_string(match.spectator_count));
  _textScorePlayer0->SetText(score(0));
  _textScorePlayer1->SetText(score(1));
}

void WidgetCarouselSpectateButton::ShowPortraits() {
  // Until the first point, the players may still be choosing their pros.
  const bool hasBegun =
      std::ranges::any_of(_matchInfo.scores, [](int32_t score) { return score > 0; });
  // If either portrait is still off, both are asked for again at the next refresh, even late in
  // the match.
  if (hasBegun && _imagePlayer0->IsEnabled() && _imagePlayer1->IsEnabled()) return;
  ShowPro(0, *_imagePlayer0, *_imageBackgroundPlayer0);
  ShowPro(1, *_imagePlayer1, *_imageBackgroundPlayer1);
}

void WidgetCarouselSpectateButton::ShowPro(size_t side, Image& portrait, Image& background) {
  using namespace AssetLoaderExtensionMethods;
  // A side without an entry counts as id 0. A record with id 0 still colours the background but
  // shows no portrait.
  const int32_t id = side < _matchInfo.ProIds.size() ? _matchInfo.ProIds[side] : 0;
  const ProfessionalDbRecord& pro = GetService<ProfessionalDatabaseService>()->GetRecord(id);
  background.SetColor(pro.GetColor(side == 0, true));
  if (pro.id == 0) return portrait.SetEnabled(false);
  SetSpriteWithAssetKey(
      portrait, GetPreviewPortraitAssetKey(pro.Name), [&portrait] { portrait.SetEnabled(false); },
      [&portrait](const Sprite&) { portrait.SetEnabled(true); });
}

void WidgetCarouselSpectateButton::Join() {
  const MatchJoinRequest request{.matchId = _matchInfo.id};
  if (GetService<PresenceManager>()->PlayGame(request)) _button->SetInteractable(false);
}

void LiveMatchPlaces::ShowMatches(const std::vector<MatchInfo>& matches) {
  _textPrompt->SetActive(matches.empty());
  using Button = WidgetCarouselSpectateButton;
  // Ended matches go first, so that their places are free for the new ones below. With A, B, C on
  // show and C, D, A coming in, B goes, A and C stay put and D takes the second place.
  RecycleWidgetsWhere<Button>([&](Button& button) {
    return std::ranges::count(matches, button.MatchId(), &MatchInfo::id) == 0;
  });
  // Only moves forward, as the places behind it are taken. There must be a place for each match,
  // since nothing here stops the search.
  size_t place = 0;
  for (const MatchInfo& match : matches) {
    const auto isShown = [&](Button& button) { return button.MatchId() == match.id; };
    if (Button* button = GetWidgetWhere(_templateSpectateButton, isShown)) {
      button->Refresh(match);
      continue;
    }
    while (PlaceAt(place).Find<Button>(Search::All)) ++place;
    Spawn(_templateSpectateButton, PlaceAt(place)).Initialize(match);
  }
}

std::vector<MatchInfo> WidgetCarouselSpectate::SelectMatches(std::vector<MatchInfo> matches) {
  std::erase_if(matches, [](const MatchInfo& each) {
    return each.NumberOfPlayers() < 2 || each.GameType == GameType::Tutorial;
  });
  // Stable, so matches of equal rank keep the server's order. The cut must come after it, or good
  // matches could be lost.
  std::ranges::stable_sort(matches, {}, Calmness);
  if (matches.size() > kMaxDisplayedMatches) matches.resize(kMaxDisplayedMatches);
  return matches;
}

void WidgetCarouselSpectate::OnLobbyUpdate(const LobbyUpdateResponse& response) {
  _lastLobbyResponse = response;
  CreateWidgets();
}

void WidgetCarouselSpectate::CreateWidgets() {
  if (!_lastLobbyResponse) return;
  const std::vector<MatchInfo> selected = SelectMatches(_lastLobbyResponse->match_info_list);
  ShowMatches(selected);
  _matches->SetActive(!selected.empty());
}

void WidgetCarouselSpectate::PeridocallyRefreshSpectateButtons() {
  // Otherwise a second call would leave two loops running.
  _refreshing.Stop();
  _refreshing = Run(RefreshNowAndThen());
}

Task WidgetCarouselSpectate::RefreshNowAndThen() {
  for (;;) {
    co_await Pause(_refreshTime);
    CreateWidgets();
  }
}
