#pragma once

#include <memory>
#include <string>

#include "engine/ui/Graphic.h"

class Image;
class Text;
class Toggle;

/// The look of a check box with a label, on the toggle's object: switched on, the plate tilts a
/// little, takes its colours and shows its check.
class StyleKitCheckboxToggle : public Component {
 public:
  void Created() override;
  void Started() override;
  void EachFrame() override;

 private:
  void Show(bool on, Seconds duration);

  Ref<Toggle> _toggle = MayBeMissing;
  Ref<Shadow> offShadow = MayBeMissing;
  Ref<Image> backing = MayBeMissing;
  Ref<Image> outline = MayBeMissing;
  Ref<Image> checkBoxOn = MayBeMissing;
  Ref<Text> text = MayBeMissing;
  std::shared_ptr<Material> backingMaterialOn;
  Color backingColorOn, backingColorOff;
  Color outlineColorOn, outlineColorOff;
  Color textColorOn, textColorOff;
  // Text styles, for their outline and shadow.
  std::string textMaterialOn, textMaterialOff;

  bool cachedIsOn = false;

  BOOST_DESCRIBE_CLASS(StyleKitCheckboxToggle, (Component), (), (),
                       (_toggle, offShadow, backing, outline, checkBoxOn, text, backingMaterialOn,
                        backingColorOn, backingColorOff, outlineColorOn, outlineColorOff,
                        textColorOn, textColorOff, textMaterialOn, textMaterialOff))
};
