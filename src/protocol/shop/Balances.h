/*
 * Asks for the balance of one currency, which is named by a string.
 */
#pragma once

#include "protocol/Command.h"

struct PlayerBalanceRequest : ICommand {
  std::string Currency;  ///< "Premium"
};
struct PlayerBalanceResponse : IImmediateCommand {
  std::string Currency;
  int32_t Balance = 0;
  std::string Error;
};
