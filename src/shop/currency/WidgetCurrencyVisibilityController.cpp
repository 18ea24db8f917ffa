/*
 * Keeps what a page and the overlays want of a counter as a list of statuses, and applies the last
 * one to its view. The page's entry comes first and the raises follow by drawing height. Events of
 * pages and overlays end in `SetOnPage` or `SetAbove`; `ApplyVisibility` and `ApplyLayering` carry
 * out the result. While icons fly into the counter, hiding and lowering are left to
 * `FlyingCurrencyManager` for later, and `LetTapsThrough` decides meanwhile whether it takes
 * touches. `InitializeVisibilityListeners` must run before the rest, as it puts the page's entry
 * in place.
 */
#include "shop/currency/WidgetCurrencyVisibilityController.h"

#include "core/GameEventDispatcher.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "net/presence/Place.h"
#include "shop/currency/FlyingCurrencyManager.h"
#include "shop/currency/SingleCurrencyCounters.h"
#include "shop/currency/WidgetCurrency.h"

// A view under a root of order 3 gives order 4 in the same layer. Without a view or a root it is
// order 1 of the pop-up layer.
WidgetVisibilityStatus WidgetVisibilityStatus::Above(const Ref<Component>& context) {
  const UiRoot* root = context ? UiRoot::Of(context->GetObject()) : nullptr;
  return {.OverrideSortingOrder = true,
          .SortingLayerName = root ? root->Layer() : "PopUp",
          .SortingOrder = root ? root->Order() + 1 : 1,
          .Context = context};
}

// Pairs compare by their first part, so the layer decides and the order counts only within one
// layer.
std::pair<int, int> WidgetVisibilityStatus::Height() const {
  return {SortingLayers::Place(SortingLayerName), SortingOrder};
}

void WidgetVisibilityStatus::Sort(Object& view) const {
  auto& root = view.GetOrAdd<UiRoot>();
  view.GetOrAdd<TouchReceiver>();
  root.SetOverrideSorting(OverrideSortingOrder);
  if (!OverrideSortingOrder) return;
  root.SetLayer(SortingLayerName);
  root.SetOrder(SortingOrder);
}

void WidgetCurrencyVisibilityController::Started() {
  // Kept for the end of an override, when the button goes back to how its template had it.
  if (_purchaseButton) _purchaseButtonDefaultActive = _purchaseButton->IsActive();
}

// It adds listeners without dropping earlier ones, so a caller that may run twice calls
// `RemoveListeners` first.
void WidgetCurrencyVisibilityController::InitializeVisibilityListeners(Currency currency) {
  SetOnPage(false);
  _trackedCurrencyType = currency;
  Listen(&WidgetCurrencyVisibilityController::OnToggleWidgetAboveUI);
  Listen(&WidgetCurrencyVisibilityController::OnToggleCurrencyAboveUI);
  Listen(&WidgetCurrencyVisibilityController::OnHideAll);
  Listen(&WidgetCurrencyVisibilityController::OnToggle);
  Listen(&WidgetCurrencyVisibilityController::OnOverridePurchasable);
}

void WidgetCurrencyVisibilityController::RemoveListeners() {
  if (auto* bus = GetService<GameEventDispatcher>()) bus->RemoveListenersWithContext(*this);
}

WidgetVisibilityStatus WidgetCurrencyVisibilityController::LatestVisibilityStatus() const {
  return _visibilityStatus.empty() ? WidgetVisibilityStatus() : _visibilityStatus.back();
}

void WidgetCurrencyVisibilityController::OnHideAll(const HideAllCurrencyWidgets&) {
  SetOnPage(false);
}

void WidgetCurrencyVisibilityController::OnToggle(const ToggleCurrencyWidget& event) {
  if (event.CurrencyType == _trackedCurrencyType) SetOnPage(event.IsVisible);
}

void WidgetCurrencyVisibilityController::SetOnPage(bool visible) {
  // A change of the page forgets the raises that are in the list. One that is still waiting in
  // `_raises` isn't stopped and joins the new list in the next frame.
  _visibilityStatus = {{.IsPresentInUI = visible}};
  SetVisibility(visible);
}

void WidgetCurrencyVisibilityController::OnToggleWidgetAboveUI(const ToggleWidgetAboveUI& event) {
  if (IsMeantBy(event.Target)) SetAbove(event.IsEnabled, event.Context);
}

void WidgetCurrencyVisibilityController::OnToggleCurrencyAboveUI(
    const ToggleCurrencyWidgetAboveUI& event) {
  if (event.CurrencyType == _trackedCurrencyType) SetAbove(event.IsAbove, event.Context);
}

bool WidgetCurrencyVisibilityController::IsMeantBy(const std::type_info* target) const {
  if (!target) return false;
  // These classes stand for their currencies, whatever class counts them.
  if (*target == typeid(WidgetHardCurrency)) return _trackedCurrencyType == Currency::Premium;
  if (*target == typeid(WidgetTavos)) return _trackedCurrencyType == Currency::Tavo;
  if (*target == typeid(WidgetTokens)) return _trackedCurrencyType == Currency::Token;
  // The general class names no currency, so it means this counter whichever one it tracks.
  return *target == typeid(WidgetCurrency);
}

void WidgetCurrencyVisibilityController::SetAbove(bool above, const Ref<Component>& context) {
  if (!_canBeSortedAboveUI) return;
  if (!above) return Lower(context);
  // This comes after the branch for lowering, so a counter that is switched off takes no new raise
  // but can still give one back.
  if (!GetObject().IsActiveInHierarchy()) return;
  std::erase_if(_raises, [](const auto& each) { return !each.second.Running(); });
  _raises.emplace_back(context, Run(Raise(context)));
}

Task WidgetCurrencyVisibilityController::Raise(Ref<Component> context) {
  // A `Ref` to a destroyed view is empty, just like one that was never set. Noting it before the
  // wait tells a screen that has closed, which must not raise anything, from a raise that had no
  // view.
  const bool hasContext = bool(context);
  // A screen that has just opened gets its place among the others within this frame.
  co_await NextFrame();
  if (hasContext && !context) co_return;
  const WidgetVisibilityStatus status = WidgetVisibilityStatus::Above(context);
  // A screen that was still coming in raises it after the one that has opened over it meanwhile.
  const auto higher = std::ranges::find_if(_visibilityStatus, [&](const auto& each) {
    return hasContext && each.Context && each.Height() > status.Height();
  });
  _visibilityStatus.insert(higher, status);
  SetVisibility(true);
  ApplyLayering();
}

void WidgetCurrencyVisibilityController::Lower(const Ref<Component>& context) {
  // Closed in the very frame in which it has opened, it hasn't raised anything yet.
  for (auto& [raiser, raise] : _raises) {
    // Stopping it is enough: a raise that still waits has put nothing in the list.
    if (raiser == context && raise.Running()) return raise.Stop();
  }
  // After a change of the page there is none, and the page's own entry stays.
  const auto raise = std::find_if(_visibilityStatus.rbegin(), _visibilityStatus.rend(),
                                  [&](const WidgetVisibilityStatus& each) {
                                    return each.OverrideSortingOrder && each.Context == context;
                                  });
  // The base of a reverse iterator lies one past its element. For the middle one of three entries
  // it is the third, and stepping on once first makes it the middle one, which `erase` needs.
  if (raise != _visibilityStatus.rend()) _visibilityStatus.erase(std::next(raise).base());

  const WidgetVisibilityStatus status = LatestVisibilityStatus();
  // It stays visible if the page shows it or another overlay still holds it up.
  SetVisibility(status.IsPresentInUI || status.OverrideSortingOrder);
  auto* flight = Get<FlyingCurrencyManager>();
  if (flight && flight->Presenting()) {
    // The counter keeps its height until the icons have landed, and the status is read then, so a
    // raise made in the meantime is respected.
    flight->SetPresentCompleteLayeringAction([this] { ApplyLayering(); });
    GiveWay();
  } else {
    ApplyLayering();
  }
}

void WidgetCurrencyVisibilityController::GiveWay() {
  // One loop is enough, because it reads the latest status each time round.
  if (!_givingWay.Running() && IsActiveAndEnabled()) _givingWay = Run(LetTapsThrough());
}

Task WidgetCurrencyVisibilityController::LetTapsThrough() {
  constexpr Seconds kBetweenLooks = 0.1;
  const auto* flight = Get<FlyingCurrencyManager>();
  auto* group = Get<GroupFade>();
  while (group && flight->Presenting()) {
    const WidgetVisibilityStatus status = LatestVisibilityStatus();
    // It takes touches if it is still raised, or if the page shows it and nothing covers that
    // page. Otherwise it is merely waiting for its icons, and taps go to what lies beneath.
    group->SetBlocksTouches(status.OverrideSortingOrder ||
                            (status.IsPresentInUI && Place(*this).IsUncovered()));
    co_await Pause(kBetweenLooks);
  }
  // `_isSeen` is what was last applied. If the postponed hiding comes after this, it turns the
  // touches off itself, so the order of the two doesn't matter.
  if (group) group->SetBlocksTouches(_isSeen);
}

void WidgetCurrencyVisibilityController::SetVisibility(bool visible) {
  auto* flight = Get<FlyingCurrencyManager>();
  // Only hiding is postponed; showing happens at once, even during a flight.
  if (flight && flight->Presenting() && !visible) {
    GiveWay();
    return flight->SetPresentCompleteVisibilityAction([this] { ApplyVisibility(false); });
  }
  // A change of the page hides all counters and then shows its own: those must stay.
  if (flight) flight->SetPresentCompleteVisibilityAction({});
  ApplyVisibility(visible);
}

void WidgetCurrencyVisibilityController::ApplyVisibility(bool visible) {
  // The object stays active while hidden, since it must go on hearing the events that show it
  // again. Leaving the layout closes the gap it would hold.
  if (auto* group = Get<GroupFade>()) {
    group->SetAlpha(visible ? 1 : 0);
    group->SetInteractable(visible);
    group->SetBlocksTouches(visible);
  }
  if (auto* layout = Get<LayoutElement>()) layout->SetIgnoreLayout(!visible);
  if (std::exchange(_isSeen, visible) != visible) DispatchEvent(CurrencyWidgetsChanged{});
}

void WidgetCurrencyVisibilityController::ApplyLayering() {
  const WidgetVisibilityStatus status = LatestVisibilityStatus();
  // Sorting is done every time, as the raise that now counts may have another height; the event
  // goes out only when the counter changes between raised and not raised.
  status.Sort(GetObject());
  const bool isRaised = status.OverrideSortingOrder;
  if (std::exchange(_isRaised, isRaised) == isRaised) return;
  DispatchEvent(CurrencyWidgetRaised{.CurrencyType = _trackedCurrencyType, .IsRaised = isRaised});
}

void WidgetCurrencyVisibilityController::OnOverridePurchasable(
    const OverrideCurrencyWidgetPurchasableState& event) {
  if (!_purchaseButton || event.CurrencyType != _trackedCurrencyType) return;
  _purchaseButton->SetActive(event.OverrideDefaultState ? event.IsPurchasable
                                                        : _purchaseButtonDefaultActive);
}
