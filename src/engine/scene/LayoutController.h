#pragma once

/// A component that sizes or places rectangles: its own, like a fitter, or those of the objects
/// directly below, like a row. It is called when something it depends on has changed and somebody
/// wants to know the result, at the latest before drawing; with it all controllers that hang
/// together (each below another one) in four passes. The input passes go from the innermost
/// outwards and gather wishes, the layout passes go inwards and hand out room. Widths are final
/// before heights are asked.
class LayoutController {
 public:
  virtual ~LayoutController() = default;

  virtual void HorizontalInput() {}
  virtual void HorizontalLayout() = 0;
  virtual void VerticalInput() {}
  virtual void VerticalLayout() = 0;

  /// Sizes its own rectangle: has its turn before those that fill that.
  virtual bool SizesItself() const { return false; }
};
