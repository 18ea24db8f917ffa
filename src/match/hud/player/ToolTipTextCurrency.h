#pragma once

#include "engine/scene/Component.h"

struct MatchSettingsCommand;
struct SetPlayerCurrencyCommand;
struct SetPlayerIncomeCommand;

/// Writes into the text beside it what its side's coins mean: how many are left, how many may be
/// kept overnight, and what the next round brings.
class ToolTipTextCurrency : public Component {
 public:
  void Created() override;

 private:
  void OnCurrency(const SetPlayerCurrencyCommand& command);
  void OnIncome(const SetPlayerIncomeCommand& command);
  void OnSettings(const MatchSettingsCommand& command);
  void Write() const;

  int32_t _currentCoinCount = 0;
  int32_t _maxCurrencyKeptBetweenRounds = 2;
  int32_t _lastCoinsTomorrow = 2;

  BOOST_DESCRIBE_CLASS(ToolTipTextCurrency, (Component), (), (), ())
};
