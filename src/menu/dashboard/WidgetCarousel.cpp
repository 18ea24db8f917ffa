#include "menu/dashboard/WidgetCarousel.h"

#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/PageScrollView.h"
#include "menu/dashboard/WidgetCarouselSpectate.h"
#include "net/Ask.h"

REGISTER_COMPONENT(WidgetCarouselItem);
REGISTER_COMPONENT(WidgetCarousel);

void WidgetCarouselItem::Initialize(const CarouselMessage& message) {
  _header->SetText(message.Header);
  _title->SetText(message.Title);
  _body->SetText(message.Body);
  _footer->SetText(message.Footer);
  _url = message.URL;
  _image->SetEnabled(false);
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
      *_image, message.AssetKeyArt, {}, [this](const Sprite&) { _image->SetEnabled(true); });
}

void WidgetCarouselItem::OnClick() {
  if (_url.empty()) return LogError("Starting a match via carousel has been deprecated.");
  Device::Current().OpenLink(_url);  // which takes web pages alone
}

void WidgetCarousel::Created() {
  GetObject().GetOrAdd<GroupFade>().SetAlpha(0);
  for (Button* button : {_scrollSnap->NextButton(), _scrollSnap->PreviousButton()}) {
    if (button) button->clicked.Add(this, [this] { _wasNavButtonClicked = true; });
  }
  _scrollSnap->pageMoved.Add(this, [this](Object* page) {
    if (page == &_widgetCarouselSpectate->GetObject()) _widgetCarouselSpectate->CreateWidgets();
  });
  // Without an answer there are still the live matches.
  Ask<CarouselInfoResponse>(
      *this, CarouselInfoRequest{},
      {.Failure = FailureNotice::None(),
       .OnAnswer = [this](const CarouselInfoResponse& response) { Show(response); },
       .OnFailure = [this](const auto&) { Show({}); }});
}

void WidgetCarousel::Enabled() {
  StartAutoScroll();
}

void WidgetCarousel::Show(const CarouselInfoResponse& response) {
  for (const CarouselMessage& message :
       response.Messages.value_or(std::vector<CarouselMessage>())) {
    WidgetCarouselItem& item = Spawn(_templateWidgetCarouselItem, *this);
    item.Initialize(message);
    _scrollSnap->AddPage(item.GetObject());
  }
  _widgetCarouselSpectate->GetObject().SetActive(true);
  _scrollSnap->AddPage(_widgetCarouselSpectate->GetObject());
  FadeTo(*Get<GroupFade>(), 1, _fadeTime);

  if (_scrollSnap->PageCount() == 1)
    return _widgetCarouselSpectate->PeridocallyRefreshSpectateButtons();
  _scrollSnap->SetWrapsAround(true);
  StartAutoScroll();
}

void WidgetCarousel::StartAutoScroll() {
  _autoScroll.Stop();
  if (_scrollSnap->PageCount() > 1) _autoScroll = Run(AutoScroll());
}

Task WidgetCarousel::AutoScroll() {
  for (Seconds left = _pageTime;;) {
    co_await NextFrame();
    if (std::exchange(_wasNavButtonClicked, false) || _scrollSnap->IsDragging()) {
      if (left != _pageTime) LogInfo("Reset autoscroll");
      left = _pageTime;
    } else if ((left -= GetWorld().Time().delta) <= 0) {
      left = _pageTime;
      _scrollSnap->NextPage();
    }
  }
}
