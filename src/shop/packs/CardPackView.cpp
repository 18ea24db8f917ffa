/*
 * Publishes how a research pack looks, both by itself and as an item on the shelf, and leads from
 * a tap to its details. CardPackShopItem hands the pack to the CardPackView inside it and passes
 * its taps on to it. The two share the marker for new content: the view removes it when the pack
 * is tapped, and the item reads it to publish "New".
 */
#include "shop/packs/CardPackView.h"

#include "core/GameEventDispatcher.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/NewContent.h"
#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "shop/packs/CardPackScreens.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(CardPackView);
REGISTER_COMPONENT(CardPackShopItem);

namespace {
// The key is the place and not the pack's id, so packs from the same place would share one marker.
NewContentRecord MarkerOf(const ResearchPack& pack) {
  return {eNewContentType::LocationResearchPack, int(pack.JourneyLocationId)};
}
}  // namespace

void CardPackView::Initialize(const ResearchPack& packData, int32_t counterQuantity,
                              bool shopDisplay) {
  _researchPack = packData;
  _isShopDisplay = shopDisplay;
  const uint32_t location = packData.JourneyLocationId;
  const PackStyleInfo* style = _packStyleData.GetStyle(location);
  // Without a style nothing is published, but the pack is stored already, so a tap still opens its
  // details.
  if (!style) {
    return LogError("[CardPackView] Could not find pack style for journeyLocationId={}", location);
  }
  // The key names an asset and, in brackets, the part of it: for a PackAssetKey of "Lake", the
  // part "_Open" gives "Lake[Lake_Open]", and an empty part gives "Lake[Lake]".
  const auto picture = [style](const char* part) {
    return AssetKeyDataElement(fmt::format("{0}[{0}{1}]", style->PackAssetKey, part));
  };
  Set(picture(_isOpening ? "_Open" : ""), "PackAssetKey");
  if (_isOpening) {
    Set(picture("_Open_Top_L"), "PackTopLeft");
    Set(picture("_Open_Top_R"), "PackTopRight");
  }
  Set(picture("_title-en"), "TitleTextAssetKey");
  Set(IntDataElement(counterQuantity), "CounterQuantity");
  Set(IntDataElement(GetService<MilestoneService>()->GetLocationNumber(location)),
      "LocationNumber");
  Set(BoolDataElement(counterQuantity > 0), "ShowCounter");
  Set(ColorDataElement(style->LocTagColor), "LocTagColor");
  Set(ColorDataElement(style->LocTagOutlineColor), "LocTagOutlineColor");
  Set(ColorDataElement(style->CardCounterColor), "CardCounterColor");
}

void CardPackView::SetColorOverlay(Color overlayColor) {
  Set(ColorDataElement(overlayColor), "ColorOverlay");
}

void CardPackView::OnClick() {
  const std::vector<uint32_t>& cards = _researchPack.Contents.CardIds;
  if (cards.empty()) return;
  // The first card answers for the whole pack, which is why one without cards can't be opened
  // above. The result is passed on as it is now; the details don't ask again.
  const bool isReached =
      GetService<MilestoneService>()->ReachedPackResearchRequirementForCard(int32_t(cards.front()));
  GetService<ScreenManager>()->Get<ScreenCardPackDetails>(
      [pack = _researchPack, inShop = _isShopDisplay, isReached](ScreenCardPackDetails& details) {
        details.GetObject().SetActive(true);
        details.Initialize(pack, inShop, isReached);
        details.OpenScreen();
      });
  GetService<NewContentPlayerPreference>()->RemoveRecord(MarkerOf(_researchPack));
}

void CardPackShopItem::Enabled() {
  Listen(&CardPackShopItem::OnNewContent);
}

void CardPackShopItem::Initialize(const ResearchPack& packData) {
  _researchPack = packData;
  _cardPackView->Initialize(packData, 1, true);
  const JourneyLocation& place =
      GetService<JourneyService>()->GetDistrictLocation(int32_t(packData.JourneyLocationId));
  const bool isComplete = packData.AllContentsOwned;
  Set(StringDataElement(packData.Name), "PackName");
  Set(AssetKeyDataElement(place.ResearchRoadBackgroundAssetKey), "LocationPattern");
  Set(BoolDataElement(!isComplete), "CanPurchase");
  Set(ProductPriceDataElement(
      {.PurchaseId = int32_t(packData.Id),
       .State = isComplete ? PurchaseState::Owned : PurchaseState::Purchasable,
       .CurrencyType = Currency::Token,
       .FullPrice = AsPrice(packData.Cost)}));
  PublishNew();
}

void CardPackShopItem::OnNewContent(const NewContentUpdatedEvent& event) {
  // Markers of other kinds don't concern a pack. The event's own record isn't compared, so each
  // item looks up its marker anew.
  if (event.ContentType == eNewContentType::LocationResearchPack) PublishNew();
}

void CardPackShopItem::PublishNew() {
  Set(BoolDataElement(GetService<NewContentPlayerPreference>()->HasRecord(MarkerOf(_researchPack))),
      "New");
}
