/*
 * Shows a dialog for an address and hands the choice back through a future, which exists before
 * the dialog's template has loaded.
 */
#include "app/AccountChooser.h"

#include "core/GameContainer.h"
#include "engine/assets/Assets.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/InputField.h"

REGISTER_COMPONENT(AccountChooser);

Future<std::string> AccountChooser::Ask() {
  constexpr const char* kTemplate = "Boot/AccountChooser";
  auto answer = std::make_shared<Promise<std::string>>();
  const Future<std::string> result = answer->GetFuture();
  Assets::Load<TemplateFile>(kTemplate).Then([answer](const AssetHandle<TemplateFile>& loaded) {
    auto* game = World::Current().Find<GameContainer>();
    if (!loaded.Result() || !game) return answer->Cancel();
    // The promise moves into the new component, where Choose completes it.
    Instantiate(Template<AccountChooser>(kTemplate), *game)._answer = std::move(*answer);
  });
  return result;
}

void AccountChooser::Choose(const std::string& email) {
  _answer.Complete(email);
  GetObject().Destroy();
}

void AccountChooser::OnTyped(const std::string& address) {
  // An @ anywhere is enough: "a@" passes, "anna" doesn't.
  _useOther->SetInteractable(address.find('@') != std::string::npos);
}

void AccountChooser::ChooseOther() {
  // Holds a call that doesn't come from the button to the same test.
  if (_useOther->IsInteractable()) Choose(_other->GetText());
}
