/*
 * Sets pages side by side in a scrolled content and brings one of them into view after a swipe, a
 * tap, a turn of the wheel or a call. Each page has a whole-numbered slot, and slot n is in view
 * when the content stands at `-n * Step()`; in a view that wraps around, slots run below 0 and
 * past the count, and `PageAt` turns them into an index. `GoToSlot` or a drag begins a change,
 * `Roll` moves the content along, and `Arrive` settles it. `_changing` spans that time, and pages
 * must be adopted before they are counted.
 */
#include "engine/ui/controls/PageScrollView.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/controls/Scrollbar.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/touch/Pointers.h"

REGISTER_COMPONENT(PageScrollView);

namespace {
// What the finger has done in this time before it lifts makes a flick. It must be longer than a
// frame of a slow phone.
constexpr Seconds kFlickTime = 0.12;
// Counted in steps; pages that a slide leaves out wait there, left of the first slot.
constexpr float kOutOfSight = -10;
}  // namespace

void PageScrollView::AdoptPages() {
  if (_adopted || !Content()) return;
  // Set only once there is a content, so earlier calls try again, and before `LayOut`, so that a
  // call coming back from there doesn't adopt twice.
  _adopted = true;
  for (Object* child : Content()->GetObject().Children()) {
    if (child->IsActive()) _pages.push_back({*child, int(_pages.size())});
  }
  LayOut();
}

int PageScrollView::PageCount() {
  AdoptPages();
  return int(_pages.size());
}

int PageScrollView::CurrentPage() {
  AdoptPages();
  return PageAt(_slot);
}

Object& PageScrollView::Page(int index) {
  AdoptPages();
  // An index out of range throws here, before `RemovePage` has changed anything.
  return *_pages.at(size_t(index)).object;
}

void PageScrollView::AddPage(Object& page) {
  AdoptPages();
  const Ref<Rect> content = Content();
  page.SetParent(&content->GetObject());
  page.SetSiblingIndex(-1);
  // It may have been a page already, as a part of the content.
  std::erase_if(_pages, [&](const PageSlot& each) { return each.object == Ref(page); });
  _pages.push_back({page, int(_pages.size())});
  LayOut();
}

Object& PageScrollView::RemovePage(int index) {
  Object& object = Page(index);
  const int current = CurrentPage();
  _pages.erase(_pages.begin() + index);
  for (size_t i = 0; i < _pages.size(); ++i) _pages[i].slot = int(i);
  // What is seen stays: if page 1 goes while page 3 is seen, the slot becomes 2. If the last page
  // is the one seen and goes, the one before it follows.
  _slot = std::clamp(current > index ? current - 1 : current, 0, std::max(PageCount() - 1, 0));
  if (_toldPage > index) --_toldPage;
  LayOut();
  return object;
}

void PageScrollView::DestroyPages() {
  AdoptPages();
  for (const PageSlot& page : std::exchange(_pages, {})) {
    if (page.object) page.object->Discard();
  }
  _slot = 0;
  // Matches no page, so going to page 0 later raises `pageChanged` again.
  _toldPage = -1;
  LayOut();
}

void PageScrollView::SetPages(const std::vector<Object*>& pages) {
  AdoptPages();
  const auto objectOf = [](const PageSlot& page) { return page.object.Get(); };
  if (std::ranges::equal(_pages, pages, {}, objectOf)) return;
  const Object* seen = _pages.empty() ? nullptr : objectOf(_pages[size_t(CurrentPage())]);
  // Holds if the page seen so far isn't among the new ones; otherwise the loop below finds its new
  // slot.
  _slot = std::clamp(CurrentPage(), 0, std::max(int(pages.size()) - 1, 0));
  _pages.clear();
  for (Object* page : pages) {
    page->SetParent(&Content()->GetObject());
    page->SetSiblingIndex(-1);
    // Asked before the page is added, `PageCount` is the index that it is about to get.
    if (page == seen) _slot = PageCount();
    _pages.push_back({*page, PageCount()});
  }
  if (_toldPage >= 0) _toldPage = _slot;
  LetGo();
  LayOut();
  Arrive();
}

void PageScrollView::SetShowsBullets(bool shows) {
  _showsBullets = shows;
  MakeBullets();
}

void PageScrollView::MakeBullets() {
  if (!_bullets || !_bulletTemplate) return;
  const int wanted = _showsBullets ? int(_pages.size()) : 0;
  while (_bullets->ChildCount() > wanted) _bullets->Child(wanted)->Discard();
  while (_bullets->ChildCount() < wanted) {
    const int page = _bullets->ChildCount();
    Toggle& bullet = Instantiate(_bulletTemplate, _bullets);
    // The number can be fixed because bullets are added and removed only at the end, so each keeps
    // its place.
    bullet.changed.Add(&bullet, [pager = Ref(this), page](bool) {
      if (!pager) return;
      pager->GoToPage(page);
      // Tapping the bullet of the current page switches it off, and `GoToPage` may return without
      // doing anything, so the bullets are set right here.
      pager->ShowBullets();
    });
  }
  ShowBullets();
}

void PageScrollView::ShowBullets() {
  if (!_bullets) return;
  for (int i = 0; i < _bullets->ChildCount(); ++i) {
    // Silently, since `changed` would call `GoToPage` again.
    if (auto* bullet = _bullets->Child(i)->Get<Toggle>()) bullet->SetOnSilently(i == PageAt(_slot));
  }
}

int PageScrollView::PageAt(int slot) const {
  const int count = int(_pages.size());
  // In C++ the remainder of a negative number isn't positive, hence the second step: with 5 pages,
  // slot -1 gives (-1 + 5) % 5 = 4, and slot 7 gives 2.
  return count ? (slot % count + count) % count : 0;
}

// `place` is where the page stands, in steps; during a slide it may be a fraction and differ from
// the page's slot.
void PageScrollView::PlacePage(PageSlot& page, float place) {
  if (!page.object) return;
  page.place = place;
  Rect& rect = page.object->GetRect();
  rect.SetAnchors({0, 0}, {0, 1});
  rect.SetOffsets({place * Step(), 0}, {place * Step() + Viewport().Width(), 0});
}

void PageScrollView::PlacePages() {
  for (PageSlot& page : _pages) PlacePage(page, float(page.slot));
}

// Prepares the slide to `_slot`, which must be set already. Pages in view keep their distances as
// `offset`, the target is joined to them and those between are put out of sight. From page 0 to
// page 4, page 4 gets offset 1, so only one border passes by instead of four.
void PageScrollView::SlideFromHere() {
  _slideFrom = Content()->AnchoredPosition().x;
  _slid = 0;
  if (_wrapsAround) return;
  // What is in view stays together, and where the way leads to joins it on its own side.
  const float inView = SlotInView();
  const auto [from, to] = std::minmax({inView, float(_slot)});
  PageSlot& end = _pages[size_t(_slot)];
  float first = 0, last = 0, nearest = 1;
  bool isBefore = false;
  for (PageSlot& page : _pages) {
    page.offset = page.place - inView;
    page.isOnWay = std::abs(page.offset) < 0.99f;
    if (!page.isOnWay) {
      const bool isPassed = page.place > from - 1 && page.place < to + 1;
      if (isPassed && &page != &end) PlacePage(page, kOutOfSight);
      continue;
    }
    first = std::min(first, page.offset);
    last = std::max(last, page.offset);
    if (std::abs(page.offset) > nearest) continue;
    nearest = std::abs(page.offset);
    // The page nearest to the view decides on which side the target joins.
    isBefore = end.slot < page.slot;
  }
  if (!std::exchange(end.isOnWay, true)) end.offset = isBefore ? first - 1 : last + 1;
}

void PageScrollView::PlacePagesOnWay(float gone, float inView) {
  if (_wrapsAround) return;
  // The pages travel with the content but fall behind it by the target's offset. From page 0 to
  // page 4, halfway there, slot 2 is in view and the start is 2 - 1 * 0.5 = 1.5: page 0 stands at
  // 1.5 and page 4 at 2.5, both half seen.
  const float start = inView - _pages[size_t(_slot)].offset * gone;
  for (PageSlot& page : _pages) {
    const float place = start + page.offset;
    const bool moves = std::abs(place - page.place) > 0.001f;  // not between neighbours
    if (page.isOnWay && moves) PlacePage(page, place);
  }
}

void PageScrollView::LayOut() {
  if (!Content()) return;
  SetHorizontal(true);
  SetVertical(false);
  Rect& content = *Content();
  // There is no spacing after the last page: three pages with a step of 320 and a spacing of 20
  // take 940. Without pages it would be negative.
  const float length = std::max(Step() * float(_pages.size()) - _spacing, 0.f);
  content.SetPivot({0, 0.5});
  content.SetAnchors({0, 0}, {0, 1});
  content.SetSizeDelta({length, 0});
  PlacePages();
  MakeBullets();
  // During a drag or a slide the content is left where it is, or it would jump to the target.
  if (!IsDragging() && !_changing) PlaceContent({-float(_slot) * Step(), 0});
}

void PageScrollView::PlaceContent(Vec2 anchoredPosition) {
  ScrollView::PlaceContent(anchoredPosition);
  if (!_wrapsAround || _pages.size() < 2) return;
  const float count = float(_pages.size()), inView = SlotInView();
  for (size_t i = 0; i < _pages.size(); ++i) {
    // Moves a page by whole rounds to its slot nearest to the view: with 5 pages and slot 0 in
    // view, page 4 gets 4 + 5 * -1 = -1, just before page 0.
    const int slot = int(i) + int(count * std::nearbyint((inView - float(i)) / count));
    if (slot == _pages[i].slot) continue;
    _pages[i].slot = slot;
    PlacePage(_pages[i], float(slot));
    pageMoved.Raise(_pages[i].object.Get());
  }
}

void PageScrollView::SetWrapsAround(bool wraps) {
  AdoptPages();
  _wrapsAround = wraps;
  SetMovement(wraps ? Movement::Unrestricted : Movement::Elastic);
  _slot = PageAt(_slot);
  for (size_t i = 0; i < _pages.size(); ++i) _pages[i].slot = int(i);
  LayOut();
}

void PageScrollView::GoToPage(int index) {
  if (PageCount() == 0) return;
  index = std::clamp(index, 0, PageCount() - 1);
  if (_wrapsAround) {
    const float count = float(PageCount());
    // The shorter way round: with 5 pages, from slot 4 to page 0 it is 0 + 5 * 1 = 5, one step on
    // instead of four back.
    index += int(count * std::nearbyint((float(_slot) - float(index)) / count));
  }
  GoToSlot(index);
}

void PageScrollView::GoToSlot(int slot) {
  if (PageCount() == 0) return;
  if (!_wrapsAround) slot = std::clamp(slot, 0, PageCount() - 1);
  const int page = PageAt(slot);
  // There, or on the way there, and everybody knows.
  const bool there = _changing || SlotInView() == float(slot);
  if (slot == _slot && page == _toldPage && !IsDragging() && there) return;
  LetGo();  // another finger may have tapped the way there
  Begin();
  _slot = slot;
  SlideFromHere();
  ShowBullets();
  // Raised as the slide begins, not when it arrives. `_toldPage` is set first, so a listener that
  // asks for the same page again changes nothing.
  if (std::exchange(_toldPage, page) != page) pageChanged.Raise(page);
}

void PageScrollView::Begin() {
  if (!std::exchange(_changing, true)) changeStarted.Raise();
}

void PageScrollView::Arrive() {
  if (_wrapsAround && !_pages.empty()) {
    // Back to where numbers are small.
    const int turns = _slot - PageAt(_slot);
    _slot -= turns;
    for (PageSlot& page : _pages) page.slot -= turns;
  }
  StopMovement();
  PlacePages();
  PlaceContent({-float(_slot) * Step(), 0});
  // Cleared before the event, so that a listener can begin the next change.
  if (std::exchange(_changing, false)) changeEnded.Raise(PageAt(_slot));
}

void PageScrollView::EndChange() {
  AdoptPages();
  if (Content()) Arrive();
}

void PageScrollView::OnScroll(PointerEvent& event) {
  if (!_swipes || !_wheelTurns || _changing) return;
  // A touchpad reports parts of a notch.
  _wheel += event.wheel.x != 0 ? event.wheel.x : -event.wheel.y;
  if (std::abs(_wheel) < 1) return;
  // The sum starts anew with each turn: three reports of 0.4 turn one page, and the 0.2 left over
  // is dropped.
  std::exchange(_wheel, 0.f) > 0 ? NextPage() : PreviousPage();
}

void PageScrollView::OnBeginDrag(PointerEvent& event) {
  if (!_swipes || PageCount() < 2) return LeaveDrag(*this, event);
  ScrollView::OnBeginDrag(event);
  if (!IsDragging()) return;
  // Taken off a slide, what is seen most stays, and gets its own neighbours.
  const float inView = SlotInView();
  const PageSlot& seen = *std::ranges::min_element(
      _pages, {}, [inView](const PageSlot& page) { return std::abs(page.place - inView); });
  _slot = seen.slot;
  // The page may stand elsewhere than on its slot, so the content moves by the difference and
  // nothing jumps under the finger. If the page of slot 1 stands at 3 and the view is at 3.2, the
  // content goes to 1.2.
  PlaceContent({-(inView - seen.place + float(_slot)) * Step(), 0});
  PlacePages();
  _trail = {{Pointers::Of(GetWorld()).Now(), Content()->AnchoredPosition().x}};
  Begin();
}

void PageScrollView::OnDrag(PointerEvent& event) {
  ScrollView::OnDrag(event);
  if (!IsDragging()) return;
  const Seconds now = Pointers::Of(GetWorld()).Now();
  _trail.push_back({now, Content()->AnchoredPosition().x});
  while (_trail.size() > 1 && _trail[1].time < now - kFlickTime) _trail.pop_front();
}

// Measures from the last footprint older than the flick time, or else from the first. From -100 to
// -160 is -60 / 0.12 = -500 a second, towards later pages; a finger that has rested before it
// lifts gives 0. Needs the footprint that `OnBeginDrag` leaves.
float PageScrollView::SwipeSpeed() const {
  const Seconds since = Pointers::Of(GetWorld()).Now() - kFlickTime;
  float from = _trail.front().place;
  for (const Footprint& each : _trail) {
    if (each.time < since) from = each.place;
  }
  return (_trail.back().place - from) / float(kFlickTime);
}

void PageScrollView::OnEndDrag(PointerEvent& event) {
  if (!IsDragging()) return;
  ScrollView::OnEndDrag(event);
  if (IsDragging()) return;  // by another finger
  const float inView = SlotInView(), speed = SwipeSpeed();
  float slot = std::nearbyint(inView);
  // Content that moves right uncovers the page on the left: at 1.3, a flick to the right gives
  // slot 1, one to the left 2, and a slow release the nearest, 1.
  if (speed > _swipeSpeed) slot = std::floor(inView);
  if (speed < -_swipeSpeed) slot = std::ceil(inView);
  StopMovement();
  // `GoToSlot` returns early if the slot is the same, so the slide back must be set up before it.
  SlideFromHere();  // even back to the same page
  // Never more than a page, however long the swipe.
  GoToSlot(std::clamp(int(slot), _slot - 1, _slot + 1));
}

void PageScrollView::Roll(Seconds delta) {
  if (!_changing) return;
  _slid += delta;
  if (_slid >= _slideTime) return Arrive();
  // Fast at first, then slowing down: after half the time, 1 - 0.5 * 0.5 * 0.5 = 0.875 of the way
  // is done.
  const float left = 1 - float(_slid / _slideTime), gone = 1 - left * left * left;
  const float place = Lerp(_slideFrom, -float(_slot) * Step(), gone);
  PlacePagesOnWay(gone, SlotAt(place));
  PlaceContent({place, 0});  // last: whoever hears of it may ask where the pages are
}

void PageScrollView::Enabled() {
  ScrollView::Enabled();
  AdoptPages();
  if (_wrapsAround) SetMovement(Movement::Unrestricted);
  if (_nextButton) _nextButton->clicked.Add(this, &PageScrollView::NextPage);
  if (_previousButton) _previousButton->clicked.Add(this, &PageScrollView::PreviousPage);
  // A change that began while the view was off, or was cut short by that, is seen as done at once.
  if (!Content()) return;
  PlaceContent({-float(_slot) * Step(), 0});
  // With its time used up, an open change ends at the next `Roll`, which still raises
  // `changeEnded`.
  _slid = _slideTime;
}

void PageScrollView::RectChanged() {
  // Pages take their width from the viewport, so a new size moves all of them.
  LayOut();
}
