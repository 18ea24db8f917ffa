/*
 * Keeps one pool for each source, made on first request, and sends widgets back through the pool
 * that holds them. What is left is recycled when the owner is destroyed.
 */
#include "ui/screens/WidgetOwner.h"

#include "engine/Log.h"

void WidgetOwner::Destroyed() {
  LogInfo("Recycling {}", GetObject().Name());
  RecycleAllWidgets();
}

WidgetPool& WidgetOwner::PoolOf(const WidgetSource& source) {
  const auto found = std::ranges::find(pools, source, &WidgetPool::Template);
  // The reference outlives later additions, since a `std::list` doesn't move its elements.
  return found == pools.end() ? pools.emplace_back(source) : *found;
}

void WidgetOwner::RecycleWidget(const Component* widget) {
  if (!widget) return;
  // The widget doesn't tell its source, so every pool is asked; those without it do nothing.
  for (WidgetPool& pool : pools) pool.Recycle(widget->GetObject());
}

void WidgetOwner::RecycleWidgets(const WidgetSource& source) {
  // Out of the list first: what is switched off may ask for widgets.
  std::list<WidgetPool> recycled;
  const auto found = std::ranges::find(pools, source, &WidgetPool::Template);
  if (found == pools.end()) return;
  recycled.splice(recycled.end(), pools, found);
  recycled.front().RecycleAll();
}

void WidgetOwner::RecycleWidgetsInParent(const WidgetSource& source, Under parent) {
  // Gathered first, because recycling erases from the `Instances` that this loop walks.
  std::vector<Object*> there;
  for (const Ref<Object>& instance : PoolOf(source).Instances) {
    if (instance && instance->Parent() == parent.Parent()) there.push_back(instance.Get());
  }
  RecycleWidgets(source, there);
}

void WidgetOwner::RecycleAllWidgets() {
  for (WidgetPool& pool : std::exchange(pools, {})) pool.RecycleAll();
}
