#pragma once

#include <functional>
#include <vector>

#include "net/signin/AuthService.h"
#include "ui/screens/WidgetOwner.h"

class AuthAccountUIController;
class BusyGroup;
class Button;
class Text;

/// The settings' page about the player's account: he links it to Google to find it on other
/// devices, sees what it is linked to, logs out, or deletes it.
class AccountSettings : public WidgetOwner {
 public:
  /// The action closes the settings: after a change there is something else to show.
  void Initialize(std::function<void()> inCloseAction, bool inAllowAccountDeletion);
  void SetActive(bool state) { GetObject().SetActive(state); }
  /// The page waits, and then shows what has become of the account.
  Task ShowAfter(TaskHandle change);

  // The buttons.
  void OnClickLinkWithApple();
  void OnClickLinkWithGoogle();
  void OnClickLogOut();
  void OnClickDeleteAccount();

  void Created() override;

 private:
  void ShowLinkedAccounts(const Identity::User& user);
  AuthService::AuthCallback TellHowLinkingEnded(std::string accountName) const;
  static void OnLinkedAccount(const Component& service, const std::string& accountName,
                              const Identity::User& user, AuthService::AuthErrorType error,
                              const std::function<void()>& closeAction);
  Task DeleteAccount();

  // Set in the template.
  Ref<Object> AccountReLinkContent;
  Ref<Button> ButtonLogOut;
  Ref<Button> ButtonDeleteAccount;
  Ref<Button> ButtonLinkWithApple;
  Ref<Button> ButtonLinkWithGoogle;
  Ref<Button> ButtonReLinkWithApple;
  Ref<Button> ButtonReLinkWithGoogle;
  Ref<Text> _accountIdLabel;
  Ref<AuthAccountUIController> _linkedAccountTemplate;
  std::vector<Ref<Object>> _hideUsWhenFullyLinked;
  Ref<BusyGroup> _page;

  std::vector<Ref<Object>> _linkedAccounts;
  std::function<void()> _closeAction;

  BOOST_DESCRIBE_CLASS(
      AccountSettings, (WidgetOwner),
      (OnClickLinkWithApple, OnClickLinkWithGoogle, OnClickLogOut, OnClickDeleteAccount), (),
      (AccountReLinkContent, ButtonLogOut, ButtonDeleteAccount, ButtonLinkWithApple,
       ButtonLinkWithGoogle, ButtonReLinkWithApple, ButtonReLinkWithGoogle, _accountIdLabel,
       _linkedAccountTemplate, _hideUsWhenFullyLinked, _page))
};
