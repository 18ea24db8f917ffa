#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "data/currency/CurrencyExchangeService.h"
#include "ui/binding/DataSubject.h"

class Button;
class OverlayScreen;
class Text;

/// Tells the player what he lacks, and offers exactly that for the price that the server names. If
/// he can't pay that either, its button leads to the exchange.
///
///     GetService<ScreenManager>()->Get<NotEnoughCurrencyPayload>([](auto& screen) {
///       screen.Initialize({Currency::Tavo, 350}, onPurchase, onClose);
///       screen.Open();
///     });
class NotEnoughCurrencyPayload : public DataSubject, public ICoversMenu {
 public:
  struct CurrencyDetails {
    Currency Type = Currency::Unknown;
    uint32_t Amount = 0;                            ///< that is missing
    std::optional<PurchaseCurrencyInfo> Info = {};  ///< the card that bytes or omnibytes are for
    /// It closes once nobody needs it any more, as when another offer has replaced the one that was
    /// too dear.
    std::function<bool()> IsCurrent = {};
  };
  using OnPurchase = std::function<void(const PurchaseResult&)>;

  /// `onPurchase` is called once he has bought it here.
  void Initialize(const CurrencyDetails& details, OnPurchase onPurchase = {},
                  std::function<void()> onClose = {});
  void Open();
  /// Not while he is buying: what he pays for would never reach him.
  void Close() override;
  void OnClickBuy();

  void Created() override { ShowPrice(); }
  void Enabled() override;

 private:
  /// The player may get it elsewhere: the exchange is a tap away. He buys no more than what is
  /// still missing. When its card has got bytes, as from a mission, the card tells what it lacks.
  void CountAnew();
  int64_t Balance() const;  ///< of what is missing
  Task CloseWhenOutdated();
  void AskPrice();
  /// The exchange may ask more or less while he looks at it.
  void ReadPrice();
  void ShowPrice();
  int32_t Shortfall() const;
  void OnProductError(const CurrencyExchangeGetProductError& error);

  // Set in the template. Materials are text styles, for their outlines.
  Ref<OverlayScreen> _screen;
  Ref<Text> _title;
  Ref<Text> _body;
  Ref<Text> _message;
  Ref<Button> _buttonBuy;
  Ref<Text> _buttonBuyText;
  Ref<Object> _busy;
  std::string _canAffordMaterial;
  Color _canAffordColor;
  std::string _cantAffordMaterial;
  Color _cantAffordColor;
  Ref<Object> _cardByteUI;
  Ref<Object> _messageTextHolder;

  CurrencyDetails _lacking;
  PurchaseCurrencyInfo _card;        // that it is for, if any
  int64_t _needed = 0;               // he lacks nothing once he has this much
  CurrencyExchangeProduct _product;  // not valid until the server has named a price
  OnPurchase _onPurchase;
  std::function<void()> _onClose;
  bool _isBuying = false;

  BOOST_DESCRIBE_CLASS(NotEnoughCurrencyPayload, (DataSubject), (Close, OnClickBuy), (),
                       (_screen, _title, _body, _message, _buttonBuy, _buttonBuyText, _busy,
                        _canAffordMaterial, _canAffordColor, _cantAffordMaterial, _cantAffordColor,
                        _cardByteUI, _messageTextHolder))
};
