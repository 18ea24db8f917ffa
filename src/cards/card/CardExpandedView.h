#pragma once

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/touch/Pointer.h"
#include "ui/screens/WidgetOwner.h"

class CardDataSubject;
class DataSubject;
class JargonTooltip;
class JargonTooltipStatusEffect;
class UiRoot;

/// Marks what takes the taps beside a card that is being inspected.
class RaycastBackgroundTarget : public Component {
  BOOST_DESCRIBE_CLASS(RaycastBackgroundTarget, (Component), (), (), ())
};

/// A card large enough to read, and beside it a column of boxes that explain what has happened to
/// it on the board and the terms in its text.
class CardExpandedView : public WidgetOwner, public PressHandler {
 public:
  static constexpr const char* kSortingLayer = "CardExpanded";

  ::CardDataSubject& CardDataSubject() const;
  LayoutGroup& JargonLayoutGroup() const { return *_jargon; }

  /// Shows the column for the card that the subject has now, or hides it.
  void ToggleJargon(bool inState, bool inShowStatus = false);
  void SetSortingLayer(std::string_view layer);
  void SetSortingOrder(int order);
  /// From now on a press beside the card does this, and nothing else.
  void OnOutOfBoundsTap(std::function<void()> action);
  void DestroySelf() { GetObject().Destroy(); }

  void Enabled() override;
  void OnPointerDown(PointerEvent& event) override;

 private:
  void UpdateJargon(bool showStatus);
  UiRoot& SortedRoot();

  // Set in the template.
  Ref<LayoutGroup> _jargon;
  Template<JargonTooltip> _keywordTemplate;
  Template<JargonTooltipStatusEffect> _statusTemplate;
  Ref<RaycastBackgroundTarget> _outOfBoundsRaycastCapture;
  Seconds _boxInterval = 0.04;
  Seconds _boxGrowth = 0.15;

  std::function<void()> _onOutOfBoundsTap;

  BOOST_DESCRIBE_CLASS(CardExpandedView, (WidgetOwner), (DestroySelf), (),
                       (_jargon, _keywordTemplate, _statusTemplate, _outOfBoundsRaycastCapture,
                        _boxInterval, _boxGrowth))
};

/// Enlarges the card that it sits on, above everything around it. The `TooltipAnchor` beside it
/// keeps that on the screen. Both come with the template `Cards/Expandable`.
class CardExpandedViewController : public WidgetOwner, public PressHandler {
 public:
  CardExpandedView& ShowExpandedView(std::string_view sortingLayer, int sortingOrder,
                                     bool tapOutsideToClose);
  /// Just above this root; without one on the layer of expanded cards.
  CardExpandedView& ShowExpandedView(const UiRoot* root, bool tapOutsideToClose);
  void HideExpandedView();

  void Created() override;
  /// A large card that was still leaving must not come back with the small one.
  void Disabled() override;
  // Its pictures are loaded while the finger decides whether it stays.
  void OnPointerDown(PointerEvent& event) override;
  void OnPointerUp(PointerEvent& event) override;

 private:
  Task FollowCard(CardExpandedView& view, const DataSubject& card);

  Template<CardExpandedView> _viewTemplate;
  Template<> _picturesTemplate;
  /// In a match: also explains the card's states, and follows what happens to it meanwhile.
  bool _showStatusJargon = false;
  TaskHandle _following;
  Ref<Object> _pictures;

  BOOST_DESCRIBE_CLASS(CardExpandedViewController, (WidgetOwner), (HideExpandedView), (),
                       (_viewTemplate, _picturesTemplate, _showStatusJargon))
};
