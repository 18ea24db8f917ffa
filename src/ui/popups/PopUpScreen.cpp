/*
 * Builds one message box from a Popup and sees it through to its end. ShowPopup sets up host,
 * header, text, colours and buttons while the object is inactive, then activates and opens it,
 * measures it and last asks for the payload, which may replace the text and measures again.
 * Buttons, taps beside the box, an outdated pop-up or a failed payload lead to OnClose, which
 * closes the screen, destroys the object and runs the close action. The methods share
 * _currentPopup, which has to be set before nearly all of them.
 */
#include "ui/popups/PopUpScreen.h"

#include "core/assets/AssetLoader.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/SceneExtensions.h"
#include "data/game/NewsFeedService.h"
#include "engine/motion/Skeleton.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Scrollbar.h"
#include "engine/ui/touch/Spends.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/popups/PopUpPayload.h"
#include "ui/screens/OverlayScreen.h"

BOOST_DESCRIBE_STRUCT(ColorScheme, (), (mainColor, stripeColor, frameColor, buttonAreaColor))
REGISTER_RECORD(ColorScheme);
REGISTER_COMPONENT(PopUp);

namespace {
using Scheme = PopupData::ColorSchemeOptions;

// What the frame has room for besides its content.
constexpr float kTitleHeight = 40;
constexpr float kFootHeight = 60;
// Both contain kFootHeight and 10 more, and this one kTitleHeight as well: 60 + 10 + 40 = 110.
// Whoever changes one of these heights has to adjust the others, or the frame no longer fits its
// content.
constexpr float kHeightWithTitle = 110;
constexpr float kHeightWithoutTitle = 70;
constexpr float kPromptPadding = 15;

/// A hint is given only once, and may open under a thumb that is on its way to what it covers.
constexpr Seconds kHintIsUnread = 1;
}  // namespace

// The object has to be active again before UpdateSize, which asks whether the header is active in
// the hierarchy: measured earlier, a box with a title would come out 40 too low.
void PopUp::ShowPopup(std::shared_ptr<Popup> popup) {
  _articles = GetService<NewsFeedService>();
  GetObject().SetActive(false);
  _currentPopup = std::move(popup);
  _screen->SetButtonsInteractable(true);
  ShowHost();
  ShowHeader();
  ShowBody();
  Paint();
  ShowButtons();
  if (_currentPopup->Id != 0) {
    Get<UiRoot>()->SetLayer("News");  // the server's
  } else if (LoadingScreen::IsActive()) {
    Get<UiRoot>()->SetLayer("LoadingMessage");  // it may tell why the player has to wait
  }
  GetObject().SetActive(true);

  const PopupData& data = _currentPopup->Data;
  // With a payload the action waits for ShowPayload, so that it finds the payload in place.
  if (_currentPopup->PayloadPrefabKey.empty() && data.InitializeAction) {
    data.InitializeAction(*this);
  }
  // The callback runs when the screen has come in: the hint's unread time counts from there, and
  // the content starts at its top.
  _screen->Open([this] {
    _openSince = GetWorld().Time().now;
    _scrollRect->StopMovement();
    _scrollRect->SetNormalizedPosition({1, 1});
  });
  // With the screen's own sound: pop-ups are to be noticed.
  GetService<AudioManagerService>()->PlaySfxUI("Menu Open");
  UpdateSize();
  // IsCurrent is optional, and the task calls it without a check, so it may only start when there
  // is one.
  if (data.IsCurrent) Run(CloseWhenOutdated());
  // Last: a payload that is loaded already appears within this call, and finds all the rest set.
  LoadPayload();
}

void PopUp::ShowHost() {
  const bool isHint = _currentPopup->Data.IsHint;
  for (const Ref<Object>& part : _hintHost) part->SetActive(isHint);
  for (const Ref<Object>& part : _usualHost) part->SetActive(!isHint);
  // A warning can carry good news; then nobody looks sad, and ShowButtons doesn't use the warning
  // button either.
  if (_friend && _currentPopup->Data.ColorScheme == Scheme::Warning &&
      !_currentPopup->Data.IsGoodNews) {
    _friend->Play(_sadAnimation, Skeleton::Repeat::Yes);
  }
}

void PopUp::ShowHeader() {
  const std::string& title = _currentPopup->Title;
  _headerRoot->SetActive(!title.empty());
  _headerText->SetText(title);
  if (!title.empty() && _headerBacking) {
    const bool warns = _currentPopup->Data.ColorScheme == Scheme::Warning;
    _headerBacking->SetSprite(warns ? _headerSpriteWarning : _headerSpriteDefault);
  }
  // Without a title the body moves up into its place; the room for the foot stays even if there
  // are no buttons.
  SetBodyFrameRect(title.empty() ? 0 : kTitleHeight, kFootHeight, 0, 0);
}

void PopUp::ShowBody() {
  const PopupData& data = _currentPopup->Data;
  _bodyText->GetObject().SetActive(!data.BodyText.empty());
  _subject->Set(StringDataElement(data.BodyText), "Body");
  _bodyText->SetAlign(data.BodyLeftAligned ? TextAlign::Left : TextAlign::Center);
  for (const auto& spacer : _horizontalSpacers) {
    spacer->GetObject().SetActive(!data.AllowFullWidth);
  }
  Rect& viewport = _scrollRect->Viewport();
  if (viewport.AnchorMax() != Vec2{1, 1}) viewport.SetAnchorMax({1, 1});
  LetScroll(data.Scrollable);
}

void PopUp::LetScroll(bool scrolls) {
  // Content that scrolls, or a payload, hangs from the top; a short text sits in the middle.
  // UpdateSize comes through here again, after _hasPayload may have changed.
  HangContent(scrolls || _hasPayload ? 1 : 0.5f);
  _scrollRect->SetEnabled(scrolls);
}

/// The content keeps to this height of its window: the top, or the middle.
void PopUp::HangContent(float pivot) {
  // Nothing is touched while the pivot stays the same: UpdateSize may be called at any time, and
  // setting the position to 0 would throw a reader back to the start.
  if (_contentRect->Pivot().y == pivot) return;
  _contentRect->SetPivot({_contentRect->Pivot().x, pivot});
  _contentRect->SetAnchors({_contentRect->AnchorMin().x, pivot},
                           {_contentRect->AnchorMax().x, pivot});
  _contentRect->SetAnchoredPosition({_contentRect->AnchoredPosition().x, 0});
}

void PopUp::Paint() {
  const PopupData& data = _currentPopup->Data;
  // Any scheme not named here gets the default colours.
  const ColorScheme& scheme = data.ColorScheme == Scheme::Warning        ? _warningScheme
                              : data.ColorScheme == Scheme::TheGauntlet  ? _theGauntletScheme
                              : data.ColorScheme == Scheme::CurrencyShop ? _currencyShopScheme
                              : data.ColorScheme == Scheme::CardsDiscoveredSummary
                                  ? _cardsDiscoveredScheme
                                  : _defaultScheme;
  const auto paint = [](const std::vector<Ref<Graphic>>& images, Color color) {
    for (const Ref<Graphic>& image : images) image->SetColor(color);
  };
  paint(_mainColoredImages, scheme.mainColor);
  paint(_stripeColoredImages, scheme.stripeColor);
  paint(_frameColoredImages, scheme.frameColor);
  paint(_buttonAreaColoredImages, scheme.buttonAreaColor);
  // Borders that aren't wanted stay active and are only painted fully transparent.
  paint(_borderColoredImages, data.UsesFrameBorders ? scheme.stripeColor : Color{0, 0, 0, 0});
}

bool PopUp::ManagesClosing() const {
  const PopupData& data = _currentPopup->Data;
  // The flag alone isn't enough: with neither an initialize action nor button actions there is
  // nobody to do the closing, so the buttons close the pop-up themselves.
  return data.PayloadManagesClosing && (data.InitializeAction || !data.ButtonActions.empty());
}

bool PopUp::IsClosable() const {
  const PopupData& data = _currentPopup->Data;
  // One that the server sends without any button would lock the game.
  return data.CloseButton || (data.ButtonTexts.empty() && !ManagesClosing());
}

void PopUp::ShowButtons() {
  const PopupData& data = _currentPopup->Data;
  const Ref<Button> examples[] = {_primaryButtonTemplate, _secondaryButtonTemplate,
                                  _warningButtonTemplate};
  Object& row = *_primaryButtonTemplate->GetObject().Parent();
  // Clears the row of everything but the examples and the close button, so that buttons from
  // earlier don't stay beside the new ones.
  for (Object* child : row.Children()) {
    const bool stays = child == _closeButtonRoot.Get() ||
                       std::ranges::any_of(examples, [&](const Ref<Button>& example) {
                         return child == &example->GetObject();
                       });
    if (!stays) child->Discard();
  }
  _closeButtonRoot->SetActive(IsClosable());
  row.SetActive(!data.ButtonTexts.empty());

  // Only the last button stands out. Of three, 0 and 1 are secondary, and 2 is primary, or the
  // warning kind if the pop-up brings bad news.
  for (size_t i = 0; i < data.ButtonTexts.size(); ++i) {
    const bool isLast = i + 1 == data.ButtonTexts.size();
    const bool warns = data.ColorScheme == Scheme::Warning && !data.IsGoodNews;
    AddButton(!isLast ? _secondaryButtonTemplate
              : warns ? _warningButtonTemplate
                      : _primaryButtonTemplate,
              i);
  }
  // The examples are only there to be copied; AddButton activates each copy itself, so the order
  // doesn't matter to the copies.
  for (const Ref<Button>& example : examples) example->GetObject().SetActive(false);

  if (auto* layout = row.Get<LayoutGroup>()) {
    layout->SetAlignment(data.ConfirmPrompt ? Alignment::MiddleRight : Alignment::MiddleCenter);
    // Only the right padding changes; the template's other three are kept.
    Padding padding = layout->GetPadding();
    padding.right = data.ConfirmPrompt ? kPromptPadding : 0;
    layout->SetPadding(padding);
  }
  _screen->CloseButtonIgnoreLayout(data.CloseButton && data.ButtonTexts.size() == 1);
}

void PopUp::AddButton(const Ref<Button>& source, size_t index) {
  const PopupData& data = _currentPopup->Data;
  const std::string& text = data.ButtonTexts[index];
  const std::string label = text.empty() ? "Close" : text;
  Button& button = Instantiate(*source);
  button.GetObject().SetName(label);
  button.GetObject().SetActive(true);
  if (auto* labelText = button.GetObject().Find<Text>(Search::All)) labelText->SetText(label);
  const bool hasPrice = label.find("Cost>") != label.npos;  // as in "<style=TokenCost>15</style>"
  if (hasPrice) button.GetObject().Add<Spends>();

  // There may be fewer actions than texts. With three texts and the actions {f, null}, the first
  // button runs f and then closes, the second gets no handler, and the third, which has no entry,
  // just closes.
  const bool hasAction = index < data.ButtonActions.size();
  const PopupData::Action action = hasAction ? data.ButtonActions[index] : nullptr;
  // An empty action makes a button that does nothing.
  if (hasAction && !action) return;
  button.clicked.Add(this, [this, action] {
    if (action) action(*this);
    // Asked at the time of the click. If the action closes the pop-up itself although this is
    // false, OnClose ignores the second call while the screen is closing.
    if (!ManagesClosing()) OnClose();
  });
}

void PopUp::LoadPayload() {
  if (_currentPopup->PayloadPrefabKey.empty()) return;
  // The load may fail while the screen is still coming in, when OnClose would be ignored; that is
  // why the failure goes through CloseOnceOpen.
  GetService<AssetLoader>()->Load<TemplateFile>(
      {.RequestingContext = *this,
       .AssetKey = _currentPopup->PayloadPrefabKey,
       .OnLoadSuccessAction =
           [this](const std::shared_ptr<const TemplateFile>& source) { ShowPayload(source); },
       .OnLoadFailedAction =
           [this] {
             // It can't manage the closing: nobody else would.
             if (_currentPopup->Data.PayloadManagesClosing) CloseOnceOpen();
           }});
}

void PopUp::CloseOnceOpen() {
  _screen->OnceOpen([this] { OnClose(); });
}

void PopUp::ShowPayload(const std::shared_ptr<const TemplateFile>& source) {
  // Loading can take a while, and the text, whose parent receives the payload, may be gone by
  // then.
  if (!_bodyText) return;
  // Has to be set before UpdateSize below, where LetScroll reads it to hang the content from the
  // top.
  _hasPayload = true;
  _bodyText->GetObject().SetActive(false);
  Object& payload = Instantiate(Template<>(source), _bodyText->GetObject().Parent());
  const PopupData& data = _currentPopup->Data;
  if (!data.Scrollable) _scrollRect->Viewport().SetOffsets({}, {});
  // The pop-up's own action goes first; the initializer found in the payload is used only when
  // there is none.
  if (data.InitializeAction) {
    data.InitializeAction(*this);
  } else if (auto* initializer = payload.Find<IPopUpInitializer>(Search::All)) {
    initializer->Initialize(*this);
  }
  UpdateSize();
}

void PopUp::UpdateSize() {
  const bool hasTitle = _headerRoot->IsActiveInHierarchy();
  // With the default limits of 250 and 600: content of 300 under a title makes 410 and is kept;
  // 100 without a title makes 170 and becomes 250; 520 under a title makes 630, is cut to 600, and
  // scrolls with the bar shown.
  const float height = _contentRect->Height() + (hasTitle ? kHeightWithTitle : kHeightWithoutTitle);
  SetHeight(std::clamp(height, float(_contentHeightMin), float(_contentHeightMax)));
  // The end of a long message can be read, too, even of one that isn't meant to scroll.
  const bool isMeantTo = _currentPopup && _currentPopup->Data.Scrollable;
  const bool isTooLong = height > float(_contentHeightMax);
  LetScroll(isMeantTo || isTooLong);
  // The bar depends on the length alone: a scrollable pop-up that fits doesn't show it.
  if (Scrollbar* bar = _scrollRect->VerticalBar()) bar->GetObject().SetActive(isTooLong);
}

void PopUp::SetHeight(float height) {
  _mainFrame->SetSize(Axis::Vertical, height);
}

void PopUp::SetBodyFrameRect(float top, float bottom, float left, float right) {
  LayoutRect_Extensions::SetTop(*_bodyFrameRect, top);
  LayoutRect_Extensions::SetBottom(*_bodyFrameRect, bottom);
  LayoutRect_Extensions::SetLeft(*_bodyFrameRect, left);
  LayoutRect_Extensions::SetRight(*_bodyFrameRect, right);
}

void PopUp::OnClose() {
  // Also keeps a second tap from tracking the article and running the close action twice.
  if (_screen->IsOpening() || _screen->IsClosing()) return;
  if (_articles) _articles->TrackArticle(_currentPopup->Id);
  _screen->Close([this] {
    // At the end of the frame, whatever the action does.
    GetObject().Destroy();
    // Runs once the screen has closed, not at the tap, and still gets this pop-up, whose object is
    // only marked for destruction.
    if (_currentPopup->Data.CloseAction) _currentPopup->Data.CloseAction(*this);
  });
}

void PopUp::OnUnderlaymentClick() {
  // A hint that opened at 20 s ignores a tap beside it at 20.6 s and accepts one from 21 s on.
  // This holds only for taps beside the box; OnClose itself doesn't check it.
  const bool isUnread =
      _currentPopup->Data.IsHint && GetWorld().Time().now - _openSince < kHintIsUnread;
  if (IsClosable() && !isUnread) OnClose();
}

Task PopUp::CloseWhenOutdated() {
  // Waits until the pop-up's own condition turns false, even if that happens while the screen is
  // still opening; CloseOnceOpen then waits for the rest.
  co_await Until([this] { return !_currentPopup->Data.IsCurrent(); });
  CloseOnceOpen();
}

void PopUp::Destroyed() {
  // The service hears of the end here and not in OnClose, so it also does when the object is
  // destroyed some other way. _articles is empty if ShowPopup was never called.
  if (_articles) _articles->CloseArticle();
}
