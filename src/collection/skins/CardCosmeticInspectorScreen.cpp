/*
 * Shows one skin with at most one button, whose kind follows from ownership, the offer and two
 * flags given to Initialize. Initialize also serves as the redraw: a change of ownership or a
 * finished purchase goes through it again, while a new offer or balance touches just the button or
 * its price. A running purchase keeps _buttons busy, and until it ends the screen neither closes
 * nor takes a newer offer.
 */
#include "collection/skins/CardCosmeticInspectorScreen.h"

#include "cards/rewards/WidgetItemUnlocked.h"
#include "cards/skins/WidgetCosmetic.h"
#include "collection/skins/CardCosmeticSelectionScreen.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "shop/currency/RaisedCounters.h"
#include "shop/skins/CosmeticOfferPayloads.h"
#include "shop/skins/CosmeticsPacksShopScreen.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/effects/EffectSlot.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/ways/GoTo.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(CardCosmeticInspectorScreen);

namespace {
constexpr int32_t kRarityWithRays = 3;
}  // namespace

void ShowSkinInShop(Component& context, int32_t cosmeticId) {
  auto* screens = context.GetService<ScreenManager>();
  // The callback captures the service and the id, not the context, so it doesn't need the caller
  // to be alive when the menu is handed over. The page is opened before the command that focuses
  // on the skin.
  screens->Get<IMainMenu>([screens, cosmeticId](IMainMenu& menu) {
    menu.OpenPage(MenuPage::Shop);
    screens->DispatchEvent(CosmeticShopFocusCommand{cosmeticId});
  });
}

void CardCosmeticInspectorScreen::Show(Component& context, const CosmeticPlayerInfo& skin) {
  const auto offer = context.GetService<ShopDatabaseService>()->FindOffer(skin.Record.CosmeticId);
  // With these flags an owned skin gets Equip and an unowned one with an available offer gets
  // GoToShop; BuyNow can't come up this way.
  context.GetService<ScreenManager>()->Get<CardCosmeticInspectorScreen>(
      [skin, offer](auto& inspector) { inspector.Initialize(skin, offer, false, false, true); });
}

void CardCosmeticInspectorScreen::Created() {
  ListenToAny<PlayerBalanceUpdated>(*this, &CardCosmeticInspectorScreen::ShowPrice);
  Listen(&CardCosmeticInspectorScreen::OnCosmeticPurchased);
  Follow<ShopDatabaseService>(*this, &CardCosmeticInspectorScreen::ShowLatestOffer);
  Follow<CosmeticDatabaseService>(*this, &CardCosmeticInspectorScreen::ShowWhetherOwned);
}

void CardCosmeticInspectorScreen::Initialize(const CosmeticPlayerInfo& inCosmeticInfo,
                                             Offer inShopProduct, bool openFromEquipScreen,
                                             bool toggleHardCurrencyWidgetAboveUI, bool gotoShop) {
  _cosmeticInfo = inCosmeticInfo;
  _shopProduct = std::move(inShopProduct);
  _openFromEquipScreen = openFromEquipScreen;
  _gotoShop = gotoShop;
  // On an active screen Initialize only replaces the contents and doesn't play the opening again.
  if (!GetObject().IsActive()) {
    GetObject().SetActive(true);
    _screen->Open({}, "Shop/Purchase Friend Screen Open");
  }

  const CardCosmeticDbRecord& skin = _cosmeticInfo.Record;
  const auto& wardrobe = GetService<CosmeticDatabaseService>()->Cosmetics();
  _subject->Set(CardDataElement(
      {.card_db_record = GetService<CardDatabaseService>()->GetRecord(skin.CardId)}));
  // Both elements go under one key and differ by type: the rarity's number and its name.
  _subject->Set(IntDataElement(skin.Rarity), "Rarity");
  _subject->Set(StringDataElement(wardrobe.GetRarityName(skin.Rarity)), "Rarity");
  _widgetCosmetic->NetworkInjectData(_cosmeticInfo, true, true);
  _widgetCosmetic->SetIsSelected(false);
  _widgetCosmetic->ToggleLockAssets(false);

  ShowButton(ButtonType());
  // An owned skin raises no counter even if the caller asks for it, as there is nothing left to
  // pay for.
  if (toggleHardCurrencyWidgetAboveUI && !_cosmeticInfo.IsUnlocked)
    GetObject().GetOrAdd<RaisedCounters>().Raise({Currency::Premium});
}

void CardCosmeticInspectorScreen::ShowWhetherOwned() {
  // What is for sale here is celebrated when he gets it.
  if (_shopProduct) return;
  const int32_t id = _cosmeticInfo.Record.CosmeticId;
  const CosmeticPlayerInfo now = GetService<CosmeticDatabaseService>()->GetCosmeticById(id);
  // The database can change for other reasons; only a change in ownership of this skin is worth a
  // redraw.
  if (now.IsUnlocked == _cosmeticInfo.IsUnlocked) return;
  Initialize(now, nullptr, _openFromEquipScreen, false, _gotoShop);
}

// With _gotoShop the offer is looked up afresh by skin, so one can appear where there was none.
// Otherwise only the offer that was handed in is kept up to date, and none stays none. During a
// purchase nothing changes, so the price stays the one he tapped.
void CardCosmeticInspectorScreen::ShowLatestOffer() {
  if (_cosmeticInfo.IsUnlocked || _buttons->IsBusy()) return;
  const auto& shop = *GetService<ShopDatabaseService>();
  if (_gotoShop) {
    _shopProduct = shop.FindOffer(_cosmeticInfo.Record.CosmeticId);
  } else if (_shopProduct) {
    _shopProduct = shop.Latest(*_shopProduct);
  }
  ShowButton(ButtonType());
}

auto CardCosmeticInspectorScreen::ButtonType() const -> WidgetButtonType {
  using enum WidgetButtonType;
  // Ownership is asked first, so an owned skin gets no buy button even while its offer still runs.
  // An unowned skin with an available offer gets BuyNow if _gotoShop is false; once that offer is
  // no longer available, None.
  if (_cosmeticInfo.IsUnlocked) return _openFromEquipScreen ? None : Equip;
  if (!_shopProduct || !_shopProduct->IsAvailableForPurchase) return None;
  return _gotoShop ? GoToShop : BuyNow;
}

void CardCosmeticInspectorScreen::ShowButton(WidgetButtonType type) {
  using enum WidgetButtonType;
  _subject->Set(BoolDataElement(type != None), "HasButton");
  _buyButton->GetObject().SetActive(type == BuyNow);
  _actionButton->GetObject().SetActive(type == Equip || type == GoToShop);
  _actionText->SetText(type == Equip ? "Style Now" : "View in Shop");
  // Must follow the activation of the buy button, because ShowPrice returns early while that
  // button is inactive.
  ShowPrice();

  Event<>& skinTapped = _widgetCosmetic->GetObject().GetOrAdd<Button>().clicked;
  // This runs again at each refresh. Without the removal a tap would be handled twice, or a tap on
  // the skin would still lead to the equip screen after the button's kind has changed.
  skinTapped.Remove(*this);
  _actionButton->clicked.Remove(*this);
  if (type == GoToShop) _actionButton->clicked.Add(this, &CardCosmeticInspectorScreen::OnGotoShop);
  if (type != Equip) return;
  for (Event<>* tapped : {&_actionButton->clicked, &skinTapped}) {
    tapped->Add(this, &CardCosmeticInspectorScreen::GoToFriendCosmeticEquipScreen);
  }
}

void CardCosmeticInspectorScreen::ShowPrice() {
  if (!_shopProduct || !_buyButton->GetObject().IsActive()) return;
  const ShopProduct& offer = *_shopProduct;
  const bool canPay = GetService<PurchaseService>()->CanAffordPurchase(offer.Currency, offer.Cost);
  _buyButtonText->SetText(TextAutoStyler::FormatCost(std::to_string(offer.Cost), offer.Currency));
  // A price he can't afford looks different here; a tap on it is answered in
  // OnClickPurchaseCosmetic with the pop-up about missing currency.
  _buyButtonText->SetColor(canPay ? _colorNormal : _colorCantAfford);
  _buyButtonText->SetFontMaterial(canPay ? "" : _materialCantAfford);
  _buttons->SetPrice(offer.Cost, offer.Currency);
}

void CardCosmeticInspectorScreen::OnClickPurchaseCosmetic() {
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Buy Cosmetic Click");
  if (!_shopProduct || _shopProduct->Id == 0) return LogWarning("Product record is null.");
  const CardCosmeticProduct& offer = *_shopProduct;
  auto& purchases = *GetService<PurchaseService>();
  if (!purchases.CanAffordPurchase(offer.Currency, offer.Cost))
    return purchases.ShowDefaultNotEnoughPopUp(offer.Currency, int32_t(offer.Cost));
  auto* shop = GetService<ShopDatabaseService>();
  // The reply is tied to the shop service and uses nothing of this screen. The captured shared
  // pointer keeps the offer alive even if _shopProduct is replaced in the meantime.
  _buttons->While(shop->PurchaseCardCosmetic(offer))
      .ThenOnce(*shop, [shop, offer = _shopProduct](const auto& reply) {
        if (!reply.IsDone()) return;
        ReportShopPurchase(*shop, *offer, offer->GetCosmeticId().value_or(0));
        if (!IsStillThere(*shop)) CelebrateSkin(*shop, offer);
      });
}

void CardCosmeticInspectorScreen::OnCosmeticPurchased(const CosmeticPurchased& event) {
  const int32_t id = event.Cosmetic.Record.CosmeticId;
  // The event is heard for other skins too. The check for IsUnlocked keeps a repeated event from
  // playing the celebration twice.
  if (!_shopProduct || _cosmeticInfo.IsUnlocked || _cosmeticInfo.Record.CosmeticId != id) return;
  // The offer is passed on rather than dropped: while it is set, ShowWhetherOwned leaves the
  // screen alone.
  Initialize(event.Cosmetic, _shopProduct, _openFromEquipScreen, true, false);
  _unlockAnimation->PlayCosmeticUnlockedSequence(*_widgetCosmetic);
}

Task CardCosmeticInspectorScreen::AppearBeneath() {
  // The animator stands still until the screen is covered, so the window's own motion doesn't run
  // in view before that.
  Get<Animator>()->SetEnabled(false);
  co_await GetService<ScreenManager>()->Covered();
  Get<Animator>()->SetEnabled(true);
}

void CardCosmeticInspectorScreen::StartUnlockAnimation() {
  // They fill the screen, so they go with the celebration.
  _unlockAnimation->PlayCosmeticUnlockedSequence(*_widgetCosmetic, [this] {
    if (_rays) _rays->Destroy();
  });
  Run(AppearBeneath());
  if (_cosmeticInfo.Record.Rarity != kRarityWithRays) return;
  LoadEffect(*this, "VFX/FX_cosmetic_friend_rays_legendary", [this](const Template<>& rays) {
    // The celebration may be over by the time the effect has loaded. Rays made then would stay,
    // because the callback that destroys them has already run.
    if (!_unlockAnimation->IsActiveAndEnabled()) return;
    _rays = Instantiate(rays, *_widgetCosmetic);
    // As the first sibling, the rays are drawn behind the widget's other children.
    _rays->SetSiblingIndex(0);
  });
}

void CardCosmeticInspectorScreen::OnGotoShop() {
  ShowSkinInShop(*this, _cosmeticInfo.Record.CosmeticId);
}

void CardCosmeticInspectorScreen::GoToFriendCosmeticEquipScreen() {
  CardCosmeticSelectionScreen::Show(*this, _cosmeticInfo.Record.CardId, -1);
  OnClickClose();
}

void CardCosmeticInspectorScreen::OnClickClose() {
  // A player who left now would never see what he has bought.
  if (_buttons->IsBusy()) return;
  _screen->Close([this] { GetObject().Destroy(); });
}
