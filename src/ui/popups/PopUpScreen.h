#pragma once

#include <memory>
#include <string>
#include <vector>

#include "data/game/NewsFeedService.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Object.h"
#include "protocol/menu/Popup.h"

class Button;
class DataSubject;
class Graphic;
class Image;
class LayoutElement;
class NewsFeedService;
class OverlayScreen;
class ScrollView;
class Skeleton;
class TemplateFile;
class Text;

/// How one kind of pop-up is painted.
struct ColorScheme {
  Color mainColor;
  Color stripeColor;
  Color frameColor;
  Color buttonAreaColor;
};

/// The message box: a title, a text or a template that shows more, and a row of buttons. Each lives
/// for one pop-up. Nobody opens it himself: `NewsFeedService::ShowArticle` does when it's the
/// pop-up's turn.
class PopUp : public Component, public IPopUpScreen {
 public:
  void ShowPopup(std::shared_ptr<Popup> popup) override;
  const std::shared_ptr<Popup>& CurrentPopup() const { return _currentPopup; }
  /// When what it shows has grown or shrunk.
  void UpdateSize();

  /// Ignored while it comes in.
  void OnClose();
  /// For code: waits until it has come in.
  void CloseOnceOpen();
  void OnUnderlaymentClick();

  void Destroyed() override;

 private:
  Task CloseWhenOutdated();
  void ShowHost();
  void ShowHeader();
  void ShowBody();
  void Paint();
  /// Its buttons leave the closing to the client's own actions. The server sends none.
  bool ManagesClosing() const;
  /// It has a close button, and a tap beside it closes it too.
  bool IsClosable() const;
  void ShowButtons();
  void AddButton(const Ref<Button>& source, size_t index);
  void LoadPayload();
  void ShowPayload(const std::shared_ptr<const TemplateFile>& source);
  void LetScroll(bool scrolls);
  void HangContent(float pivot);
  void SetHeight(float height);
  void SetBodyFrameRect(float top, float bottom, float left, float right);

  // Set in the template.
  Ref<OverlayScreen> _screen;
  // The row of buttons has an example of each kind, and may have the close button.
  Ref<Button> _primaryButtonTemplate, _secondaryButtonTemplate, _warningButtonTemplate;
  Ref<Object> _closeButtonRoot;

  Ref<Object> _headerRoot;
  // Those who peek over the edge, each with their paws: of a hint, and of all others.
  std::vector<Ref<Object>> _hintHost, _usualHost;
  Ref<Skeleton> _friend = MayBeMissing;  // who is among the usual ones, and sad about bad news
  std::string _sadAnimation = "lose_hold";
  Ref<Text> _headerText;
  Ref<Image> _headerBacking = MayBeMissing;
  Sprite _headerSpriteDefault, _headerSpriteWarning;

  Ref<Text> _bodyText;
  Ref<DataSubject> _subject;  // has the text as "Body"
  Ref<ScrollView> _scrollRect;
  Ref<Rect> _mainFrame;      // as high as the content needs
  Ref<Rect> _contentRect;    // what is in the scroll view
  Ref<Rect> _bodyFrameRect;  // leaves room for the title and the buttons
  int _contentHeightMin = 250;
  int _contentHeightMax = 600;
  std::vector<Ref<LayoutElement>> _horizontalSpacers;  // beside the content

  std::vector<Ref<Graphic>> _mainColoredImages, _stripeColoredImages, _frameColoredImages,
      _buttonAreaColoredImages, _borderColoredImages;
  ColorScheme _defaultScheme, _warningScheme, _theGauntletScheme, _cardsDiscoveredScheme,
      _currencyShopScheme;

  std::shared_ptr<Popup> _currentPopup;
  bool _hasPayload = false;  // instead of the text
  Seconds _openSince = 0;
  Ref<NewsFeedService> _articles;

  BOOST_DESCRIBE_CLASS(PopUp, (Component), (OnClose, OnUnderlaymentClick, UpdateSize), (),
                       (_screen, _primaryButtonTemplate, _secondaryButtonTemplate,
                        _warningButtonTemplate, _closeButtonRoot, _headerRoot, _hintHost,
                        _usualHost, _friend, _sadAnimation, _headerText, _headerBacking,
                        _headerSpriteDefault, _headerSpriteWarning, _bodyText, _subject,
                        _scrollRect, _mainFrame, _contentRect, _bodyFrameRect, _contentHeightMin,
                        _contentHeightMax, _horizontalSpacers, _mainColoredImages,
                        _stripeColoredImages, _frameColoredImages, _buttonAreaColoredImages,
                        _borderColoredImages, _defaultScheme, _warningScheme, _theGauntletScheme,
                        _cardsDiscoveredScheme, _currencyShopScheme))
};
