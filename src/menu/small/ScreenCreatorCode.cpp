/*
 * Sends the typed code through CreatorCodeService and stays open for the next one. Close destroys
 * the object only in the overlay's callback.
 */
#include "menu/small/ScreenCreatorCode.h"

#include "core/ServiceLocator.h"
#include "data/currency/CreatorCodeService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/InputField.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(ScreenCreatorCode);

void ScreenCreatorCode::Open() {
  GetObject().SetActive(true);
  _screen->Open();
}

void ScreenCreatorCode::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}

void ScreenCreatorCode::OnClickSubmit() {
  // Copied, so that the reply can be compared with whatever the field holds by then.
  const std::string code = _codeInputField->GetText();
  _submit->While(GetService<CreatorCodeService>()->SubmitCreatorCode(code))
      .Then(*this, [this, code](const auto& reply) {
        // Each pays once. He may be typing the next already.
        if (reply && _codeInputField->GetText() == code) _codeInputField->SetText("");
      });
}
