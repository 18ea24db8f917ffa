#pragma once

#include <deque>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/match/Coins.h"

class CoinSlot;
class GroupFade;
class Text;
struct MatchSettingsCommand;
struct ResetCoinSlotGlow;
struct SetCoinSlotGlow;
template <class T>
struct ScheduledCommand;

/// The row of a side's coins, with a socket for each that it can hold. Coins drop in and leave one
/// by one, and changes wait for each other, unless the player has missed them; the row always ends
/// on what the server said last. The first sockets keep their coins overnight, and those that the
/// next round fills are marked.
class CoinCounter : public Component {
 public:
  void Enabled() override;
  void Disabled() override { SkipChanges(); }

  /// Keeps a counter in sight that otherwise shows only while coins are spent.
  void ToggleShowCoins();

  /// As many as are shown now.
  int CurrentCoinCount = 0;

 private:
  void OnMatchSettings(const MatchSettingsCommand& command);
  void OnSetMaxCurrencyCommand(const SetMaxCurrencyCommand& command);
  void OnSetPlayerCurrencyCommand(const ScheduledCommand<SetPlayerCurrencyCommand>& change);
  void OnSetPlayerIncomeCommand(const SetPlayerIncomeCommand& command);
  void OnSetCoinSlotGlow(const SetCoinSlotGlow& glow);
  void OnResetCoinSlotGlow(const ResetCoinSlotGlow& reset);

  Task PlayChanges();
  void SkipChanges();
  Task PlayChange(SetPlayerCurrencyCommand change);
  Task FadeOutAfterDrag();
  /// How many of this many coins have a socket.
  int Fitting(int64_t coins) const;
  void ShowCoins(int coins);
  void SetCount(int coins);
  void MarkTomorrow();
  void FadeIn();
  void FadeOut();

  Template<CoinSlot> _coinTemplate;
  Ref<Object> _coinsGroup;
  Ref<Object> _carryOverCoinsGroup;
  Ref<Text> _counterText = MayBeMissing;
  Ref<Text> _coinsTomorrowText = MayBeMissing;
  Ref<GroupFade> _groupFader = MayBeMissing;
  bool _onlyShowWhenSpending = false;

  /// The first is being played.
  std::deque<SetPlayerCurrencyCommand> _changes;
  TaskHandle _playing;
  std::vector<Ref<CoinSlot>> _coinSlots;
  Sequence _tomorrowPulse;
  bool _forceShowCoinLayout = false;
  int _maxCurrencyKeptBetweenRounds = 2;
  int _income = 0;

  BOOST_DESCRIBE_CLASS(CoinCounter, (Component), (ToggleShowCoins), (),
                       (_coinTemplate, _coinsGroup, _carryOverCoinsGroup, _counterText,
                        _coinsTomorrowText, _groupFader, _onlyShowWhenSpending))
};
