/*
 * Compares two snapshots: IsHere takes a new one in the same context and holds it against what the
 * constructor recorded.
 */
#include "net/presence/Place.h"

#include "core/scenes/CoversMenu.h"
#include "core/scenes/ScreenManager.h"
#include "net/presence/PresenceManager.h"

Place::Place(const Component& context) : _context(context) {
  const auto* presence = context.GetService<PresenceManager>();
  if (!presence->IsTransitioning()) _scene = context.GetService<ScreenManager>()->SafeAreaParent();
  // Between two scenes the rest keeps its defaults, and IsHere, IsUncovered, IsHome and IsBoard
  // are all false.
  if (!_scene) return;
  _isPlaying = presence->ActiveGameType != GameType::Unknown;
  for (auto* each : _scene->FindAll<IHasPages>()) _pages.emplace_back(each, each->CurrentPage());
  const auto* menu = _scene->Find<IMenuPages>();
  _isHome = menu && menu->IsHome();
  for (Object* screen : context.GetService<ScreenManager>()->Covers()) {
    _covers.emplace_back(screen);
  }
}

// Pages that are gone count as unchanged. If A and B covered the scene, A alone still fits, but A
// and C don't.
bool Place::IsHere() const {
  const Place now(*_context);
  const auto isOpen = [](const auto& page) {
    return !page.first || page.first->CurrentPage() == page.second;
  };
  const auto wasOpen = [&](const auto& cover) { return std::ranges::count(_covers, cover) > 0; };
  return now._scene && now._scene == _scene && now._isPlaying == _isPlaying && !now.IsBoard() &&
         std::ranges::all_of(_pages, isOpen) && std::ranges::all_of(now._covers, wasOpen);
}
