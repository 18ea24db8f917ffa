#pragma once

#include "engine/scene/Component.h"

/// The plate behind the chosen one of some tabs: its parent is their `ToggleGroup` or
/// `MultiToggle`. It slides there, solid all the way, so that the labels can be read meanwhile.
class ChosenPlate : public Component {
 public:
  /// Of tabs that are no toggles: the chosen one.
  void Choose(Ref<Rect> tab) { _chosen = tab; }

  void Enabled() override {
    _tab = nullptr;
    _place = {};
  }
  void AfterFrame() override;

 private:
  Rect* Chosen() const;
  /// A tab's place, from the parent's pivot.
  static Box PlaceOf(Rect& tab);
  void Stand(Box place);

  Seconds _slideTime = 0.2;

  Ref<Rect> _chosen;
  Ref<Rect> _tab;  // the one it goes to, or stands behind
  Box _from, _place;
  Seconds _slid = 0;

  BOOST_DESCRIBE_CLASS(ChosenPlate, (Component), (), (), (_slideTime))
};
