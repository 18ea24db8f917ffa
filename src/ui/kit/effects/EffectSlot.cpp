/*
 * Loads effects by key, either once for a caller or into a slot that holds one at a time. Both
 * ways ask through `Request`, which gives an empty handle for an unknown key, and both check on
 * arrival that the owner still exists.
 */
#include "ui/kit/effects/EffectSlot.h"

#include "engine/Log.h"

namespace {
AssetHandle<TemplateFile> Request(const std::string& key) {
  if (Assets::Exists(key)) return Assets::Load<TemplateFile>(key);
  LogWarning("[Assets] Asset key is not valid: {}", key);
  return {};
}
}  // namespace

void LoadEffect(Component& owner, const std::string& key,
                std::function<void(const Template<>&)> arrived) {
  const auto request = Request(key);
  if (!request) return;
  request.Then([owner = Ref(owner), arrived = std::move(arrived)](const auto& load) {
    if (owner && load.Result()) arrived(Template<>(load.Result()));
  });
}

void EffectSlot::Show(Component& owner, Object& parent, const std::string& key,
                      std::function<void(Object&)> made) {
  if (IsTaken() && _load.Key() == key) return;
  Clear();
  // Kept before `Then` is called: the callback may run within that call and compares its handle
  // with `_load`.
  _load = Request(key);
  if (!_load) return;
  _load.Then([this, owner = Ref(owner), parent = Ref(parent),
              made = std::move(made)](const AssetHandle<TemplateFile>& load) {
    // If B was asked for while A was loading, `_load` is B's by now and A is dropped here.
    if (!owner || load != _load || !parent || !load.Result()) return;
    _effect = Instantiate(Template<>(load.Result()), *parent);
    if (made) made(*_effect);
  });
}

void EffectSlot::Clear() {
  if (Object* effect = Detach()) effect->Discard();
}

Object* EffectSlot::Detach() {
  // Letting go of the handle also turns away a load that is still under way.
  _load = {};
  return std::exchange(_effect, nullptr).Get();
}
