#pragma once

#include "data/cards/CardPackStyles.h"
#include "protocol/progression/Milestone.h"
#include "ui/binding/DataSubject.h"

struct NewContentUpdatedEvent;

/// A research pack as the place that it comes from has wrapped it, with that place's number and how
/// many cards it gives. A tap shows what is in it. Template: `Shop/Packs/PackView`.
///
/// It publishes "PackAssetKey", "TitleTextAssetKey", and when it is being opened "PackTopLeft" and
/// "PackTopRight"; "CounterQuantity", "ShowCounter", "LocationNumber"; and the colours
/// "LocTagColor", "LocTagOutlineColor", "CardCounterColor" and "ColorOverlay".
class CardPackView : public DataSubject {
 public:
  /// `shopDisplay`: its details offer it for sale.
  void Initialize(const ResearchPack& packData, int32_t counterQuantity, bool shopDisplay);
  void SetDarkened(bool isDarkened) { SetColorOverlay({0, 0, 0, isDarkened ? 0.35f : 0}); }
  void SetColorOverlay(Color overlayColor);
  void OnClick();

 private:
  // Set in the template.
  CardPackStyles _packStyleData;
  bool _isOpening = false;

  ResearchPack _researchPack;
  bool _isShopDisplay = false;

  BOOST_DESCRIBE_CLASS(CardPackView, (DataSubject), (OnClick, SetDarkened), (),
                       (_packStyleData, _isOpening))
};

/// A pack on the shop's shelf. It publishes its price, "PackName", "LocationPattern",
/// "CanPurchase", and "New" until the player has looked into it.
class CardPackShopItem : public DataSubject {
 public:
  void Initialize(const ResearchPack& packData);
  void OnClick() { _cardPackView->OnClick(); }

  void Enabled() override;

 private:
  void OnNewContent(const NewContentUpdatedEvent& event);
  void PublishNew();

  Ref<CardPackView> _cardPackView;

  ResearchPack _researchPack;

  BOOST_DESCRIBE_CLASS(CardPackShopItem, (DataSubject), (OnClick), (), (_cardPackView))
};
