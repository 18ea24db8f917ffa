#include "menu/account/AuthAccountUIController.h"

#include "core/IdentityClient.h"
#include "core/ServiceLocator.h"
#include "core/ShowPopup.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "menu/account/AccountSettings.h"
#include "net/signin/AppleAuthService.h"
#include "net/signin/GoogleAuthService.h"

REGISTER_COMPONENT(AuthAccountUIController);

using AuthErrorType = AuthService::AuthErrorType;

namespace {
// It goes on when the settings have closed.
Task UnlinkFrom(AuthService& service, std::string email, std::string providerId,
                std::function<void()> onFinished) {
  const Identity::User user = service.GetService<IdentityClient>()->User();
  if (user) {
    // The account goes on under the address of a provider that stays.
    const auto other = std::ranges::find_if(user->profiles, [&](const IdentityProfile& profile) {
      return !profile.email.empty() && profile.email != email;
    });
    co_await service.UpdateEmail(user, other == user->profiles.end() ? "" : other->email,
                                 AuthErrorType::None);
  }
  auto error = std::make_shared<AuthErrorType>(AuthErrorType::Unknown);
  co_await service.UnlinkProviderAsync(
      user, providerId,
      [error](const Identity::User&, const std::string&, AuthErrorType ended) { *error = ended; });
  if (*error == AuthErrorType::None) {
    ShowSuccess(service, "Success", "Account removed successfully!", {"Great!", onFinished});
  } else {
    ShowFailure(service, "Failed", "Failed removing this account.", "Bummer!", onFinished);
  }
}
}  // namespace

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
                             if (self) self->Unlink();
                           }}});
}

void AuthAccountUIController::Unlink() {
  auto* service = GetService<AuthService>();
  auto* page = FindAbove<AccountSettings>();
  page->Run(page->ShowAfter(service->Run(UnlinkFrom(*service, _email, _providerId, _onFinished))));
}
