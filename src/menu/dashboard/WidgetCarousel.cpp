/*
 * Makes pages out of the server's carousel messages, puts the live matches behind them and turns
 * the pages on a timer. Show is where known messages, new ones and a failed request meet; it fills
 * the pages and has them rebuilt only when their number changes. A rebuild also starts the timer
 * task afresh. That task and OnHold share _sinceTurn, by which a touch just after an automatic
 * turn can take the turn back.
 */
#include "menu/dashboard/WidgetCarousel.h"

#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/game/GameModeDatabaseService.h"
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
#include "engine/ui/touch/Pointer.h"
#include "menu/dashboard/WidgetCarouselSpectate.h"
#include "menu/events/EventsPage.h"
#include "modes/entry/UnlockableModeButton.h"
#include "net/Ask.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(WidgetCarouselItem);
REGISTER_COMPONENT(WidgetCarousel);

void WidgetCarouselItem::Initialize(const CarouselMessage& message) {
  _header->SetText(message.Header);
  // The parent is switched, not the text alone, so that whatever surrounds the header goes with
  // it.
  _header->GetObject().Parent()->SetActive(!message.Header.empty());
  _title->SetText(message.Title);
  _body->SetText(message.Body);
  _footer->SetText(message.Footer);
  _url = message.URL;
  _gameMode = message.GameData.GameMode;
  // Show fills the same widgets again on every update; a picture that is already there is not
  // loaded a second time. An empty key does not count as already there.
  if (!_art.empty() && _art == message.AssetKeyArt) return;
  _art = message.AssetKeyArt;
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_image, message.AssetKeyArt);
}

// A link goes before the game mode. Without one, every mode but Team Builder leads to the daily
// challenge, None included.
void WidgetCarouselItem::OnClick() {
  if (!_url.empty()) {
    Device::Current().OpenLink(_url);  // which opens only web pages
  } else if (_gameMode == GameMode::TeamBuilder) {
    OpenTeamBuilder(*this);
  } else {
    LeadToDailyChallenge();
  }
}

void WidgetCarouselItem::LeadToDailyChallenge() const {
  // The page is opened before the search, and if the challenge is not found there the player
  // simply stays at Events.
  GoTo(*this, MenuPage::Events);
  // It stands at the top, and the player may have scrolled on when he was there.
  const auto* challenge = GetObject().Root().Find<DailyChallengeCompleteIndicator>();
  if (!challenge) return;
  ScrollView& page = *challenge->FindAbove<ScrollView>();
  // Stopped first, or what is left of an earlier swipe could carry the page away from the top
  // again.
  page.StopMovement();
  page.SetNormalizedPosition({0, 1});
}

void WidgetCarousel::Created() {
  for (Button* button : {_scrollSnap->NextButton(), _scrollSnap->PreviousButton()}) {
    if (button) button->clicked.Add(this, [this] { _wasNavButtonClicked = true; });
  }
  // The matches are fetched into widgets only when their page is turned to. If it is the only page
  // there is no turning, and MakePages sees to it instead.
  _scrollSnap->pageMoved.Add(this, [this](Object* page) {
    if (page == &_widgetCarouselSpectate->GetObject()) _widgetCarouselSpectate->CreateWidgets();
  });
  ListenToAny<CarouselInfoUpdated>(*this, &WidgetCarousel::Show);
  // What is known is there before anybody looks; what has yet to come fades in.
  const bool isKnown = GetService<GameModeDatabaseService>()->CarouselMessages().has_value();
  // Has to come before Show, because MakePages expects the GroupFade to exist and fades it to 1.
  GetObject().GetOrAdd<GroupFade>().SetAlpha(isKnown ? 1 : 0);
  if (isKnown) Show();
  // Without an answer there are still the live matches.
  Ask<CarouselInfoResponse>(*this, CarouselInfoRequest{},
                            {.OnFailure = [this](const auto&) { Show(); }});
}

void WidgetCarousel::Enabled() {
  StartAutoScroll();
}

// The extra page is the one with the live matches: three messages need four pages. Unknown
// messages count as none, which leaves that page alone.
void WidgetCarousel::Show() {
  const auto messages = GetService<GameModeDatabaseService>()->CarouselMessages().value_or(
      GameModeDatabaseService::Carousel());
  // As many as before keep their pages, and the player the one that he looks at.
  if (_scrollSnap->PageCount() != int(messages.size()) + 1) MakePages(messages.size());
  const auto items = GetWidgets(_templateWidgetCarouselItem);
  for (size_t i = 0; i < messages.size(); ++i) items[i]->Initialize(messages[i]);
}

void WidgetCarousel::MakePages(size_t messages) {
  while (_scrollSnap->PageCount() > 0) _scrollSnap->RemovePage(0);
  // Recycled only after the pager has let go of its pages, so it does not hold widgets that are
  // being used anew.
  RecycleWidgets(_templateWidgetCarouselItem);
  for (size_t i = 0; i < messages; ++i) {
    _scrollSnap->AddPage(Spawn(_templateWidgetCarouselItem, *this).GetObject());
  }
  _widgetCarouselSpectate->GetObject().SetActive(true);
  _scrollSnap->AddPage(_widgetCarouselSpectate->GetObject());
  FadeTo(*Get<GroupFade>(), 1, _fadeTime);

  // A single page has nothing to turn to: no wrapping, no arrows and, in StartAutoScroll, no
  // timer.
  const bool isAlone = _scrollSnap->PageCount() == 1;
  _scrollSnap->SetWrapsAround(!isAlone);
  for (Button* button : {_scrollSnap->NextButton(), _scrollSnap->PreviousButton()}) {
    if (button) button->GetObject().SetActive(!isAlone);
  }
  StartAutoScroll();
  if (isAlone) _widgetCarouselSpectate->PeridocallyRefreshSpectateButtons();
}

void WidgetCarousel::StartAutoScroll() {
  // Enabled and MakePages both come here, so the old task is stopped first; two at once would turn
  // the pages too fast.
  _autoScroll.Stop();
  if (_scrollSnap->PageCount() > 1) _autoScroll = Run(AutoScroll());
}

// Counts the page's time down frame by frame. With 7 seconds and frames of half a second the
// fourteenth frame turns the page. Only these turns set _sinceTurn to 0, so a page that the player
// turned himself is not taken back by his next touch.
Task WidgetCarousel::AutoScroll() {
  for (Seconds left = _pageTime;;) {
    co_await NextFrame();
    _sinceTurn += GetWorld().Time().delta;
    // The exchange stands first so that the click is used up in this frame even if a finger is
    // down as well.
    if (std::exchange(_wasNavButtonClicked, false) || _scrollSnap->IsDragging() || IsTouched()) {
      // Without this test a resting finger would write a line every frame.
      if (left != _pageTime) LogInfo("Reset autoscroll");
      left = _pageTime;
    } else if ((left -= GetWorld().Time().delta) <= 0) {
      left = _pageTime;
      _sinceTurn = 0;
      _scrollSnap->NextPage();
    }
  }
}

bool WidgetCarousel::IsTouched() const {
  return _finger && _finger->dragged;  // until it goes up
}

void WidgetCarousel::OnHold(PointerEvent& event) {
  // Kept beyond this call because IsTouched goes on reading it while the finger is down.
  _finger = event.Keep();
  // Between two pages there is the pager itself.
  const bool isOnPages = event.over->IsBelow(_scrollSnap->GetObject()) &&
                         !event.over->IsBelow(*_scrollSnap->Bullets());
  if (!isOnPages || _sinceTurn >= _reactionTime) return;
  // Ends the time for taking back, so a second quick touch does not go back another page.
  _sinceTurn = _reactionTime;
  // The finger was meant for the page that has just left; without a target the touch does not
  // click the one that replaced it.
  event.pressed = event.clickTarget = nullptr;
  _scrollSnap->PreviousPage();
}
