/*
 * Keeps a row's look in step with its state and turns a tree of rows back into fields. The
 * toggle's value drives the arrow and whether the rows below are shown, while the setters return
 * the row so that calls can be chained.
 */
#include "devtools/editors/MetadataWidgetProperty.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(MetadataWidgetProperty);

void MetadataWidgetProperty::Created() {
  // Brings the arrow and the rows below in line with how the toggle stands in the template.
  OnToggleFoldoutValueChanged(ToggleFoldout->IsOn());
}

void MetadataWidgetProperty::OnToggleFoldoutValueChanged(bool open) {
  ImageFoldout->GetRect().SetRotation({0, 0, open ? -90.f : 0.f});
  ParentForObjects->SetActive(open);
}

MetadataWidgetProperty& MetadataWidgetProperty::SetIsFoldout(bool isFoldout, bool isOpen) {
  ToggleFoldout->SetInteractable(isFoldout);
  ImageFoldout->SetEnabled(isFoldout);
  ImageBackdrop->SetEnabled(isFoldout);
  // For a plain row `isOpen` is ignored and the toggle stays as it was.
  if (isFoldout) ToggleFoldout->SetOn(isOpen);
  return *this;
}

MetadataWidgetProperty& MetadataWidgetProperty::SetAddAction(std::function<void()> action) {
  SetAction(*ButtonAdd, std::move(action));
  return *this;
}

MetadataWidgetProperty& MetadataWidgetProperty::SetDeleteAction(std::function<void()> action) {
  SetAction(*ButtonDelete, std::move(action));
  return *this;
}

void MetadataWidgetProperty::SetAction(Button& button, std::function<void()> action) {
  button.GetObject().SetActive(bool(action));
  // Removed first, so that a new action replaces the old one instead of running beside it.
  button.clicked.Remove(*this);
  if (action) button.clicked.Add(this, std::move(action));
}

int MetadataWidgetProperty::Indentation() const {
  return int(HorizontalLayoutGroup->GetPadding().left);
}

void MetadataWidgetProperty::SetIndentation(int indentation) {
  Padding padding = HorizontalLayoutGroup->GetPadding();
  padding.left = indentation;
  HorizontalLayoutGroup->SetPadding(padding);
}

std::vector<FieldMetadata> MetadataWidgetProperty::FieldsBelow(const Object& parent) {
  std::vector<FieldMetadata> fields;
  for (const Object* child : parent.Children()) {
    const auto* row = child->Get<MetadataWidgetProperty>();
    // A doomed row can still be among the children, but its field no longer counts.
    if (!row || child->IsDoomed()) continue;
    fields.push_back(row->FieldInfo);
    // Read from the rows, since the children in `FieldInfo` needn't follow what was added or
    // deleted: an array with three element rows, one of them doomed, yields two.
    fields.back().Children = FieldsBelow(*row->ParentForObjects);
  }
  return fields;
}
