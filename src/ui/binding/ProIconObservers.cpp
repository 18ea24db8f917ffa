/*
 * Turns a pro's id into a face: the id is looked up in the database, the record's name gives the
 * asset key, and a `PictureLoad` fetches the sprite. Both observers redraw when the database
 * changes, so an id that was unknown at first can still get its face.
 */
#include "ui/binding/ProIconObservers.h"

#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(ProIconDataObserver);
REGISTER_COMPONENT(ProMilestoneObserver);

namespace {
std::string IconKey(int32_t proId, const Component& context) {
  return AssetLoaderExtensionMethods::GetProIconAssetKey(
      context.GetService<ProfessionalDatabaseService>()->GetRecord(proId).Name);
}
}  // namespace

void ProIconDataObserver::ObserverAwake() {
  GetService<ProfessionalDatabaseService>()->changed.Add(this, &ProIconDataObserver::Redraw);
}

void ProIconDataObserver::UpdateState() {
  const int32_t proId = TypedData()->Value();
  if (GetService<ProfessionalDatabaseService>()->HasRecord(proId))
    return _picture.Show(*this, Target(_icon), IconKey(proId, *this));
  // Without this, a face still loading for the previous id would arrive later and replace
  // `_nobody`.
  _picture.Forget();
  Target(_icon).SetSprite(_nobody);
}

void ProMilestoneObserver::ObserverAwake() {
  GetService<ProfessionalDatabaseService>()->changed.Add(this, &ProMilestoneObserver::Redraw);
}

void ProMilestoneObserver::UpdateState() {
  const SharedList<int32_t>& pros = TypedData()->ProIDs();
  // The empty check has to come first, because `front()` of an empty list is undefined.
  const bool isKnown =
      !pros.empty() && GetService<ProfessionalDatabaseService>()->HasRecord(pros.front());
  if (isKnown) _picture.Show(*this, Target(_proIcon), IconKey(pros.front(), *this));
  GetObject().SetActive(isKnown);
}
