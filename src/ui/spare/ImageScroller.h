#pragma once

#include <vector>

#include "engine/motion/Tween.h"

/// Moves a strip of pages behind a window, as a scene tells it: to where a page begins, or on to
/// where it ends.
///
///     co_await _scroller->MoveToPageBegin(1);
class ImageScroller : public Component {
 public:
  /// Empty when it is there at once.
  Tween MoveToPageBegin(int inPage);
  Tween MoveToPageEnd(int inPage);
  void ResetToBeginning();

 private:
  float PageBegin(int page) const;
  float PageEnd(int page) const;
  Tween MoveTo(float x, Seconds time);

  // For a page's end, and for its beginning.
  Seconds _scrollTimeIdle = 0;
  Seconds _scrollTimeAdvance = 0;
  Ref<Rect> _contentTransform;
  Ref<Rect> _viewportTransform;
  Ref<Rect> _endPage;
  std::vector<Ref<Rect>> _pages;

  BOOST_DESCRIBE_CLASS(ImageScroller, (Component),
                       (MoveToPageBegin, MoveToPageEnd, ResetToBeginning), (),
                       (_scrollTimeIdle, _scrollTimeAdvance, _contentTransform, _viewportTransform,
                        _endPage, _pages))
};
