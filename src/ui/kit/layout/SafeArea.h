#pragma once

#include "engine/scene/Object.h"
#include "protocol/menu/ScreenEvents.h"

/// Keeps a panel clear of notches and rounded corners: its anchors follow the device's safe area.
/// The panel fills the UI root otherwise.
class SafeArea : public Component {
 public:
  /// What is left free above and below, in units of the UI root; 0 without one.
  float GetTopMargin() const;
  float GetBottomMargin() const;

  void Enabled() override;

 private:
  Rect& Panel() const { return _panel ? *_panel : GetRect(); }
  float RootHeight() const;
  void Fit();

  /// Its own rectangle when none is named.
  Ref<Rect> _panel = MayBeMissing;

  BOOST_DESCRIBE_CLASS(SafeArea, (Component), (), (), (_panel))
};

/// Reaches from inside the safe area to the edges of the screen: for the grounds of bars and
/// panels. Its parent is as high as the safe area.
class BleedToVerticalScreenEdges : public Component {
 public:
  void Enabled() override;

 private:
  void OnSafeArea(const SafeAreaUpdated&) { Bleed(); }
  void Bleed();

  bool _top = true;
  bool _bottom = true;

  BOOST_DESCRIBE_CLASS(BleedToVerticalScreenEdges, (Component), (), (), (_top, _bottom))
};

/// Stands as far below its place as the screen goes on below the safe area: for the pattern at the
/// foot of a ground that runs on to the edge.
class StandsOnScreenEdge : public Component {
 public:
  void Created() override { _place = GetRect().AnchoredPosition().y; }
  void Enabled() override;

 private:
  void OnSafeArea(const SafeAreaUpdated&) { Stand(); }
  void Stand();

  float _place = 0;

  BOOST_DESCRIBE_CLASS(StandsOnScreenEdge, (Component), (), (), ())
};
