#pragma once

#include <string>

#include "engine/Future.h"
#include "engine/scene/Object.h"

class Button;
class InputField;

/// Stands in for the dialog in which a phone asks which Google account to use. Any address will do:
/// the accounts exist on this machine only.
class AccountChooser : public Component {
 public:
  /// The address; cancelled when the player backs out.
  static Future<std::string> Ask();

  void Choose(const std::string& email);
  void OnTyped(const std::string& address);
  void ChooseOther();
  void Cancel() { GetObject().Destroy(); }

 private:
  // Set in the template.
  Ref<InputField> _other;
  Ref<Button> _useOther;

  Promise<std::string> _answer;

  BOOST_DESCRIBE_CLASS(AccountChooser, (Component), (Choose, OnTyped, ChooseOther, Cancel), (),
                       (_other, _useOther))
};
