#pragma once

#include "shop/currency/BalanceCounter.h"
#include "ui/binding/PictureLoad.h"

class Image;
struct PlayerBalanceUpdated;
struct PlayerGameResult;

/// A part of a counter that shows whichever currency that counts.
class ICurrencyWidget {
 public:
  virtual ~ICurrencyWidget() = default;
  virtual Currency CurrencyType() const = 0;
  virtual void SetCurrencyType(Currency currency) = 0;
};

/// The counter of any one currency, as the top bar has them. The first credits and the first tavium
/// that a player gains are explained to him.
class WidgetCurrency : public BalanceCounter, public ICurrencyWidget {
 public:
  Currency CurrencyType() const override { return _currencyType; }
  void SetCurrencyType(Currency currency) override;

  /// Shows the player's balance and follows it.
  void Initialize();
  void InitializeCount(int32_t count) { SetCounts(count, count); }
  /// For a toast: what a match has brought of tokens or tavium.
  void InitializeFromGameResult(const PlayerGameResult& result);
  void UpdateBalance(int32_t balance) { ChangeTo(balance); }
  /// Counts to its balance as if that had just changed by this much.
  void Present(int32_t delta);
  void UpdateWidgets();

  Task PresentRoutine() override;

  void Enabled() override;
  void Disabled() override;

 private:
  void OnPlayerBalanceUpdated(const PlayerBalanceUpdated& event);
  /// The service asks for all balances but this one, so its counter does: at the start, and
  /// whenever a screen raises it or icons fly into it.
  void FollowTavium();
  void PlayGainSound() const;
  Task ExplainFirstGain();

  Currency _currencyType = Currency::Unknown;
  /// Its parent is only seen during a presentation.
  bool _hideAfterPresent = true;

  BOOST_DESCRIBE_CLASS(WidgetCurrency, (BalanceCounter), (), (), (_currencyType, _hideAfterPresent))
};

/// The picture of a counter's currency.
class WidgetCurrencyIcon : public Component, public ICurrencyWidget {
 public:
  Currency CurrencyType() const override { return _currencyType; }
  void SetCurrencyType(Currency currency) override;

 private:
  Currency _currencyType = Currency::Unknown;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(WidgetCurrencyIcon, (Component), (), (), ())
};

/// A sentence that names a counter's currency, with its icon.
class WidgetCurrencyText : public Component, public ICurrencyWidget {
 public:
  Currency CurrencyType() const override { return _currencyType; }
  void SetCurrencyType(Currency currency) override;

 private:
  std::string _templateText = "{sprite} will be replaced in this text";
  Currency _currencyType = Currency::Unknown;

  BOOST_DESCRIBE_CLASS(WidgetCurrencyText, (Component), (), (), (_templateText))
};
