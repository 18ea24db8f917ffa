#pragma once

#include <functional>
#include <string>
#include <vector>

#include "protocol/shop/ShopInventory.h"
#include "ui/screens/WidgetOwner.h"

class CardDataSubject;
class CardPackShopItem;
class DailyDripWidget;
class ScrollView;
class Text;
struct TabChangedEvent;

/// One row of the day's offers of cards. Up to six stand in a grid; more are scrolled sideways.
/// Without any, a friend says why.
class CardOfferRow : public WidgetOwner {
 public:
  using Offer = std::shared_ptr<const CardShopProduct>;
  using Complete = std::function<void(CardDataSubject& tile, const CardShopProduct& offer)>;

  /// What is in stock is for sale, unless the player has the card already and it isn't
  /// `forcePurchasable`. An offer that hasn't changed keeps its tile as it is: that may be under a
  /// finger, or its card just being bought. `complete` adds to a new tile what else it shows.
  void Show(Offers<CardShopProduct> offers, bool forcePurchasable, const Complete& complete = {});
  void SetMessage(std::string_view whyEmpty);

 private:
  /// All that a tile shows of it.
  std::string ContentOf(const CardShopProduct& offer) const;
  void Fill(CardDataSubject& tile, const Offer& offer, bool forcePurchasable);

  // Set in the template.
  Template<CardDataSubject> _cardTemplate;
  Ref<Rect> _noScrollRoot;
  Ref<ScrollView> _scroller;
  Ref<Object> _availableUI, _noCardsUI;
  Ref<Text> _message;

  bool _scrolls = false;

  BOOST_DESCRIBE_CLASS(CardOfferRow, (WidgetOwner), (), (),
                       (_cardTemplate, _noScrollRoot, _scroller, _availableUI, _noCardsUI,
                        _message))
};

/// The shop's cards: the daily present, two research packs, and today's cards to level up and to
/// activate. It keeps no offers of its own, and is filled anew whenever the shop or the player has
/// changed.
class CardShopScreen : public WidgetOwner {
 public:
  /// The shop scrolls to today's offers.
  struct SetFocused {};

  void OnClickInfoButton();
  void OnClickMorePacks();

  void Enabled() override;

 private:
  void UpdateRows();
  Task FillRows();
  void UpdateLevelUpCards();
  void UpdateActivateCards();
  void UpdatePacks();
  void UpdateDailyDrip();
  void ConfirmLevelUp(const CardDataSubject& card);
  void OnExchanged();
  void OnFocus();
  Task ScrollToTodaysOffers();
  void OnTabChanged(const TabChangedEvent& event);

  // Set in the template.
  Ref<DailyDripWidget> _dailyDripProduct;
  Ref<Object> _cardPacksSectionRoot, _noPacksText;
  Ref<Rect> _cardPacksRoot;
  Template<CardPackShopItem> _cardPackShopItemTemplate;
  Ref<Rect> _todaysOffersRoot;
  Ref<CardOfferRow> _levelUpCards, _activateCards;

  TaskHandle _filling;
  std::vector<uint32_t> _shownPacks;

  BOOST_DESCRIBE_CLASS(CardShopScreen, (WidgetOwner), (OnClickInfoButton, OnClickMorePacks), (),
                       (_dailyDripProduct, _cardPacksSectionRoot, _noPacksText, _cardPacksRoot,
                        _cardPackShopItemTemplate, _todaysOffersRoot, _levelUpCards,
                        _activateCards))
};
