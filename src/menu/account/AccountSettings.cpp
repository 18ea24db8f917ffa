#include "menu/account/AccountSettings.h"

#include "core/IdentityClient.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "menu/account/AuthAccountUIController.h"
#include "net/NetworkedConnection.h"
#include "net/signin/AppleAuthService.h"
#include "net/signin/GoogleAuthService.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(AccountSettings);

using AuthErrorType = AuthService::AuthErrorType;

namespace {
constexpr Seconds kLongestDeletion = 20;  // that the player has to watch
}  // namespace

void AccountSettings::Created() {
  ButtonLinkWithApple->GetObject().SetActive(false);
  ButtonReLinkWithApple->GetObject().SetActive(false);
}

void AccountSettings::Initialize(std::function<void()> inCloseAction, bool inAllowAccountDeletion) {
  _closeAction = std::move(inCloseAction);
  const auto* identity = GetService<IdentityClient>();
  if (const Identity::User user = identity->User()) {
    const bool isLinked = identity->IsUserLinkedToAuth();
    const bool isLinkedToGoogle =
        identity->IsLinkedToAuthProvider(GoogleAuthService::kGoogleAuthProviderID);
    ButtonLogOut->GetObject().SetActive(isLinked);
    AccountReLinkContent->SetActive(isLinked);
    ButtonLinkWithGoogle->GetObject().SetActive(!isLinked);
    ButtonReLinkWithGoogle->GetObject().SetActive(!isLinkedToGoogle);
    ShowLinkedAccounts(user);
    for (const Ref<Object>& each : _hideUsWhenFullyLinked) each->SetActive(!isLinkedToGoogle);
  }
  _accountIdLabel->SetText(identity->GetIdentityUserID());
  ButtonDeleteAccount->GetObject().SetActive(inAllowAccountDeletion);
  // For a player who has closed the settings meanwhile and opens them again.
  const TaskHandle change = GetService<AuthService>()->Change();
  if (change.Running()) Run(ShowAfter(change));
}

Task AccountSettings::ShowAfter(TaskHandle change) {
  _page->BusyUntil([change] { return change.Ended(); });
  co_await change;
  Initialize(_closeAction, ButtonDeleteAccount->GetObject().IsActive());
}

void AccountSettings::ShowLinkedAccounts(const Identity::User& user) {
  for (const Ref<Object>& row : std::exchange(_linkedAccounts, {})) {
    if (row) row->Destroy();
  }
  // The example never shows: its copies would keep the look of a button that was off just then.
  const Object& example = _linkedAccountTemplate->GetObject();
  for (const IdentityProfile& profile : user->profiles) {
    if (AuthService::ProviderNameFromId(profile.providerId).empty()) continue;
    AuthAccountUIController& row = Instantiate(*_linkedAccountTemplate);
    row.GetObject().SetSiblingIndex(example.SiblingIndex() + 1);
    row.Initialize(profile.email, profile.providerId, _closeAction);
    row.GetObject().SetActive(true);
    _linkedAccounts.push_back(row.GetObject());
  }
}

void AccountSettings::OnClickLinkWithApple() {
  Run(ShowAfter(GetService<AppleAuthService>()->LinkWithAppleAsync(
      GetService<IdentityClient>()->User(), TellHowLinkingEnded("Apple"))));
}

void AccountSettings::OnClickLinkWithGoogle() {
  Run(ShowAfter(GetService<GoogleAuthService>()->LinkWithGoogleAsync(
      GetService<IdentityClient>()->User(), TellHowLinkingEnded("Google"))));
}

// Whoever has closed the settings meanwhile learns of it all the same.
AuthService::AuthCallback AccountSettings::TellHowLinkingEnded(std::string accountName) const {
  return [service = Ref<AuthService>(GetService<AuthService>()), closeAction = _closeAction,
          accountName = std::move(accountName)](const Identity::User& user, AuthErrorType error) {
    if (service) OnLinkedAccount(*service, accountName, user, error, closeAction);
  };
}

void AccountSettings::OnLinkedAccount(const Component& service, const std::string& accountName,
                                      const Identity::User& user, AuthErrorType error,
                                      const std::function<void()>& closeAction) {
  const auto report = [&](const char* event) {
    AnalyticsWrapper::PublishAnalyticsEvent(service, event + accountName);
  };
  if (user) {
    report("linked_account_");
    return ShowSuccess(
        service, "Linking Successful",
        Texts::Say("Your Tavo Divuda data is now linked to your {0} account!", {accountName}),
        {"Great!", closeAction});
  }
  std::string body;
  if (error == AuthErrorType::AccountAlreadyLinked) {
    report("failed_linking_account_already_linked_");
    body = "Your Tavo Divuda data is already associated with an account.";
  } else if (error == AuthErrorType::AuthLinkedToDifferentUser) {
    report("failed_linking_account_diff_user_");
    body = Texts::Say(
        "The {0} account you have selected already has Tavo Divuda data associated with it.\n\n"
        "Please choose an account that isn't linked with Tavo Divuda yet.",
        {accountName});
  } else {
    report("failed_linking_account_");
    body = Texts::Say("Failed linking this account to your {0} account!", {accountName});
  }
  ShowFailure(service, "Linking Failed", std::move(body), "Bummer!");
}

void AccountSettings::OnClickLogOut() {
  ShowNotice(
      *this, "Log Out?", "Are you sure you want to log out?",
      {{"Cancel"}, {"Log Out", [self = Ref<AccountSettings>(*this)] {
                      if (!self) return;
                      self->SetActive(false);
                      if (self->_closeAction) self->_closeAction();
                      self->GetService<NetworkedConnection>()->LogOutAndExitToConnectionLanding();
                    }}});
}

void AccountSettings::OnClickDeleteAccount() {
  ShowNotice(*this, "Delete Account?",
             "Are you sure you want to delete your Tavo Divuda player data? This action "
             "cannot be undone.",
             {{"Cancel"}, {"Delete", [self = Ref<AccountSettings>(*this)] {
                             if (self) self->Run(self->DeleteAccount());
                           }}});
}

// With his account the player is logged out; he reads of it where he arrives. He can do nothing
// else meanwhile, unless that takes very long.
Task AccountSettings::DeleteAccount() {
  DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Splash, {}});
  auto* service = GetService<AuthService>();
  service->DeleteCurrentAccount().Then(
      [service = Ref<AuthService>(service)](const Future<AuthErrorType>& ended) {
        const AuthErrorType error = ended.Succeeded() ? ended.Value() : AuthErrorType::Cancelled;
        if (!service || error == AuthErrorType::CannotDeleteUnlinkedAccount) return;
        if (error == AuthErrorType::None) {
          ShowSuccess(*service, "Success", "Successfully deleted player data.", {"See Ya!"});
        } else {
          ShowFailure(*service, "Failed", "Failed deleting player data!", "Bummer!");
        }
      });
  const TaskHandle deleting = service->Change();
  Pause patience(kLongestDeletion);
  co_await Until([&] { return deleting.Ended() || patience.Over(); });
  DispatchEvent(HideLoadingScreenCommand{*this});
  co_await ShowAfter(deleting);
}
