#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Template.h"

/// What widgets are made from: a template, or an example that stands in the scene.
class WidgetSource {
 public:
  template <class T>
  WidgetSource(const Template<T>& source) : _file(source.file) {}            // NOLINT
  WidgetSource(const Component& example) : _example(example.GetObject()) {}  // NOLINT
  WidgetSource(Object& example) : _example(example) {}                       // NOLINT

  std::string Name() const;
  /// A new one, switched on or off before anything in it runs.
  Object& Make(Under parent, std::string name, bool active) const;
  bool operator==(const WidgetSource&) const = default;

 private:
  std::shared_ptr<const TemplateFile> _file;
  Ref<Object> _example;
};

/// All that an owner has made from one source, in order.
class WidgetPool {
 public:
  explicit WidgetPool(WidgetSource source) : Template(std::move(source)) {}

  Object& Spawn(Under parent, bool activate);
  /// What isn't from here is left alone.
  void Recycle(const Object& instance);
  void RecycleAll();

  const WidgetSource Template;
  /// Some may have been destroyed by others.
  std::vector<Ref<Object>> Instances;
  /// Of `WidgetOwner::SpawnEach`: by the ids of their items.
  std::multimap<std::string, Ref<Object>> Shown;
};
