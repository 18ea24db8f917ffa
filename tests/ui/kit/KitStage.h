#pragma once

#include "engine/scene/Template.h"
#include "tests/engine/ui/Stage.h"

/// A screen for parts of the kit, which come from templates as in the game.
struct KitStage : Stage {
  Object& Make(std::string text) {
    const auto file = TemplateFile::Read("Template", std::move(text));
    file->Prepare();
    EXPECT_THAT(file->Faults(), testing::IsEmpty());
    return Instantiate(Template<>(std::shared_ptr<const TemplateFile>(file)), root);
  }
  template <class T>
  T& Make(std::string text) {
    return *Make(std::move(text)).Get<T>();
  }
  template <class T = Component>
  T& Part(const char* name) {
    return *root.FindByName(name)->Get<T>();
  }
  Rect& Place(const char* name) { return root.FindByName(name)->GetRect(); }
};
