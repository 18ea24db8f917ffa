#pragma once

#include <memory>
#include <string>

#include "engine/ui/touch/HoldHandler.h"
#include "protocol/menu/Carousel.h"
#include "ui/screens/WidgetOwner.h"

class Image;
class PageScrollView;
class Text;
class WidgetCarouselSpectate;

/// One page of the carousel: a picture with a few words. It leads to its web page, or to where its
/// game is played.
class WidgetCarouselItem : public Component {
 public:
  void Initialize(const CarouselMessage& message);
  void OnClick();

 private:
  void LeadToDailyChallenge() const;

  // Set in the template.
  Ref<Text> _header, _title, _body, _footer;
  Ref<Image> _image;

  std::string _url;
  GameMode _gameMode = GameMode::None;
  std::string _art;

  BOOST_DESCRIBE_CLASS(WidgetCarouselItem, (Component), (OnClick), (),
                       (_header, _title, _body, _footer, _image))
};

/// The banner at the top of the dashboard: what the server has to say today, page by page, and last
/// the matches that can be watched. It turns its pages by itself while the player leaves it alone;
/// whoever touches a page as it is turned away has it back.
class WidgetCarousel : public WidgetOwner, public HoldHandler {
 public:
  void Created() override;
  void Enabled() override;
  void OnHold(PointerEvent& event) override;

 private:
  void Show();
  void MakePages(size_t messages);
  void StartAutoScroll();
  Task AutoScroll();
  bool IsTouched() const;

  // Set in the template.
  Ref<PageScrollView> _scrollSnap;
  Template<WidgetCarouselItem> _templateWidgetCarouselItem;
  Ref<WidgetCarouselSpectate> _widgetCarouselSpectate;
  Seconds _pageTime = 7;
  Seconds _fadeTime = 0.33;
  Seconds _reactionTime = 0.3;  // for this long after a turn, a finger means the page before

  TaskHandle _autoScroll;
  Seconds _sinceTurn = _reactionTime;
  std::shared_ptr<PointerEvent> _finger;  // the last one that touched it
  bool _wasNavButtonClicked = false;

  BOOST_DESCRIBE_CLASS(WidgetCarousel, (WidgetOwner), (), (),
                       (_scrollSnap, _templateWidgetCarouselItem, _widgetCarouselSpectate,
                        _pageTime, _fadeTime, _reactionTime))
};
