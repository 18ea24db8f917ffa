#pragma once

#include <type_traits>
#include <typeinfo>

#include "engine/scene/ComponentType.h"

class IArticleScreen;
struct ArticleBase;

/// Which screen shows which kind of article. The queue of pop-ups knows only its own; the features
/// above it bring the others.
namespace ArticleScreens {
using Screen = const ComponentType& (*)();

void Add(const std::type_info& kind, Screen screen);
/// Null for a kind that no screen shows.
const ComponentType* For(const ArticleBase& article);
}  // namespace ArticleScreens

/// Stands in a screen's .cpp: `const ShowsArticles<CharacterDialogScreen, Dialog> dialogs;`
template <class Screen, class... Kinds>
requires std::is_base_of_v<IArticleScreen, Screen>
struct ShowsArticles {
  ShowsArticles() {
    const auto screen = []() -> const ComponentType& { return ComponentType::Of<Screen>(); };
    (ArticleScreens::Add(typeid(Kinds), screen), ...);
  }
};
