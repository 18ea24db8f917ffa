#include "menu/account/LoginScreen.h"

#include "core/GameEventDispatcher.h"
#include "core/IdentityClient.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/touch/Pointers.h"
#include "menu/account/OffensiveWords.h"
#include "net/NetworkedConnection.h"
#include "net/signin/AppleAuthService.h"
#include "net/signin/GoogleAuthService.h"
#include "protocol/session/LoadingScreenCommands.h"

REGISTER_COMPONENT(LoginScreen);

void LoginScreen::Created() {
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "bootstrap_landing");
  Pointers::Of(GetWorld()).SetMultiTouch(false);
  _versionText->SetText(GetTruncatedAppVersion());
  _continueWithAppleButton->SetActive(false);
}

void LoginScreen::Started() {
  GetService<AppState>()->SetStateVariable(StateKeys::kDEBUGImpersonateUserId, 0);
  Run(SignIn());
}

void LoginScreen::Disabled() {
  Pointers::Of(GetWorld()).SetMultiTouch(true);
}

void LoginScreen::Destroyed() {
  DispatchEvent(HideLoadingScreenCommand{*this});
}

bool LoginScreen::ShouldLoadIntoLoginScreen() {
  auto& state = *GetService<AppState>();
  const bool isWanted = state.GetStateVariable(StateKeys::kDEBUGReturnToLoginScreen, false);
  state.SetStateVariable(StateKeys::kDEBUGReturnToLoginScreen, false);
  // It stays until he has chosen: a guest account made for him instead would hide the one he has.
  const bool hasLoggedOut =
      AppState::GetGlobalStateVariable(StateKeys::kLoadIntoLoginScreen, false);
  return (hasLoggedOut && !GetService<IdentityClient>()->User()) || isWanted;
}

Task LoginScreen::SignIn() {
  const bool offersChoice = ShouldLoadIntoLoginScreen();
  auto* connection = GetService<NetworkedConnection>();
  connection->ToggleAutoConnect(false);
  DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Splash, {}});
  if (offersChoice) {
    Show();
    co_return;
  }
  const auto* identity = GetService<IdentityClient>();
  if (identity->User()) {
    LogInfo("[LoginScreen] Entered connect landing with user ID: {}",
            identity->GetIdentityUserID());
    AnalyticsWrapper::PublishAnalyticsEvent(*this, "connect_has_identity_user");
  } else {
    AnalyticsWrapper::PublishAnalyticsEvent(*this, "connect_create_identity_user");
    co_await GetService<AuthService>()->SignInAsGuest();
    if (!identity->User()) {
      // A restart asks him, too.
      AppState::SetGlobalStateVariable(StateKeys::kLoadIntoLoginScreen, true);
      Show();
      ShowSignInFailedWarning();
      co_return;
    }
  }
  connection->ToggleAutoConnect(true);
}

void LoginScreen::Show() {
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "screen_login");
  GetService<AudioManagerService>()->ChangeMusic(AudioManagerService::MusicMainMenuLoop);
  _devButtonsParent->SetActive(NetworkedConnection::IsServerRemoteDev());
  DispatchEvent(HideLoadingScreenCommand{*this});
}

void LoginScreen::OnClickJoin() {
  AppState::SetGlobalStateVariable(StateKeys::kLoadIntoLoginScreen, false);
  Run(SignIn());
}

void LoginScreen::OnClickGuestSignIn() {
  if (GetService<NetworkedConnection>()->IsNetworkReachable(true)) OnClickJoin();
}

void LoginScreen::OnClickGoogleSignIn() {
  if (!BeginProviderSignIn()) return;
  GetService<GoogleAuthService>()->SignInWithGoogleAsync(AfterProviderSignIn());
}

void LoginScreen::OnClickAppleSignIn() {
  if (!BeginProviderSignIn()) return;
  GetService<AppleAuthService>()->SignInWithAppleAsync(AfterProviderSignIn());
}

bool LoginScreen::BeginProviderSignIn() {
  if (!GetService<NetworkedConnection>()->IsNetworkReachable(true)) return false;
  _authLoading->SetActive(true);
  _authButtonsParent->SetActive(false);
  return true;
}

AuthService::AuthCallback LoginScreen::AfterProviderSignIn() {
  return [self = Ref<LoginScreen>(*this)](const Identity::User& user,
                                          AuthService::AuthErrorType error) {
    if (self) self->OnSignedIn(user, error);
  };
}

void LoginScreen::OnSignedIn(const Identity::User& user, AuthService::AuthErrorType error) {
  _authLoading->SetActive(false);
  _authButtonsParent->SetActive(true);
  if (error != AuthService::AuthErrorType::None) {
    ShowSignInFailedWarning();
  } else if (!user) {
    ShowFailure(*this, "Account Not Found", "No account exists with this login.", "Okay");
  } else {
    OnClickJoin();
  }
}

void LoginScreen::ShowSignInFailedWarning() {
  ShowFailure(*this, "Sign In Failed", "An error occurred during sign in. Please try again.",
              "Okay");
}

std::string LoginScreen::GetTruncatedAppVersion() {
  const std::string& version = Device::Current().application.version;
  const size_t first = version.find('.');
  return first == std::string::npos ? version : version.substr(0, version.find('.', first + 1));
}

bool LoginScreen::IsNameInappropriate(const std::string& playerName) {
  return HasOffensiveWord(playerName);
}
