#pragma once

#include <functional>
#include <string>

#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"

/// Fetches an effect's template for one use. `arrived` may be called within this call; never for a
/// key without an effect, nor once the owner is gone.
void LoadEffect(Component& owner, const std::string& key,
                std::function<void(const Template<>&)> arrived);

/// The place of one lasting effect. What was asked for last counts: an effect that was switched off
/// or replaced while its template was on the way never appears.
class EffectSlot {
 public:
  /// Takes the place of the present one; asking for that again changes nothing. `made` gets the new
  /// effect unless the owner is gone by then.
  void Show(Component& owner, Object& parent, const std::string& key,
            std::function<void(Object&)> made = {});
  void Clear();
  /// Leaves the effect to the caller, to let it fade. Null when it isn't there yet.
  Object* Detach();

  /// Null until it has arrived.
  Object* Effect() const { return _effect.Get(); }
  /// It is there or on its way.
  bool IsTaken() const { return _effect || (_load && !_load.Done()); }

 private:
  AssetHandle<TemplateFile> _load;
  Ref<Object> _effect;
};
