#pragma once

#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/shop/CurrencyExchange.h"

class BusyGroup;
class DataSubject;
class OverlayScreen;

/// So much of one currency for so much of another, once. A tap asks again before it buys.
class ResourceOfferWidget : public Component {
 public:
  void Initialize(const ResourceOffer& offer);
  void Purchase();

 private:
  Ref<DataSubject> _dataSubject;

  ResourceOffer _resourceOffer;

  BOOST_DESCRIBE_CLASS(ResourceOfferWidget, (Component), (Purchase), (), (_dataSubject))
};

/// The one-time offers of the exchange, as many as it has tiles. A tile appears with its first
/// offer.
class ResourceOffersWidget : public Component {
 public:
  void Initialize();

  void Enabled() override;

 private:
  std::vector<Ref<ResourceOfferWidget>> _resourceOffers;

  BOOST_DESCRIBE_CLASS(ResourceOffersWidget, (Component), (), (), (_resourceOffers))
};

/// Shows a one-time offer large and buys it, with the counters of both currencies raised above. It
/// closes as what was bought flies into its counter.
class ShopCurrencyView : public Component, public ICoversMenu {
 public:
  /// Opens it.
  void Initialize(const ResourceOffer& offer);
  void ConfirmPurchase();
  void Close() override;
  void OnClickInfo();

 private:
  // Set in the template.
  Ref<DataSubject> _dataSubject;
  Ref<OverlayScreen> _overlayScreen;
  Ref<BusyGroup> _buttons;

  ResourceOffer _resourceOffer;

  BOOST_DESCRIBE_CLASS(ShopCurrencyView, (Component), (ConfirmPurchase, Close, OnClickInfo), (),
                       (_dataSubject, _overlayScreen, _buttons))
};
