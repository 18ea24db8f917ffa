/*
 * Hands out widgets and takes them back for another use, from one pool for each source or name.
 * Spawn finds or makes the pool, gets an instance, lets its `IPoolable` parts know and only then
 * sets whether it is active; RecycleWidget switches it off first and tells the parts afterwards.
 * An instance must go back with a source that leads to the pool it came from, as nothing here
 * compares the two.
 */
#include "ui/spare/PoolManagementService.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(PoolingTransformResetter);

RecyclePool::RecyclePool(Object& privateCopy, std::string name, Object& recycling)
    : Template(privateCopy), TemplateName(std::move(name)), Recycling(recycling) {}

Object& RecyclePool::GetRecycledOrInst(Under parent) {
  // Those recycled without a new parent stay under the old one and may be destroyed with it.
  std::erase_if(Recycled, [](const Ref<Object>& waiting) { return !waiting; });
  const bool isNew = Recycled.empty();
  Object* instance;
  if (isNew) {
    ++SpawnCount;
    instance = &Instantiate(*Template, parent);
  } else {
    instance = Recycled.front().Get();
    Recycled.erase(Recycled.begin());
    instance->SetParent(parent.Parent());
  }
  for (IPoolable* part : instance->FindAll<IPoolable>(Search::All)) part->OnSpawn(isNew);
  return *instance;
}

void RecyclePool::Recycle(Object& instance, bool reparent) {
  // Twice in the list, one object would be handed out to two users.
  if (std::ranges::find(Recycled, &instance, &Ref<Object>::Get) != Recycled.end()) return;
  if (Recycled.size() >= MAX_POOL_SIZE) return instance.Discard();
  instance.SetActive(false);
  for (IPoolable* part : instance.FindAll<IPoolable>(Search::All)) part->OnRecycle();
  if (reparent) instance.SetParent(Recycling.Get());
  Recycled.emplace_back(instance);
}

Object& PoolManagementService::Recycling() {
  if (!_recycling) {
    _recycling = Object::Create("Recycling", &GetObject());
    _recycling->SetActive(false);
    _recycling->GetRect().FillParent();
  }
  return *_recycling;
}

Object& PoolManagementService::Spawn(const WidgetSource& source, Under parent, bool activate) {
  Object& instance = GetOrAddPool(source).GetRecycledOrInst(parent);
  instance.SetActive(activate);
  return instance;
}

void PoolManagementService::RecycleWidget(const WidgetSource& source, Object& instance,
                                          bool reparent) {
  GetOrAddPool(source).Recycle(instance, reparent);
}

void PoolManagementService::RecycleWidgets(const WidgetSource& source,
                                           const std::vector<Object*>& instances, bool reparent) {
  RecyclePool& pool = GetOrAddPool(source);
  for (Object* instance : instances) pool.Recycle(*instance, reparent);
}

RecyclePool& PoolManagementService::GetOrAddPool(const WidgetSource& source) {
  const std::string name = source.Name();
  for (Pool& each : pools) {
    if (each.source == source || each.pool.TemplateName == name) return each.pool;
  }
  Object& copy = source.Make(Recycling(), name, true);
  // Elements of a list stay where they are, so the returned reference holds while further pools
  // are added.
  return pools.emplace_back(Pool{source, RecyclePool(copy, name, Recycling())}).pool;
}

void PoolingTransformResetter::OnSpawn(bool newInstance) {
  Rect& rect = GetRect();
  // A new instance still has its template's values, so this is the time to note them.
  if (newInstance) {
    _sizeDelta = rect.SizeDelta();
    _anchorMin = rect.AnchorMin();
    _anchorMax = rect.AnchorMax();
    _anchoredPosition = rect.AnchoredPosition();
    _localScale = rect.Scale();
    _localRotation = rect.Rotation();
    return;
  }
  // The anchors go first, as size delta and anchored position are measured from them.
  rect.SetAnchors(_anchorMin, _anchorMax);
  rect.SetSizeDelta(_sizeDelta);
  rect.SetAnchoredPosition(_anchoredPosition);
  rect.SetScale(_localScale);
  rect.SetRotation(_localRotation);
}
