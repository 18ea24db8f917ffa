/*
 * Prepares what is shown around the start of a match: the text lines, the favourite tiles and the
 * retreat when the match ends. The three selection handlers share one pattern: each stores its own
 * name and has Refresh rebuild the whole text, so the commands may come in any order, and a later
 * one replaces the name before it.
 */
#include "match/start/MatchmakingDetails.h"

#include "core/GameEventDispatcher.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "match/ending/WinScreenAnimator.h"
#include "menu/profile/PlayerFavoriteView.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/MapOffer.h"
#include "protocol/lobby/TeamBuilderDeckOffer.h"
#include "protocol/match/GameOver.h"
#include "protocol/players/PlayerCustomProfile.h"

REGISTER_COMPONENT(MatchGameModeAndMapText);
REGISTER_COMPONENT(MatchmakingScreenPlayerFavoritesLayout);
REGISTER_COMPONENT(HideWhenMatchEnds);

void MatchGameModeAndMapText::Enabled() {
  Listen(&MatchGameModeAndMapText::OnMapSelected);
  Listen(&MatchGameModeAndMapText::OnGameModeSelected);
  Listen(&MatchGameModeAndMapText::OnDeckSelected);
}

void MatchGameModeAndMapText::OnMapSelected(const MapSelectedCommand& command) {
  _mapName = command.map_selected.name;
  Refresh();
}

void MatchGameModeAndMapText::OnGameModeSelected(const GameModeSelectedCommand& command) {
  // The deck group's name will speak for the team builder.
  const GameModeDbRecord& mode = command.game_mode_selected;
  // With the team builder the mode's name isn't stored, so unless another mode was named before,
  // only the map and the deck group have lines.
  if (mode.id != GameMode::TeamBuilder) _modeName = mode.name;
  Refresh();
}

void MatchGameModeAndMapText::OnDeckSelected(const TeamBuilderDeckSelectedCommand& command) {
  _deckName = command.team_builder_deck_selected.name;
  Refresh();
}

void MatchGameModeAndMapText::Refresh() {
  std::string lines;
  for (const std::string& name : {_mapName, _modeName, _deckName}) {
    // The break is put before a line only if another stands above it: a map and a deck without a
    // mode make two lines, with no gap between them.
    if (!name.empty()) lines += (lines.empty() ? "" : "\n") + Texts::Say(name);
  }
  _textMesh->SetText(lines);
}

void MatchmakingScreenPlayerFavoritesLayout::Init(const CustomProfileFavorites& favorites) {
  // The old tiles go first, so that another Init replaces the row instead of lengthening it.
  for (Object* tile : layoutRoot->Children()) tile->Discard();
  using enum FavoriteType;
  for (const auto& [id, type] :
       {std::pair(favorites.Pro, Pro), std::pair(favorites.Friend, Friend),
        std::pair(favorites.Power, Power), std::pair(favorites.Skin, Skin)}) {
    // An id of 0 or below gets no tile: with 3, 0, 5 and 0 the row holds the pro and the power.
    if (id > 0) Instantiate(_tileTemplate, layoutRoot).Init(id, type);
  }
}

void HideWhenMatchEnds::Enabled() {
  Listen(&HideWhenMatchEnds::OnGameOver);
  Listen(&HideWhenMatchEnds::OnCovered);
}

void HideWhenMatchEnds::OnGameOver(const GameOverCommandV2&) {
  Get<UiRoot>()->SetLayer("Draft");  // below the results
}

void HideWhenMatchEnds::OnCovered(const ResultsCoverMatch&) {
  GetObject().SetActive(false);
}
