#include "menu/account/AuthAccountUIController.h"

#include "core/IdentityClient.h"
#include "core/ServiceLocator.h"
#include "core/ShowPopup.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "net/signin/AppleAuthService.h"
#include "net/signin/GoogleAuthService.h"

REGISTER_COMPONENT(AuthAccountUIController);

using AuthErrorType = AuthService::AuthErrorType;

void AuthAccountUIController::Initialize(std::string email, std::string providerId,
                                         std::function<void()> onFinished) {
  _email = std::move(email);
  _providerId = std::move(providerId);
  _onFinished = std::move(onFinished);
  if (_providerId == GoogleAuthService::kGoogleAuthProviderID)
    _accountIcon->SetSprite(_googleSprite);
  if (_providerId == AppleAuthService::kAppleAuthProviderID) _accountIcon->SetSprite(_appleSprite);
  _accountLabel->SetText(GetAccountNameFromEmailAndProvider(_email, _providerId));
}

std::string AuthAccountUIController::GetAccountNameFromEmailAndProvider(
    const std::string& email, const std::string& providerId) {
  return email.empty() ? Texts::Say("{0} Account", {AuthService::ProviderNameFromId(providerId)})
                       : email;
}

void AuthAccountUIController::ClickUnlinkAccount() {
  ShowNotice(*this, "Remove Linked Account?",
             Texts::Say("Are you sure you no longer want your {0} account: {1} to be "
                        "associated with your Tavo Divuda player data?",
                        {AuthService::ProviderNameFromId(_providerId), _email}),
             {{"Cancel"}, {"Continue", [self = Ref<AuthAccountUIController>(*this)] {
                             if (self) self->Run(self->Unlink());
                           }}});
}

Task AuthAccountUIController::Unlink() {
  auto* service = GetService<AuthService>();
  const Identity::User user = GetService<IdentityClient>()->User();
  if (user) {
    // The account goes on under the address of a provider that stays.
    const auto other = std::ranges::find_if(user->profiles, [this](const IdentityProfile& profile) {
      return !profile.email.empty() && profile.email != _email;
    });
    const std::string email = other == user->profiles.end() ? "" : other->email;
    co_await service->UpdateEmail(user, email, AuthErrorType::None);
  }
  auto error = std::make_shared<AuthErrorType>(AuthErrorType::Unknown);
  co_await service->UnlinkProviderAsync(
      user, _providerId,
      [error](const Identity::User&, const std::string&, AuthErrorType ended) { *error = ended; });
  OnUnLinkedAccount(*error);
}

void AuthAccountUIController::OnUnLinkedAccount(AuthErrorType error) {
  if (error == AuthErrorType::None) {
    ShowNotice(*this, "Success", "Account removed successfully!", {{"Great!", _onFinished}}, {},
               PopupData::ColorSchemeOptions::Default);
  } else {
    ShowNotice(*this, "Failed", "Failed removing this account.", {{"Bummer!", _onFinished}});
  }
}
