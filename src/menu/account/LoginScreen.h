#pragma once

#include "net/signin/AuthService.h"

class Text;

/// Where the player arrives after he has logged out: he plays as a guest, or signs in with Google.
/// Whoever comes here in another way is signed in without a question. Then the connection is let
/// go, and the server takes the player on.
class LoginScreen : public Component {
 public:
  void Created() override;
  void Started() override;
  void Disabled() override;
  void Destroyed() override;

  // The buttons.
  void OnClickJoin();
  void OnClickGuestSignIn();
  void OnClickAppleSignIn();
  void OnClickGoogleSignIn();

  /// "1.2" of "1.2.3".
  static std::string GetTruncatedAppVersion();
  /// Whether an offensive word hides in the name, however it is spelled.
  static bool IsNameInappropriate(const std::string& playerName);

 private:
  bool ShouldLoadIntoLoginScreen();
  Task SignIn();
  void Show();
  /// False, and the player knows, when there is no internet. Otherwise the buttons give way to the
  /// wait.
  bool BeginProviderSignIn();
  AuthService::AuthCallback AfterProviderSignIn();
  void OnSignedIn(const Identity::User& user, AuthService::AuthErrorType error);
  void ShowSignInFailedWarning();

  // Set in the template.
  Ref<Text> _versionText;
  Ref<Object> _continueWithAppleButton;
  Ref<Object> _authButtonsParent;
  Ref<Object> _authLoading;
  Ref<Object> _devButtonsParent;

  BOOST_DESCRIBE_CLASS(LoginScreen, (Component),
                       (OnClickJoin, OnClickGuestSignIn, OnClickAppleSignIn, OnClickGoogleSignIn),
                       (),
                       (_versionText, _continueWithAppleButton, _authButtonsParent, _authLoading,
                        _devButtonsParent))
};
