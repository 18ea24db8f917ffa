#pragma once

#include <cstdint>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

/// The coins with which players pay for cards during a match.

struct SetMaxCurrencyCommand : ICommand {
  int32_t max_currency = 0;
};

enum class SetCurrencyAnimType : int32_t { None, Changed, Clamped };

/// Why the coins have changed.
enum class SetCurrencyCmdType : int32_t { None, EndOfDay, Clamped, CardPlay };

struct SetPlayerCurrencyCommand : ICommand {
  PlayerId player_id = PlayerId::P0;
  SetCurrencyAnimType animation_type = SetCurrencyAnimType::None;
  SetCurrencyCmdType currency_type = SetCurrencyCmdType::None;
  int32_t value = 0;
  int32_t delta = 0;
};

/// What the player will get for the next day.
struct SetPlayerIncomeCommand : ICommand {
  int32_t income = 0;
  int32_t delta = 0;
  PlayerId player_id = PlayerId::P0;
};
