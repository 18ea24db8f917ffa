#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/Command.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/menu/Carousel.h"

class Button;
class Image;
class OverlayScreen;
class Text;

/// The main button of a mode that the player hasn't reached is grey, can't be pressed, and says
/// from which level on it can. True: the mode is open, and the button keeps its label.
bool ShowModeLock(Button& mainButton, GameType type);

/// The frame of a mode's screen: a stage with its picture, three texts, and at the foot the buttons
/// that the mode asks for.
class GameModeScreen : public Component {
 public:
  using Action = std::function<void()>;

  void NetworkInjectData(const std::string& title, const std::string& subtitle,
                         const std::string& description, const std::string& bannerAssetKey);

  Button& CreatePrimaryButton(const std::string& text, Action onClick);
  Button& CreatePrimaryButtonWithPrice(const std::string& text, const std::string& price,
                                       Action onClick);
  Button& CreateSecondaryButton(const std::string& text, Action onClick);
  void ClearButtons();
  /// Asks for the match. The screen stays while the match's scene loads, and its buttons wait.
  void Play(const AnyCommand& matchRequest);

  OverlayScreen* Screen() const { return _screen.Get(); }

 private:
  Button& CreateButton(const Template<Button>& source, const std::string& text, Action onClick);

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<Image> _bannerImg;
  Ref<Text> _titleText, _subTitleText, _descriptionText;
  Ref<Object> _buttonLayout;
  Template<Button> _primaryButtonTemplate, _primaryButtonWithPriceTemplate,
      _secondaryButtonTemplate;

  BOOST_DESCRIBE_CLASS(GameModeScreen, (Component), (), (),
                       (_screen, _bannerImg, _titleText, _subTitleText, _descriptionText,
                        _buttonLayout, _primaryButtonTemplate, _primaryButtonWithPriceTemplate,
                        _secondaryButtonTemplate))
};

/// Presents what a mode offers today, with one button that asks for its match.
class GameModePayload : public Component, public ICoversMenu {
 public:
  void InjectData(const CarouselMessage& offer, const AnyCommand& matchRequest, GameType gameType);
  void UpdateButtonStatus();
  void SetMainButtonText(const std::string& text);
  void SetOnClose(std::function<void()> action) { _actionClosed = std::move(action); }

  virtual void Open();
  void Close() override;
  void OnClick();

 private:
  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<Text> _header, _title, _body;
  Ref<Image> _image;
  Ref<Button> _mainButton;

  std::optional<AnyCommand> _matchRequest;
  GameType _gameType = GameType::Unknown;
  std::function<void()> _actionClosed;

  BOOST_DESCRIBE_CLASS(GameModePayload, (Component), (Close, OnClick), (),
                       (_screen, _header, _title, _body, _image, _mainButton))
};

/// Today's team, and the way into its draft. At midnight another team comes.
class TeamBuilderScreen : public GameModePayload {
 public:
  void Enabled() override;

 private:
  void OnCarousel();

  BOOST_DESCRIBE_CLASS(TeamBuilderScreen, (GameModePayload), (), (), ())
};
