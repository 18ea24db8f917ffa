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
struct PlayerBalanceUpdated;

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
    std::optional<PurchaseCurrencyInfo> Info = {};  ///< of bytes: their card
  };
  using OnPurchase = std::function<void(const CurrencyExchangePurchaseCalculatedProduct&)>;

  /// `onPurchase` hears of every answer to a purchase, also of one that has failed.
  void Initialize(const CurrencyDetails& details, OnPurchase onPurchase = {},
                  std::function<void()> onClose = {});
  void Open();
  /// Not while he is buying: what he pays for would never reach him.
  void Close() override;
  void OnClickBuy();

  void Created() override { SetState(_payloadState); }
  void Enabled() override;

 private:
  enum class State { None, AwaitingServer, CantAfford, CanAfford };

  void Leave();
  void AskPrice();
  /// He may have got it elsewhere since: the exchange is a tap away. Of what still lacks he buys no
  /// more than that.
  void CountAnew(int32_t balance);
  /// What lacks was counted for the card that is shown. Bytes may have come since, as from an
  /// earlier purchase or a mission.
  void CloseWhenCardHasMore();
  void SetState(State state);
  void UpdateFromProduct();
  int32_t Shortfall() const;

  void OnProductError(const CurrencyExchangeGetProductError& error);
  void OnBalance(const PlayerBalanceUpdated& event);
  void OnPurchased(const CurrencyExchangePurchaseCalculatedProduct& event);
  void OnPurchaseError(const CurrencyExchangePurchaseError& error);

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
  int64_t _neededBalance = 0;
  CurrencyExchangeProduct _product;
  PurchaseCurrencyInfo _currencyInfo;
  OnPurchase _onPurchase;
  std::function<void()> _onClose;
  bool _hasFailed = false;  // there is no product
  bool _isBuying = false;
  State _payloadState = State::None;

  BOOST_DESCRIBE_CLASS(NotEnoughCurrencyPayload, (DataSubject), (Close, OnClickBuy), (),
                       (_screen, _title, _body, _message, _buttonBuy, _buttonBuyText, _busy,
                        _canAffordMaterial, _canAffordColor, _cantAffordMaterial, _cantAffordColor,
                        _cardByteUI, _messageTextHolder))
};
