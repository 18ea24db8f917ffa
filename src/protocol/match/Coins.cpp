/*
 * Describes and registers the commands that set a player's coins, income and the upper limit.
 */
#include "protocol/match/Coins.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SetMaxCurrencyCommand, (ICommand), (max_currency))
REGISTER_ENUM(SetCurrencyAnimType, None, Changed, Clamped);
// `Clamped` is in both enums, and is 2 in each, but here it is a reason and above it is an
// animation.
REGISTER_ENUM(SetCurrencyCmdType, None, EndOfDay, Clamped, CardPlay);
BOOST_DESCRIBE_STRUCT(SetPlayerCurrencyCommand, (ICommand),
                      (player_id, animation_type, currency_type, value, delta))
BOOST_DESCRIBE_STRUCT(SetPlayerIncomeCommand, (ICommand), (income, delta, player_id))
REGISTER_RECORD(SetMaxCurrencyCommand);
REGISTER_RECORD(SetPlayerCurrencyCommand);
REGISTER_RECORD(SetPlayerIncomeCommand);
