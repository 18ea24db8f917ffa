#pragma once

#include "engine/scene/Event.h"
#include "engine/scene/Object.h"

/// Passes on that one of the rectangles below it has changed its size.
class RectTransformOnDimensionsChangedCallback : public Component {
 public:
  Event<> OnDimensionsChanged;
  void ChangeDimensions() { OnDimensionsChanged.Raise(); }

 private:
  BOOST_DESCRIBE_CLASS(RectTransformOnDimensionsChangedCallback, (Component),
                       (OnDimensionsChanged, ChangeDimensions), (), ())
};

/// Tells the callback on its object or above whenever its rectangle changes its size.
class RectTransformDimensionMonitor : public Component {
 public:
  void Created() override { _callback = FindAbove<RectTransformOnDimensionsChangedCallback>(); }
  void RectChanged() override {
    if (_callback) _callback->ChangeDimensions();
  }

 private:
  Ref<RectTransformOnDimensionsChangedCallback> _callback;

  BOOST_DESCRIBE_CLASS(RectTransformDimensionMonitor, (Component), (), (), ())
};
