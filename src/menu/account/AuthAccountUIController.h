#pragma once

#include <functional>
#include <string>

#include "engine/draw/Sprite.h"
#include "net/signin/AuthService.h"

class Image;
class Text;

/// One of the Google and Apple accounts that the player's own is linked to, with a button to end
/// that.
class AuthAccountUIController : public Component {
 public:
  /// The action runs when the player has read how the unlinking ended.
  void Initialize(std::string email, std::string providerId, std::function<void()> onFinished);
  void ClickUnlinkAccount();

  static std::string GetAccountNameFromEmailAndProvider(const std::string& email,
                                                        const std::string& providerId);

 private:
  void Unlink();

  // Set in the template.
  Ref<Text> _accountLabel;
  Ref<Image> _accountIcon;
  Sprite _googleSprite, _appleSprite;

  std::string _email;
  std::string _providerId;
  std::function<void()> _onFinished;

  BOOST_DESCRIBE_CLASS(AuthAccountUIController, (Component), (ClickUnlinkAccount), (),
                       (_accountLabel, _accountIcon, _googleSprite, _appleSprite))
};
