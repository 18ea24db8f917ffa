#pragma once

#include <deque>
#include <string>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "protocol/match/Coins.h"

class Text;
template <class T>
struct ScheduledCommand;

/// A side's coins as a number beside a coin. Small coins fly to it and away from it while the
/// number counts along, one change after the other, unless the player has missed them.
class PlayerCurrencyText : public Component {
 public:
  void Created() override;
  void Enabled() override;
  void Disabled() override;

  /// What the number reads now.
  int GetCurrentCurrency() const { return _shown; }

 private:
  void OnSetCurrency(const ScheduledCommand<SetPlayerCurrencyCommand>& change);
  Task ProcessChanges();
  void SkipChanges();
  Sequence Animate(const SetPlayerCurrencyCommand& change);
  void AddFlights(const Sequence& sequence, const SetPlayerCurrencyCommand& change);
  Tween Pulse(bool isGain, Ease ease);
  void Show(int64_t coins);

  Ref<Text> _textMesh;
  Ref<Rect> _icon;
  Ref<Object> _coinDeltaEffect;
  Ref<Rect> _coinDeltaFlightTarget;

  std::deque<SetPlayerCurrencyCommand> _currencyChangesToProcess;
  TaskHandle _processing;
  Sequence _change;
  Tween _pulse;
  int _shown = 0;

  BOOST_DESCRIBE_CLASS(PlayerCurrencyText, (Component), (), (),
                       (_textMesh, _icon, _coinDeltaEffect, _coinDeltaFlightTarget))
};

/// Writes the side's income of the next round into the text beside it.
class PlayerCurrencyTomorrowText : public Component {
 public:
  void Enabled() override;

 private:
  void OnSetPlayerIncome(const SetPlayerIncomeCommand& command);

  std::string _prependText = "COINS TOMORROW: ";
  std::string _appendText;

  BOOST_DESCRIBE_CLASS(PlayerCurrencyTomorrowText, (Component), (), (), (_prependText, _appendText))
};
