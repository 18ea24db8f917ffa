#pragma once

#include <deque>
#include <vector>

#include "engine/scene/Template.h"
#include "engine/ui/controls/ScrollView.h"

class Button;
class Toggle;

/// Pages side by side, one of which is seen: a swipe or a notch of the wheel goes on to the next.
/// The active objects that the template has in the content are the first pages; more can be added
/// and removed at any time. Pages get the viewport's size. If there is only one, swipes go to the
/// view around it.
///
/// A slide over several pages shows none of those between: its end lies beside what is in view.
///
/// A change announces three things: that it starts (a drag or a call), which page it will be, and
/// that the view has come to rest on it. Each page is announced once; the first one too, as soon as
/// somebody goes there.
class PageScrollView : public ScrollView {
 public:
  int PageCount();
  /// The one that is seen, or that the view is on its way to.
  int CurrentPage();
  Object& Page(int index);

  /// The new last page; the object moves into the content.
  void AddPage(Object& page);
  /// Leaves the object where it is, for the caller to move or destroy.
  Object& RemovePage(int index);
  void DestroyPages();
  /// These, in this order. The one that is seen stays in view; what isn't a page any more is left
  /// to the caller.
  void SetPages(const std::vector<Object*>& pages);

  /// Slides there.
  void GoToPage(int index);
  void NextPage() { GoToSlot(_slot + 1); }
  void PreviousPage() { GoToSlot(_slot - 1); }
  /// Is there at once.
  void EndChange();
  /// Off: neither finger nor wheel moves it, but it still goes where it is told to.
  void SetSwipes(bool swipes) { _swipes = swipes; }

  Event<> changeStarted;
  Event<int> pageChanged;
  Event<int> changeEnded;

  /// After the last page comes the first. Pages move to the other end for that: `pageMoved`.
  void SetWrapsAround(bool wraps);
  Event<Object*> pageMoved;

  /// The row of bullets, which shows where the player is; a tap on one goes there.
  Object* Bullets() const { return _bullets.Get(); }
  void SetShowsBullets(bool shows);

  Button* NextButton() const { return _nextButton.Get(); }
  Button* PreviousButton() const { return _previousButton.Get(); }

  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnEndDrag(PointerEvent& event) override;
  void OnScroll(PointerEvent& event) override;
  void Enabled() override;
  void RectChanged() override;

 protected:
  void PlaceContent(Vec2 anchoredPosition) override;
  void Roll(Seconds delta) override;

 private:
  // A slot is a page's place in the content. When pages wrap around, slots go on without end in
  // both directions, and each page takes the nearest one of its own.
  struct PageSlot {
    Ref<Object> object;
    int slot = 0;
    float place = 0;  // where it stands; its slot, unless it slides
    // On a slide: whether it is seen, and how far from the view it was when that began.
    bool isOnWay = false;
    float offset = 0;
  };

  void AdoptPages();
  void LayOut();
  void MakeBullets();
  void ShowBullets();
  void PlacePage(PageSlot& page, float place);
  /// Each in its own slot.
  void PlacePages();
  void PlacePagesOnWay(float gone, float inView);
  void GoToSlot(int slot);
  /// The slide to the page begins where the content is now.
  void SlideFromHere();
  void Begin();
  void Arrive();
  int PageAt(int slot) const;
  float Step() const { return Viewport().Width() + _spacing; }
  float SlotAt(float place) const { return Step() > 0 ? -place / Step() : 0; }
  float SlotInView() const { return SlotAt(Content()->AnchoredPosition().x); }
  float SwipeSpeed() const;

  float _spacing = 0;
  bool _wrapsAround = false;
  Seconds _slideTime = 0.3;
  bool _swipes = true;
  float _swipeSpeed = 500;  // from which a swipe counts, however short; units a second
  bool _wheelTurns = true;  // not where a page's own lists are scrolled
  Ref<Button> _nextButton = MayBeMissing;
  Ref<Button> _previousButton = MayBeMissing;
  // One bullet for each page stands in there.
  Ref<Object> _bullets = MayBeMissing;
  Template<Toggle> _bulletTemplate;

  std::vector<PageSlot> _pages;
  bool _adopted = false;
  bool _showsBullets = true;
  int _slot = 0;
  int _toldPage = -1;
  bool _changing = false;
  float _wheel = 0;
  float _slideFrom = 0;
  Seconds _slid = 0;

  // Where the content was while the finger moved it, as far back as a flick goes.
  struct Footprint {
    Seconds time;
    float place;
  };
  std::deque<Footprint> _trail;

  BOOST_DESCRIBE_CLASS(PageScrollView, (ScrollView),
                       (changeStarted, pageChanged, changeEnded, GoToPage, NextPage, PreviousPage,
                        SetWrapsAround, SetShowsBullets),
                       (),
                       (_spacing, _wrapsAround, _slideTime, _swipeSpeed, _wheelTurns, _nextButton,
                        _previousButton, _bullets, _bulletTemplate))
};
