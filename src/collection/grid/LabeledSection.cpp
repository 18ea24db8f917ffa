/*
 * Dresses a reusable section heading with icon, colour and texts, and hides it together with its
 * dependents when nothing it heads is active.
 */
#include "collection/grid/LabeledSection.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(LabeledSection);

void LabeledSection::Reset() {
  AssociatedObjects.clear();
  Dependents.clear();
  SetFiltered(false);
  SetIcon("");
  SetColor({1, 1, 1, 1});
  _cosmeticSet = {};
}

void LabeledSection::SetIcon(const std::string& assetKey) {
  // With no key the icon's object goes off as well, leaving no blank image.
  _icon->GetObject().SetActive(!assetKey.empty());
  if (assetKey.empty()) return _picture.Forget();
  _picture.Show(*this, *_icon, assetKey);
}

void LabeledSection::SetColor(Color color, bool includeLabel) {
  _icon->SetColor(color);
  _backing->SetColor(color);
  if (includeLabel) _label->SetColor(color);
}

void LabeledSection::SetLabelText(const std::string& main, const std::string& sub) {
  _label->SetText(main);
  _subLabel->SetText(sub);
}

void LabeledSection::SetFiltered(bool filtered) {
  _filterIcon->GetObject().SetActive(filtered);
}

void LabeledSection::UpdateVisibility() {
  // Objects that are gone count as inactive, and an empty AssociatedObjects gives false, so a
  // heading that was just Reset would hide itself here.
  const bool visible = std::ranges::any_of(
      AssociatedObjects, [](const Ref<Object>& each) { return each && each->IsActive(); });
  GetObject().SetActive(visible);
  for (const Ref<Object>& dependent : Dependents) {
    if (dependent) dependent->SetActive(visible);
  }
}
