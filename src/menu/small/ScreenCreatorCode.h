#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"

class BusyGroup;
class InputField;
class OverlayScreen;

/// The player types a code that a creator has given away. The screen stays open for another.
class ScreenCreatorCode : public Component, public ICoversMenu {
 public:
  void Open();
  void Close() override;
  void OnClickSubmit();

 private:
  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<InputField> _codeInputField;
  Ref<BusyGroup> _submit;

  BOOST_DESCRIBE_CLASS(ScreenCreatorCode, (Component), (Close, OnClickSubmit), (),
                       (_screen, _codeInputField, _submit))
};
