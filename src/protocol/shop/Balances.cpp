/*
 * Registers the balance query, whose answer names the currency again beside its balance.
 */
#include "protocol/shop/Balances.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(PlayerBalanceRequest, (ICommand), (Currency))
BOOST_DESCRIBE_STRUCT(PlayerBalanceResponse, (IImmediateCommand), (Currency, Balance, Error))
REGISTER_RECORD(PlayerBalanceRequest);
REGISTER_RECORD(PlayerBalanceResponse);
