#pragma once

#include <cstdint>
#include <typeinfo>

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "protocol/Command.h"
#include "protocol/shop/Currency.h"

/// Screens tell the top bar which counters to show, and which to lift above themselves. `Context`
/// is the view that asks.

struct ToggleCurrencyWidget : IImmediateCommand {
  bool IsVisible = false;
  Currency CurrencyType = Currency::Unknown;
  Ref<Component> Context;
};
struct ToggleCurrencyWidgetAboveUI : IImmediateCommand {
  bool IsAbove = false;
  Currency CurrencyType = Currency::Unknown;
  Ref<Component> Context;
};
/// The same for all widgets of one class: `Target = &typeid(WidgetTokens)`.
struct ToggleWidgetAboveUI : IImmediateCommand {
  bool IsEnabled = false;
  const std::type_info* Target = nullptr;
  Ref<Component> Context;
};
/// The account's level.
struct ToggleResearchRoadTopNavWidget : IImmediateCommand {
  bool IsVisible = false;
  Ref<Component> Context;
};
struct HideAllCurrencyWidgets : IImmediateCommand {};

/// Forces a counter's buy button on or off.
struct OverrideCurrencyWidgetPurchasableState : IImmediateCommand {
  Currency CurrencyType = Currency::Unknown;
  bool OverrideDefaultState = false;  ///< false: back to its own
  bool IsPurchasable = false;
};

/// What the player has won flies from the view into the counter.
struct FlyCurrencyToBank : IImmediateCommand {
  int32_t AmountGained = 0;
  Currency CurrencyType = Currency::Unknown;
  Ref<Component> Context;
  bool PlayAudio = false;
};
