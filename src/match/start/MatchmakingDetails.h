#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class PlayerFavoriteView;
class Text;
struct CustomProfileFavorites;
struct GameModeSelectedCommand;
struct GameOverCommandV2;
struct MapSelectedCommand;
struct ResultsCoverMatch;
struct TeamBuilderDeckSelectedCommand;

/// What the match will be, as far as it has been chosen: map, mode and deck group, a line each.
class MatchGameModeAndMapText : public Component {
 public:
  void Enabled() override;

 private:
  void OnMapSelected(const MapSelectedCommand& command);
  void OnGameModeSelected(const GameModeSelectedCommand& command);
  void OnDeckSelected(const TeamBuilderDeckSelectedCommand& command);
  void Refresh();

  Ref<Text> _textMesh;

  std::string _mapName, _modeName, _deckName;

  BOOST_DESCRIBE_CLASS(MatchGameModeAndMapText, (Component), (), (), (_textMesh))
};

/// The row of a player's favourites below their card: a tile for each that they have chosen.
class MatchmakingScreenPlayerFavoritesLayout : public Component {
 public:
  void Init(const CustomProfileFavorites& favorites);

 private:
  Ref<Object> layoutRoot;
  Template<PlayerFavoriteView> _tileTemplate;

  BOOST_DESCRIBE_CLASS(MatchmakingScreenPlayerFavoritesLayout, (Component), (), (),
                       (layoutRoot, _tileTemplate))
};

/// A match can end before it has begun, when the opponent leaves. What leads into it then stays
/// until the results have covered it: nobody has played on the board behind.
class HideWhenMatchEnds : public Component {
 public:
  void Enabled() override;

 private:
  void OnGameOver(const GameOverCommandV2& command);
  void OnCovered(const ResultsCoverMatch& event);

  BOOST_DESCRIBE_CLASS(HideWhenMatchEnds, (Component), (), (), ())
};
