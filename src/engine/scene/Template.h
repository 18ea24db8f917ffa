#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/reflect/TypeInfo.h"
#include "engine/scene/Object.h"

class TemplateFile;

/// Where a new object goes: under an object, or under the one that a component sits on. Null is the
/// top of the world.
class Under {
 public:
  Under(std::nullptr_t) {}                                                // NOLINT
  Under(Object* parent) : _parent(parent) {}                              // NOLINT
  Under(Object& parent) : _parent(&parent) {}                             // NOLINT
  Under(const Component& component) : _parent(&component.GetObject()) {}  // NOLINT
  template <class T>
  Under(const Ref<T>& ref) : Under(*ref) {}  // NOLINT
  Object* Parent() const { return _parent; }

 private:
  Object* _parent = nullptr;
};

/// By key; null when it is neither loaded nor added.
std::shared_ptr<const TemplateFile> FindTemplate(std::string_view key);

namespace detail {
struct AnyTemplate {
  std::shared_ptr<const TemplateFile> file;
};
using Fill = std::function<void(Object& root)>;
Object& Instantiate(const AnyTemplate& source, Under parent, const ComponentType* wanted,
                    const Fill& fill);
Object& Copy(Object& original, Object* parent, const Fill& fill);
const TypeInfo& TemplateType();

template <class T>
struct Shape;
}  // namespace detail

/// A tree of objects as data, ready to be made as often as needed; `T` is the component that its
/// root has. A described field of this type takes a template's key or a node written in place:
///
///     Template<CoinSlot> _coinTemplate;                       // "coinTemplate": "Match/CoinSlot"
///     CoinSlot& slot = Instantiate(_coinTemplate, _pile);
///
/// What is made is switched on within the call, all its fields set. To fill it before `Created`:
///
///     Instantiate(_rowTemplate, _list, [&](Row& row) { row.Show(friend); });
///
/// Under a parent that is switched off, nothing runs until that is switched on.
///
/// The files are JSON with comments; see docs/templates.md for all that they can say.
template <class T = Object>
class Template : public detail::AnyTemplate {
 public:
  Template() = default;
  explicit Template(std::shared_ptr<const TemplateFile> source) { file = std::move(source); }
  /// By key. It must be loaded, or added with `AddTemplate`: else this stays empty.
  explicit Template(std::string_view key) { file = FindTemplate(key); }
  explicit operator bool() const { return file != nullptr; }
};

template <class T>
T& Instantiate(const Template<T>& source, Under parent,
               const std::function<void(std::type_identity_t<T>&)>& fill = {});

/// A copy of a live object and all below it, by default beside the original: what is described, as
/// it is now, with wired calls; no listeners, tasks or private state. References inside the tree
/// point into the copy, others where they did.
inline Object& Instantiate(Object& original) {
  return detail::Copy(original, original.Parent(), {});
}
inline Object& Instantiate(Object& original, Under parent, const detail::Fill& fill = {}) {
  return detail::Copy(original, parent.Parent(), fill);
}
template <class C>
requires std::is_base_of_v<Component, C> C& Instantiate(
    C& original, Under parent, const std::function<void(std::type_identity_t<C>&)>& fill = {});
template <class C>
requires std::is_base_of_v<Component, C> C& Instantiate(C& original) {
  return Instantiate(original, original.GetObject().Parent());
}

/// One template's text, read once. Its objects are built at the first use (or by `Prepare`) and
/// copied from then on. Belongs to the main thread, but for `Read`.
class TemplateFile {
 public:
  /// `key` names it, and its root when the file doesn't; `path` stands in error lines.
  static std::shared_ptr<TemplateFile> Read(std::string key, std::string text,
                                            std::string path = {});
  ~TemplateFile();

  const std::string& Key() const;
  /// The keys of all templates and assets that it names itself: load them before `Prepare`.
  const std::vector<std::string>& Needs() const;
  /// Builds it and logs what is wrong: all faults of the file, one line each. The rest works.
  void Prepare() const;
  const std::vector<std::string>& Faults() const;

 private:
  friend class TemplateBuilder;
  friend struct TemplateScope;
  friend Object& detail::Instantiate(const detail::AnyTemplate&, Under, const ComponentType*,
                                     const detail::Fill&);
  struct Contents;
  /// One that stands within another's text.
  static std::shared_ptr<TemplateFile> InPlace(const Contents& outer, const JsonValue& node,
                                               std::string key);
  explicit TemplateFile(std::unique_ptr<Contents> contents);
  std::unique_ptr<Contents> _contents;
};

/// A template from a text, for tests and for screens that code builds:
/// `Instantiate(TemplateFrom(R"({"Text": "OK"})"), parent)`.
template <class T = Object>
Template<T> TemplateFrom(std::string text, std::string key = "Template") {
  return Template<T>(TemplateFile::Read(std::move(key), std::move(text)));
}

/// Keeps a template for good under a key that others can name. It comes before loaded ones.
void AddTemplate(std::string key, std::string text);
/// The loaded templates, set by the assets module: null when the key isn't loaded.
extern std::shared_ptr<const TemplateFile> (*findLoadedTemplate)(std::string_view key);

template <class T>
T& Instantiate(const Template<T>& source, Under parent,
               const std::function<void(std::type_identity_t<T>&)>& fill) {
  if constexpr (std::is_same_v<T, Object>) {
    return detail::Instantiate(source, parent, nullptr, fill);
  } else {
    T* made = nullptr;
    detail::Instantiate(source, parent, &ComponentType::Of<T>(), [&](Object& root) {
      made = root.Get<T>();
      if (!made) made = &root.Add<T>();  // the file is broken, which was logged: the game goes on
      if (fill) fill(*made);
    });
    return *made;
  }
}

template <class C>
requires std::is_base_of_v<Component, C> C& Instantiate(
    C& original, Under parent, const std::function<void(std::type_identity_t<C>&)>& fill) {
  const auto components = original.GetObject().Components();
  size_t place = 0;
  while (components[place].get() != &original) ++place;
  C* made = nullptr;
  detail::Copy(original.GetObject(), parent.Parent(), [&](Object& root) {
    made = static_cast<C*>(root.Components()[place].get());
    if (fill) fill(*made);
  });
  return *made;
}

template <class T>
struct detail::Shape<Template<T>> {
  static const TypeInfo& Get() { return TemplateType(); }
};
