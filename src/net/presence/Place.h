#pragma once

#include <utility>
#include <vector>

#include "engine/scene/Component.h"

class IHasPages;

/// Where the player was when this was made: the scene, its pages, and the screens that he had open.
class Place {
 public:
  explicit Place(const Component& context);

  /// He has gone nowhere since; what he has closed doesn't count. Never true at the board, where
  /// nothing opens by itself.
  bool IsHere() const;
  /// Nothing lay over the scene.
  bool IsUncovered() const { return _scene && _covers.empty(); }
  /// It was the dashboard, with nothing over it.
  bool IsHome() const { return _isHome && _covers.empty(); }
  /// It was a match, with nothing over it.
  bool IsBoard() const { return _isPlaying && _covers.empty(); }

 private:
  Ref<const Component> _context;
  Ref<Object> _scene;  ///< none on the way to another
  bool _isHome = false, _isPlaying = false;
  std::vector<std::pair<Ref<IHasPages>, int>> _pages;
  std::vector<Ref<Object>> _covers;
};
