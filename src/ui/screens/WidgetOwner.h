#pragma once

#include <fmt/format.h>

#include <functional>
#include <list>

#include "ui/screens/WidgetPool.h"

namespace detail {
template <class S>
struct WidgetOf {
  using Type = S;
};
template <class T>
struct WidgetOf<Template<T>> {
  using Type = T;
};
}  // namespace detail

/// The component that a source's widgets have: `Row` for a `Template<Row>` as for a live `Row`.
template <class S>
using WidgetFrom = typename detail::WidgetOf<S>::Type;
template <class S>
concept WidgetTemplate = std::is_constructible_v<WidgetSource, const S&>;

/// The base of screens and widgets that show as many of something as there are: rows, cards,
/// rewards. It makes them, finds them again, and takes them along when it goes.
///
///     class FriendList : public WidgetOwner {
///       void Show(const std::vector<Friend>& friends) {
///         SpawnEach(_rowTemplate, _rows, friends, &Friend::Id, &FriendRow::Show);
///       }
///       Template<FriendRow> _rowTemplate;
///       Ref<Rect> _rows;
///     };
///
/// A source is a template, or an example in the scene: `Spawn(*_exampleRow, _rows)`. Each widget is
/// a new one, and recycling destroys it: nothing of its former life is left over.
class WidgetOwner : public Component {
 public:
  template <class T>
  using Where = std::function<bool(T&)>;
  template <class T>
  using Widgets = std::vector<T*>;

  /// Overrides call it.
  void Destroyed() override;

  /// The first that the condition holds for, or null.
  template <WidgetTemplate S>
  WidgetFrom<S>* GetWidgetWhere(const S& source, const Where<WidgetFrom<S>>& condition) {
    for (WidgetFrom<S>* widget : GetWidgets(source)) {
      if (condition(*widget)) return widget;
    }
    return nullptr;
  }

  // In the order in which they were made, source by source. They are added to a list that is
  // passed.

  template <class T>
  Widgets<T> GetWidgets(Widgets<T> result = {}) const {
    return GetWidgetsWhere<T>(nullptr, std::move(result));
  }
  template <WidgetTemplate S>
  Widgets<WidgetFrom<S>> GetWidgets(const S& source, Widgets<WidgetFrom<S>> result = {}) {
    return GetWidgetsWhere(source, nullptr, std::move(result));
  }
  /// Without a condition: all that have the component.
  template <class T>
  Widgets<T> GetWidgetsWhere(const Where<T>& condition, Widgets<T> result = {}) const {
    for (const WidgetPool& pool : pools) Collect(pool, condition, result);
    return result;
  }
  template <WidgetTemplate S>
  Widgets<WidgetFrom<S>> GetWidgetsWhere(const S& source, const Where<WidgetFrom<S>>& condition,
                                         Widgets<WidgetFrom<S>> result = {}) {
    Collect(PoolOf(source), condition, result);
    return result;
  }

 protected:
  /// Switch it on later to fill it before it is `Created`.
  template <WidgetTemplate S>
  WidgetFrom<S>& Spawn(const S& source, Under parent, bool activate = true) {
    Object& made = PoolOf(source).Spawn(parent, activate);
    return made.GetOrAdd<WidgetFrom<S>>();
  }

  /// One for each item, in their order. An item that is still there keeps its widget, which shows
  /// it anew, and a finger on that isn't lost. No widget ever shows another item.
  template <WidgetTemplate S, class Items, class Id, class Show>
  void SpawnEach(const S& source, Under parent, const Items& items, Id idOf, Show show) {
    auto former = std::exchange(PoolOf(source).Shown, {});
    int place = parent.Parent()->ChildCount();
    for (const auto& [id, widget] : former) {
      if (widget) place = std::min(place, widget->SiblingIndex());
    }
    for (const auto& item : items) {
      const std::string id = fmt::to_string(std::invoke(idOf, item));
      const auto kept = former.extract(id);
      const bool isThere = kept && kept.mapped() && !kept.mapped()->IsDoomed();
      Object& widget = isThere ? *kept.mapped() : Spawn(source, parent).GetObject();
      widget.SetSiblingIndex(place++);
      PoolOf(source).Shown.emplace(id, widget);
      std::invoke(show, *widget.template Get<WidgetFrom<S>>(), item);
    }
    for (const auto& [id, widget] : former) {
      if (widget) PoolOf(source).Recycle(*widget);
    }
  }

  /// Null, and what isn't from here, is left alone.
  void RecycleWidget(const Component* widget);
  /// All that were made from it.
  void RecycleWidgets(const WidgetSource& source);
  template <class T>
  void RecycleWidgets(const WidgetSource& source, const std::vector<T*>& widgets) {
    WidgetPool& pool = PoolOf(source);
    for (T* widget : widgets) {
      if (widget) pool.Recycle(ObjectOf(*widget));
    }
  }
  void RecycleWidgetsInParent(const WidgetSource& source, Under parent);
  template <class T>
  void RecycleWidgetsWhere(const Where<T>& condition) {
    for (T* widget : GetWidgetsWhere<T>(condition)) RecycleWidget(widget);
  }
  template <WidgetTemplate S>
  void RecycleWidgetsWhere(const S& source, const Where<WidgetFrom<S>>& condition) {
    RecycleWidgets(source, GetWidgetsWhere(source, condition));
  }
  void RecycleAllWidgets();

 private:
  static const Object& ObjectOf(const Object& object) { return object; }
  static const Object& ObjectOf(const Component& component) { return component.GetObject(); }

  WidgetPool& PoolOf(const WidgetSource& source);
  template <class T>
  static void Collect(const WidgetPool& pool, const Where<T>& condition, Widgets<T>& result) {
    for (const Ref<Object>& instance : pool.Instances) {
      T* widget = instance && !instance->IsDoomed() ? instance->Get<T>() : nullptr;
      if (widget && (!condition || condition(*widget))) result.push_back(widget);
    }
  }

  /// One for each source, in the order of their first use. A list: what a widget does when it is
  /// made may add more.
  std::list<WidgetPool> pools;

  BOOST_DESCRIBE_CLASS(WidgetOwner, (Component), (), (), ())
};
