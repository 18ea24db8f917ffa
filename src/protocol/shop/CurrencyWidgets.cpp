/*
 * Registers the commands by which screens steer the currency counters: showing or hiding them,
 * lifting them above the interface, overriding the buy button, and letting winnings fly in.
 */
#include "protocol/shop/CurrencyWidgets.h"

#include "engine/reflect/Register.h"

// What points into the scene can't travel, and is not described.
BOOST_DESCRIBE_STRUCT(ToggleCurrencyWidget, (IImmediateCommand), (IsVisible, CurrencyType))
BOOST_DESCRIBE_STRUCT(ToggleCurrencyWidgetAboveUI, (IImmediateCommand), (IsAbove, CurrencyType))
BOOST_DESCRIBE_STRUCT(ToggleWidgetAboveUI, (IImmediateCommand), (IsEnabled))
BOOST_DESCRIBE_STRUCT(ToggleResearchRoadTopNavWidget, (IImmediateCommand), (IsVisible))
BOOST_DESCRIBE_STRUCT(HideAllCurrencyWidgets, (IImmediateCommand), ())
BOOST_DESCRIBE_STRUCT(OverrideCurrencyWidgetPurchasableState, (IImmediateCommand),
                      (CurrencyType, OverrideDefaultState, IsPurchasable))
BOOST_DESCRIBE_STRUCT(FlyCurrencyToBank, (IImmediateCommand),
                      (AmountGained, CurrencyType, PlayAudio))
REGISTER_RECORD(ToggleCurrencyWidget);
REGISTER_RECORD(ToggleCurrencyWidgetAboveUI);
// Of this one just `IsEnabled` is described. `Target` is left out along with `Context`, so the
// described fields alone don't tell which widgets are meant.
REGISTER_RECORD(ToggleWidgetAboveUI);
REGISTER_RECORD(ToggleResearchRoadTopNavWidget);
REGISTER_RECORD(HideAllCurrencyWidgets);
REGISTER_RECORD(OverrideCurrencyWidgetPurchasableState);
// The described fields give amount, currency and sound, but not the view from which the currency
// flies.
REGISTER_RECORD(FlyCurrencyToBank);
