#pragma once

#include "engine/scene/Component.h"

class InputField;
class OverlayScreen;

/// The player types a code that a creator has given away. The screen stays open for another.
class ScreenCreatorCode : public Component {
 public:
  void Open();
  void Close();
  void OnClickSubmit();

 private:
  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<InputField> _codeInputField;

  BOOST_DESCRIBE_CLASS(ScreenCreatorCode, (Component), (Close, OnClickSubmit), (),
                       (_screen, _codeInputField))
};
