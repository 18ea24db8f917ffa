#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Component.h"
#include "protocol/devtools/CardMetadata.h"

class Button;
class Image;
class LayoutGroup;
class Text;
class Toggle;

/// One row of the card editor: a name and a control, or the head of rows that fold away below it.
/// The rows are the card as it is being edited.
class MetadataWidgetProperty : public Component {
 public:
  void Created() override;

  MetadataWidgetProperty& SetIsFoldout(bool isFoldout, bool isOpen);
  // Without an action the button is hidden.
  MetadataWidgetProperty& SetAddAction(std::function<void()> action);
  MetadataWidgetProperty& SetDeleteAction(std::function<void()> action);
  void OnToggleFoldoutValueChanged(bool open);

  int Indentation() const;
  void SetIndentation(int indentation);

  /// The fields of the rows directly below a node, each with those below it as its children.
  static std::vector<FieldMetadata> FieldsBelow(const Object& parent);

  /// Its own value; its children are the rows in `ParentForObjects`.
  FieldMetadata FieldInfo;

  // Set in the template.
  Ref<Object> ParentForValue, ParentForObjects;
  Ref<Image> ImageBackdrop, ImageFoldout;
  Ref<Toggle> ToggleFoldout;
  Ref<Button> ButtonDelete, ButtonAdd;
  Ref<LayoutGroup> HorizontalLayoutGroup;
  Ref<Text> Label;

 private:
  void SetAction(Button& button, std::function<void()> action);

  BOOST_DESCRIBE_CLASS(MetadataWidgetProperty, (Component),
                       (OnToggleFoldoutValueChanged, ParentForValue, ParentForObjects,
                        ImageBackdrop, ImageFoldout, ToggleFoldout, ButtonDelete, ButtonAdd,
                        HorizontalLayoutGroup, Label),
                       (), ())
};
