#pragma once

#include "engine/scene/Object.h"

class CardExpandedView;
class LayoutGroup;

/// Keeps a large card on the screen: above the small one if it fits there, else where there is more
/// room, and its column of explanations to its right if that fits. It is upright and as large on
/// the screen however the small card is turned and scaled.
class TooltipPlacement : public Component {
 public:
  Rect& TopRoot() const { return *_topRoot; }

 protected:
  /// The outermost root's rectangle. Null, with a line in the log, outside of any.
  Rect* FindScreen() const;
  void Place(Rect& card, LayoutGroup& column, const Rect& bounds) const;

  // Points on the small card's upper and lower edge.
  Ref<Rect> _topRoot, _bottomRoot;
  /// Its x stays free at both sides of the screen.
  Vec2 _boundsPadding;

  BOOST_DESCRIBE_CLASS(TooltipPlacement, (Component), (), (_topRoot, _bottomRoot, _boundsPadding),
                       ())
};

/// Does so for the view that a `CardExpandedViewController` shows, within the safe area around it.
class TooltipAnchor : public TooltipPlacement {
 public:
  void AddTooltip(CardExpandedView& view);
  void AfterFrame() override;

 private:
  Ref<CardExpandedView> _expandedView;
  Ref<Rect> _tooltipBounds;

  BOOST_DESCRIBE_CLASS(TooltipAnchor, (TooltipPlacement), (), (), ())
};

/// Does so for any rectangle, one at a time, until its owner takes that away.
class CardTooltipManager : public TooltipPlacement {
 public:
  /// False when it shows one already, or isn't active.
  bool AddTooltip(Rect* expandedCard);
  bool HasTooltip() const;
  void SetActive(bool flag) { _active = flag; }

  void AfterFrame() override;

 private:
  Ref<LayoutGroup> _jargonLayoutGroup;

  Ref<Rect> _expandedCard;
  Ref<Rect> _tooltipBounds;
  bool _active = true;

  BOOST_DESCRIBE_CLASS(CardTooltipManager, (TooltipPlacement), (SetActive), (),
                       (_jargonLayoutGroup))
};
