#pragma once

#include "shop/currency/BalanceCounter.h"
#include "ui/kit/LensedBool.h"

struct PlayerBalanceUpdated;
struct PlayerGameResult;

/// A counter whose currency never changes. It goes on listening while it is switched off, and then
/// just takes the new number.
class SingleCurrencyCounter : public BalanceCounter {
 public:
  /// Shows the player's balance and follows it.
  void InitializeWithListener();
  void InitializeFromValue(int32_t value) { InitializeFromValues(value, value); }
  void OnCurrencyChanged(int32_t balance) { ChangeTo(balance); }

  Task PresentRoutine() override;

  void Created() override;

 protected:
  /// What the counters differ in.
  struct Manner {
    Currency currency;
    bool soundsOnGain = true;
    bool presentsNoChange = false;
    float noteHeight = 17;
    Seconds wait = 0.5;  ///< between the note and the count
    Seconds countTime = 2;
  };
  virtual Manner GetManner() const = 0;
  virtual void ListenForVisibility() { InitializeVisibilityListeners(GetManner().currency); }
  virtual void OnCountEnded() {}

  void InitializeFromValues(int32_t previous, int32_t next);

 private:
  void OnPlayerBalanceUpdated(const PlayerBalanceUpdated& event);

  bool _notificationAnimateDown = false;
  bool _initializeWithListener = false;

  bool _initialized = false;

  BOOST_DESCRIBE_CLASS(SingleCurrencyCounter, (BalanceCounter), (), (),
                       (_notificationAnimateDown, _initializeWithListener))
};

/// Credits.
class WidgetHardCurrency : public SingleCurrencyCounter {
 public:
  void InitializeFromGameResult(const PlayerGameResult& result);

 private:
  Manner GetManner() const override { return {Currency::Premium}; }

  BOOST_DESCRIBE_CLASS(WidgetHardCurrency, (SingleCurrencyCounter), (), (), ())
};

class WidgetTokens : public SingleCurrencyCounter {
 public:
  void InitializeFromGameResult(const PlayerGameResult& result);

 private:
  Manner GetManner() const override { return {Currency::Token}; }

  BOOST_DESCRIBE_CLASS(WidgetTokens, (SingleCurrencyCounter), (), (), ())
};

/// Tavo juice. As a toast it takes its time even when a match has brought none.
class WidgetTavos : public SingleCurrencyCounter {
 public:
  void InitializeFromTavoCount(int32_t count) { InitializeFromValue(count); }
  void InitializeFromTavoCount(int32_t count, int32_t next) { InitializeFromValues(count, next); }
  void InitializeFromGameResult(const PlayerGameResult& result);

 private:
  Manner GetManner() const override {
    return {.currency = Currency::Tavo, .soundsOnGain = false, .presentsNoChange = true};
  }

  BOOST_DESCRIBE_CLASS(WidgetTavos, (SingleCurrencyCounter), (), (), ())
};

/// A quick counter that ticks, for the currency that its template names. It belongs to one screen:
/// pages don't hide it, and only a screen that names its class raises it.
class WidgetCurrencyTemp : public SingleCurrencyCounter {
 public:
  void InitializeFromGameResult(int32_t previous, int32_t next) {
    InitializeFromValues(previous, next);
  }

 private:
  Manner GetManner() const override {
    return {.currency = _currencyType, .noteHeight = 20, .wait = 0, .countTime = 1};
  }
  void ListenForVisibility() override;
  void OnCounted(int32_t shown) override;
  void OnCountEnded() override;
  void OnRaise(const ToggleWidgetAboveUI& event);

  Currency _currencyType = Currency::Unknown;

  Lensing::LensedBool _sortOverrideLens;

  BOOST_DESCRIBE_CLASS(WidgetCurrencyTemp, (SingleCurrencyCounter), (), (), (_currencyType))
};
