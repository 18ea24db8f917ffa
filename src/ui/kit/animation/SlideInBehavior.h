#pragma once

#include "engine/scene/Rect.h"

enum class EnterDirection { FromTop = 0, FromBottom = 1, FromLeft = 2, FromRight = 3 };

/// A panel that waits just outside an edge of its parent and slides in by its own size.
class SlideInBehavior : public Component {
 public:
  virtual void Show();
  virtual void Hide();
  bool IsShowing() const { return _isShowing; }

  void Created() override { TakePlace(); }

 private:
  /// Outside, at rest.
  void TakePlace();
  void SlideTo(float place, Seconds time);
  Axis SlideAxis() const;
  /// Towards the inside.
  float Sign() const;

  EnterDirection enterDirection = EnterDirection::FromTop;
  // Between the edge and the panel when it is in.
  float destinationPadding = 0;
  Seconds _showTime = 0.2;
  Seconds _hideTime = 0.2;

  bool _isShowing = false;
  bool _placed = false;

  BOOST_DESCRIBE_CLASS(SlideInBehavior, (Component), (Show, Hide), (),
                       (enterDirection, destinationPadding, _showTime, _hideTime))
};
