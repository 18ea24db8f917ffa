#pragma once

#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Template.h"
#include "protocol/progression/Milestone.h"
#include "ui/binding/DataSubject.h"
#include "ui/screens/WidgetOwner.h"

class BusyGroup;
class CardDataSubject;
class CardPackShopItem;
class CardPackView;
class OverlayScreen;
class ScreenRewardCardPack;

/// All research packs of the shop: the latest first, and those that have nothing new for the player
/// at the end.
class ScreenCardPacks : public WidgetOwner, public ICoversMenu {
 public:
  /// Opens it.
  void Initialize();
  void Close() override;

 private:
  void ListPacks();

  Ref<Rect> _cardPacksContainer;
  Template<CardPackShopItem> _shopItemTemplate;
  Ref<OverlayScreen> _screen;

  BOOST_DESCRIBE_CLASS(ScreenCardPacks, (WidgetOwner), (Close), (),
                       (_cardPacksContainer, _shopItemTemplate, _screen))
};

/// One research pack in front of the place that it comes from, with the cards that can be in it.
/// Here it is bought; when it has been opened, the card that came out is the player's in the list
/// too.
///
/// It publishes "PackName", "LocationBackground", "Price", "TooDear", "ShowPurchaseButton" and
/// "BodyText".
class ScreenCardPackDetails : public DataSubject, public ICoversMenu {
 public:
  /// It is for sale in the shop, to a player whose research has come that far.
  void Initialize(const ResearchPack& packData, bool isShopDisplay, bool reachedPackRequirement);
  void OpenScreen();
  void Close() override;
  void OnClickPurchase();
  /// One that was bought, as soon as the player is there to see it.
  static void OpenPack(const Component& shop, const ResearchPack& pack);

  void Enabled() override;

 private:
  void ListCards();
  void PublishOffer();
  /// Where the player looks into this pack now: a match may have closed the one that sold it. May
  /// be null.
  static Ref<ScreenCardPackDetails> FindOpen(const Component& shop, const ResearchPack& pack);
  void OnOpened(const ResearchPack& pack);
  Task SellAgainAfter(Ref<ScreenRewardCardPack> opening);

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<CardPackView> _cardPackView;
  Template<> _cardTemplate;
  Ref<Rect> _cardContainer;
  Ref<BusyGroup> _buttons;

  ResearchPack _researchPack;
  bool _isShopDisplay = false;
  bool _reachedPackRequirement = false;
  std::vector<Ref<CardDataSubject>> _cardSubjects;
  // From the tap until the pack has been opened, or until it wasn't sold.
  bool _rateLimited = false;

  BOOST_DESCRIBE_CLASS(ScreenCardPackDetails, (DataSubject), (Close, OnClickPurchase), (),
                       (_screen, _cardPackView, _cardTemplate, _cardContainer, _buttons))
};
