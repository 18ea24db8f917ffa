/*
 * Maps kinds of articles to the screens that show them; `ShowsArticles` objects fill the map and
 * `For` reads it.
 */
#include "data/game/ArticleScreens.h"

#include <map>
#include <typeindex>

#include "protocol/menu/Popup.h"

namespace {
std::map<std::type_index, ArticleScreens::Screen>& ScreensByKind() {
  // Made at first use, since a `ShowsArticles` object in another .cpp may register before this
  // file's own statics exist.
  static std::map<std::type_index, ArticleScreens::Screen> screens;
  return screens;
}
}  // namespace

void ArticleScreens::Add(const std::type_info& kind, Screen screen) {
  ScreensByKind()[kind] = screen;
}

const ComponentType* ArticleScreens::For(const ArticleBase& article) {
  const auto found = ScreensByKind().find(typeid(article));
  return found == ScreensByKind().end() ? nullptr : &found->second();
}
