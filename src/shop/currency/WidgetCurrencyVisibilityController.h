#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/scene/Component.h"
#include "protocol/shop/CurrencyWidgets.h"

/// Whether a counter of the top bar is seen, and over what.
struct WidgetVisibilityStatus {
  bool IsPresentInUI = false;
  /// It is raised: drawn in this layer and order, and seen even where the page doesn't show it.
  bool OverrideSortingOrder = false;
  std::string SortingLayerName;
  int SortingOrder = 0;
  Ref<Component> Context;  ///< the view that has raised it

  /// Just above the screen that the view is part of.
  static WidgetVisibilityStatus Above(const Ref<Component>& context);
  /// The later of two covers the other.
  std::pair<int, int> Height() const;
  /// Makes the view be drawn and touched as this says.
  void Sort(Object& view) const;
};

/// A counter has come or gone.
struct CurrencyWidgetsChanged {};

/// A counter has been lifted above the screens, or has gone back to its page.
struct CurrencyWidgetRaised {
  Currency CurrencyType = Currency::Unknown;
  bool IsRaised = false;
};

/// Decides whether a currency's counter is seen. A page names the counters that it shows; an
/// overlay raises those that it needs above itself, and lowers them when it closes. Nobody reaches
/// a counter for that: they tell the events of `CurrencyWidgets.h`.
///
/// A counter into which icons are flying stays until they have landed.
class WidgetCurrencyVisibilityController : public Component {
 public:
  /// Hidden, until a page shows this currency.
  void InitializeVisibilityListeners(Currency currency);
  void RemoveListeners();

  WidgetVisibilityStatus LatestVisibilityStatus() const;
  void SetVisibility(bool visible);
  /// Even while it only stays for icons that are still flying.
  bool IsSeen() const { return _isSeen; }

  void Started() override;

 protected:
  bool _canBeSortedAboveUI = true;

 private:
  void OnToggleWidgetAboveUI(const ToggleWidgetAboveUI& event);
  void OnToggleCurrencyAboveUI(const ToggleCurrencyWidgetAboveUI& event);
  void OnHideAll(const HideAllCurrencyWidgets& event);
  void OnToggle(const ToggleCurrencyWidget& event);
  void OnOverridePurchasable(const OverrideCurrencyWidgetPurchasableState& event);

  bool IsMeantBy(const std::type_info* target) const;
  void SetOnPage(bool visible);
  void SetAbove(bool above, const Ref<Component>& context);
  Task Raise(Ref<Component> context);
  void Lower(const Ref<Component>& context);
  /// While it only stays for its icons, it may lie over another screen's closing cross.
  void GiveWay();
  Task LetTapsThrough();
  void ApplyVisibility(bool visible);
  void ApplyLayering();

  Ref<Object> _purchaseButton = MayBeMissing;

  bool _isSeen = false;
  bool _isRaised = false;
  bool _purchaseButtonDefaultActive = false;
  std::vector<std::pair<Ref<Component>, TaskHandle>> _raises;  // those of this frame still wait
  Currency _trackedCurrencyType = Currency::Unknown;
  /// What the page wants, then one entry for each open raise, from back to front. The last counts.
  std::vector<WidgetVisibilityStatus> _visibilityStatus;
  TaskHandle _givingWay;

  BOOST_DESCRIBE_CLASS(WidgetCurrencyVisibilityController, (Component), (), (_canBeSortedAboveUI),
                       (_purchaseButton))
};
