#pragma once

#include <set>
#include <vector>

#include "shop/currency/ProductConfirmation.h"

class BusyGroup;
struct TabChangedEvent;

/// An amount of one currency for an amount of another, once. A tap asks again before it buys.
class ResourceOfferWidget : public Component {
 public:
  void Initialize(const ResourceOffer& offer);
  void Purchase();

 private:
  Ref<DataSubject> _dataSubject;

  ResourceOffer _resourceOffer;

  BOOST_DESCRIBE_CLASS(ResourceOfferWidget, (Component), (Purchase), (), (_dataSubject))
};

/// The one-time offers of the exchange, as many as it has tiles. One that the player takes stays in
/// its place until he comes again.
class ResourceOffersWidget : public Component {
 public:
  void Enabled() override;

 private:
  void OnTabChanged(const TabChangedEvent& event);
  Task ClearOnceOutOfSight();
  void ShowOffers();

  std::vector<Ref<ResourceOfferWidget>> _resourceOffers;
  Ref<Object> _section;  ///< with its title

  std::set<std::string> _onShelf;  // products that he could take when he came
  TaskHandle _clearing;

  BOOST_DESCRIBE_CLASS(ResourceOffersWidget, (Component), (), (), (_resourceOffers, _section))
};

/// Asks before a one-time offer is bought, and buys it, with the counters of both currencies raised
/// above. It closes as what was bought flies into its counter.
class ShopCurrencyView : public ProductConfirmation {
 public:
  /// Opens it.
  void Initialize(const ResourceOffer& offer);

 private:
  void Buy(const ResourceOffer& offer);

  Ref<BusyGroup> _buttons;

  BOOST_DESCRIBE_CLASS(ShopCurrencyView, (ProductConfirmation), (), (), (_buttons))
};
