/*
 * Makes widgets from a template file or from an example in the scene, and remembers each pool's
 * instances until they are discarded.
 */
#include "ui/screens/WidgetPool.h"

#include "engine/device/Crypto.h"

std::string WidgetSource::Name() const {
  if (_example) return _example->Name();
  // The key "Kit/Overlay" gives "Overlay". Without a slash, `npos + 1` wraps to 0 and the whole
  // key is taken.
  return _file ? _file->Key().substr(_file->Key().rfind('/') + 1) : "";
}

Object& WidgetSource::Make(Under parent, std::string name, bool active) const {
  const auto fill = [&](Object& root) {
    root.SetName(std::move(name));
    root.SetActive(active);
  };
  if (_example) return Instantiate(*_example, parent, fill);
  ::Template<> source;
  source.file = _file;
  return Instantiate(source, parent, fill);
}

Object& WidgetPool::Spawn(Under parent, bool activate) {
  Object& made = Template.Make(parent, Template.Name() + "_" + NewGuid(), activate);
  Instances.emplace_back(made);
  return made;
}

void WidgetPool::Recycle(const Object& instance) {
  const auto found = std::ranges::find(Instances, &instance, &Ref<Object>::Get);
  if (found == Instances.end()) return;
  // The reference is taken before `erase`, which invalidates `found`. By the time of `Discard` the
  // pool no longer lists the object.
  Object& recycled = **found;
  Instances.erase(found);
  recycled.Discard();
}

void WidgetPool::RecycleAll() {
  for (const Ref<Object>& instance : std::exchange(Instances, {})) {
    if (instance) instance->Discard();
  }
}
