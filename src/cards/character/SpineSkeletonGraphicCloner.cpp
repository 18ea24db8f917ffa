/*
 * Maintains a second skeleton that repeats the plays of the source at the same time positions.
 * Initialize builds it, listens for plays that start on the source, and passes each track to
 * Follow. The tint goes either onto the copy's own colour or into a material from a map that all
 * cloners share, which is emptied when a scene ends. Until Initialize has run there is no copy,
 * and SetColor only stores its colour.
 */
#include "cards/character/SpineSkeletonGraphicCloner.h"

#include <map>

#include "core/GameEventDispatcher.h"
#include "core/scenes/SceneLoader.h"
#include "engine/draw/Material.h"
#include "engine/motion/Skeleton.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"

REGISTER_COMPONENT(SpineSkeletonGraphicCloner);

namespace {
// A key keeps its material, so that no other can get its address.
std::map<std::pair<std::shared_ptr<Material>, std::array<float, 4>>, std::shared_ptr<Material>>
    tintedCopies;

/// Forgets the tinted copies with the scene that wanted them.
class TintedCopiesCleaner : public Component, public IContainerService {
 public:
  void Initialize() override { Listen(&TintedCopiesCleaner::OnSceneEnded); }

 private:
  void OnSceneEnded(const SceneLoader::OnSceneEnded&) {
    SpineSkeletonGraphicCloner::ClearMaterialCacheReferences();
  }
};
}  // namespace

void SpineSkeletonGraphicCloner::Enabled() {
  if (_cloneSkeletonGraphic) _cloneSkeletonGraphic->SetEnabled(true);
}

void SpineSkeletonGraphicCloner::Disabled() {
  if (_cloneSkeletonGraphic) _cloneSkeletonGraphic->SetEnabled(false);
}

void SpineSkeletonGraphicCloner::EachFrame() {
  if (setColorDuringUpdate) SetColor(_color);
}

void SpineSkeletonGraphicCloner::Initialize() {
  // The result isn't needed: the call is there so that the cleaner listens before tinted copies
  // are made.
  GetService<TintedCopiesCleaner>();
  Skeleton& source = *_sourceSkeletonGraphic;
  if (_cloneSkeletonGraphic) {
    // The listener is registered under the old copy, so it is removed while that copy still
    // exists; otherwise each rebuild would add one more call of Follow per play.
    source.started.Remove(*_cloneSkeletonGraphic);
    _cloneSkeletonGraphic->GetObject().Discard();
  }
  Skeleton& clone = Instantiate(source, *this);
  _cloneSkeletonGraphic = clone;
  clone.GetRect().SetLocalPosition(_offset);
  clone.SetEnabled(IsEnabled());
  if (_useVertexColor) clone.SetMaterial(_material);

  source.started.Add(&clone, [this, self = Ref(this)](int track) {
    if (self) Follow(track);
  });
  // Plays that began before the listener was added are picked up here, track by track.
  for (int track = 0; track < source.TrackCount(); ++track) Follow(track);
  SetColor(_color);
}

void SpineSkeletonGraphicCloner::Follow(int track) {
  const Ref<SkeletonPlay> original = _sourceSkeletonGraphic->Current(track);
  if (!original) return;
  using enum Skeleton::Repeat;
  const auto copy =
      _cloneSkeletonGraphic->Play(original->Animation(), original->Loops() ? Yes : No, track);
  // If the source is 0.7 into its animation, the copy goes on from 0.7 instead of lagging behind
  // from 0.
  if (copy) copy->SetTime(original->Time());
}

void SpineSkeletonGraphicCloner::SetColor(Color color) {
  // With `setColorinInspectorOnly` the argument is dropped, but the template's colour is still
  // applied below.
  if (!setColorinInspectorOnly) _color = color;
  if (!_cloneSkeletonGraphic) return;
  if (_useVertexColor || !_material) {
    _cloneSkeletonGraphic->SetColor(_color);
  } else {
    _cloneSkeletonGraphic->SetMaterial(GetSharedMaterial(_material, _color));
  }
}

std::shared_ptr<Material> SpineSkeletonGraphicCloner::GetSharedMaterial(
    const std::shared_ptr<Material>& material, Color color) {
  auto& copy = tintedCopies[{material, {color.r, color.g, color.b, color.a}}];
  // `operator[]` has just put in a null pointer for a new pair of material and exact colour, so
  // null means that the copy must be made now.
  if (!copy) {
    copy = material->Copy();
    copy->SetColor("_Color", color);
  }
  return copy;
}

void SpineSkeletonGraphicCloner::ClearMaterialCacheReferences() {
  tintedCopies.clear();
}
