/*
 * Slides the content rect so that a page's beginning or end meets the window. Places come from the
 * content's children, in their order, while `_pages` only limits the count.
 */
#include "ui/spare/ImageScroller.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"

REGISTER_COMPONENT(ImageScroller);

float ImageScroller::PageBegin(int page) const {
  Object& content = _contentTransform->GetObject();
  const int last = std::min(int(_pages.size()), content.ChildCount()) - 1;
  if (last < 0) return 0;
  return -content.Child(std::clamp(page, 0, last))->GetRect().AnchoredPosition().x;
}

// With the next page at 800 and a window 300 wide this is -800 + 300 = -500, which puts the page's
// end at the window's right edge.
float ImageScroller::PageEnd(int page) const {
  const bool isLast = page >= int(_pages.size()) - 1;
  const float next = isLast ? -_endPage->AnchoredPosition().x : PageBegin(page + 1);
  return next + _viewportTransform->Width();
}

Tween ImageScroller::MoveToPageBegin(int inPage) {
  return MoveTo(PageBegin(inPage), _scrollTimeAdvance);
}

Tween ImageScroller::MoveToPageEnd(int inPage) {
  return MoveTo(PageEnd(inPage), _scrollTimeIdle);
}

Tween ImageScroller::MoveTo(float x, Seconds time) {
  Rect& content = *_contentTransform;
  // An earlier move would otherwise go on pulling at the content.
  StopTweens(content);
  if (time <= 0) {
    content.SetAnchoredPosition({x, content.AnchoredPosition().y});
    return {};
  }
  return ::MoveTo(content, {x, 0}, time).Along(Axis::Horizontal).Unscaled();
}

void ImageScroller::ResetToBeginning() {
  _contentTransform->SetAnchoredPosition({0, _contentTransform->AnchoredPosition().y});
}
