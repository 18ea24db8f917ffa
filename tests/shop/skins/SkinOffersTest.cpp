/*
 * Checks how skins are offered in the shop, revealed after a purchase and found again from the
 * inventory. The fixture begins a game, opens the shop tab and keeps references to the shop screen
 * and the cosmetic database. Its tests hand data straight to a screen through UpdateUI or
 * Initialize, then tap and read the phone as a player would. The colour arithmetic is tested
 * without a game.
 */
#include "core/scenes/ScreenManager.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/draw/Hsv.h"
#include "engine/ui/Clip.h"
#include "shop/skins/CosmeticInventory.h"
#include "shop/skins/CosmeticPackOpeningScreen.h"
#include "shop/skins/CosmeticsPacksShopScreen.h"
#include "shop/skins/OfferColors.h"
#include "tests/harness/Game.h"

namespace {
TEST(OfferColors, TheDarkCompanionTurnsTowardsBlue) {
  // Hue runs in a circle from 0 to 1, with blue near 0.667. So 0.5 rises by 0.083, 0.9 falls by as
  // much, and 0.05 falls past zero and comes out at 0.967, the shorter way round. The value is
  // halved from 0.8 to 0.4.
  for (const auto& [hue, turned] : {std::pair{0.5f, 0.583f}, {0.9f, 0.817f}, {0.05f, 0.967f}}) {
    const Hsv dark = Hsv::From(OfferColors::DarkCompanion(Hsv{hue, 0.6f, 0.8f}.ToColor()));
    EXPECT_NEAR(dark.hue, turned, 0.001);
    EXPECT_NEAR(dark.saturation, 0.65, 0.001);
    EXPECT_NEAR(dark.value, 0.4, 0.001);
  }
}

class SkinOffers : public testing::Test {
 protected:
  SkinOffers() { phone.Tap("ShopTab"); }

  /// The shop has nothing but this banner.
  void OfferBanner(uint32_t id, std::vector<int32_t> crowd) {
    auto banner = std::make_shared<CardCosmeticPack>();
    banner->Id = id;
    banner->ShopSlot.Position = "Banner1";
    banner->DisplayData = {.DisplayType = "Themed", .ContentIds = std::move(crowd)};
    shop.UpdateUI({banner});
    game.Play(0.2);
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  // The members depend on one another in the order they are declared: the phone comes from the
  // game, the shop from the phone's world. The constructor's tap follows when all are set.
  CosmeticsPacksShopScreen& shop = *phone.GetWorld().FindAll<CosmeticsPacksShopScreen>().at(0);
  CosmeticDatabaseService& cosmetics = phone.Service<CosmeticDatabaseService>();
};

TEST_F(SkinOffers, ALoneBannerComesBackAndItsCrowdStandsEvenlyInside) {
  // With no offers the section has to go, so the loop below also shows that it can come back.
  shop.UpdateUI({});
  phone.DontSee("FeaturedSection");
  // The third has fewer in it than the second, though it is the same set.
  for (const auto& [id, crowd] : std::initializer_list<std::pair<uint32_t, std::vector<int32_t>>>{
           {1, {32, 422, 613}}, {2, {32, 422, 613, 823, 999999}}, {2, {32, 422}}, {3, {32}}}) {
    OfferBanner(id, crowd);
    std::vector<float> places;  // as a part of the width
    for (const char* name : {"Front", "Back"}) {
      Object& row = *phone.See("Banner1").FindByName(name);
      const Box width = row.GetRect().LocalBox();
      for (Object* each : row.Children()) {
        const auto corners = each->GetRect().WorldCorners();
        // Opposite corners give the middle, which is taken into the row's own space to be
        // comparable with its local box.
        const float middle = row.GetRect().ToLocal((corners[0] + corners[2]) * 0.5f).x;
        places.push_back((middle - width.x) / width.width);
      }
    }
    // The front row is read before the back row, so the places of the two are mixed only by
    // sorting.
    std::ranges::sort(places);
    // Five ids still make four figures, one of the five being 999999.
    ASSERT_EQ(places.size(), std::min(crowd.size(), size_t(4)));
    for (size_t i = 0; i < places.size(); ++i) {
      // Three figures stand at 0.25, 0.5 and 0.75, and a single one at 0.5: the gaps at the edges
      // are as wide as those between.
      EXPECT_NEAR(places[i], float(i + 1) / float(places.size() + 1), 0.01);
    }
  }
}

TEST_F(SkinOffers, ADoubleIsWorthCreditsAndTheLastPullComesFirst) {
  phone.Service<ScreenManager>().Get<CosmeticPackOpeningScreen>([&](auto& screen) {
    screen.Initialize(
        {{.Cosmetic = cosmetics.GetCosmeticById(32)},
         {.Cosmetic = cosmetics.GetCosmeticById(422), .PackOverflowCurrencyGained = 1250}},
        "Back to Cards");
  });
  phone.See("Spot > Skin");
  phone.Tap("ButtonFullscreen");  // only ends the drop
  phone.See("Tap to continue");
  EXPECT_EQ(phone.TextOf("CosmeticNameText"), cosmetics.GetCosmeticById(32).Record.Name);
  // This tap leads on to the second skin, whose double shows its 1,250 credits.
  phone.Tap("ButtonFullscreen");
  phone.See("+1,250");
  phone.Tap("ButtonFullscreen");
  phone.See("You got*1,250");
  EXPECT_EQ(phone.TextOf("RootSummary > NameText[1]"), cosmetics.GetCosmeticById(422).Record.Name);
  // More rows than there is room for would scroll beneath the heading, not through it.
  const Box heading = WorldBoxOf(phone.See("Your skins").GetRect());
  const Box list = WorldBoxOf(phone.See("CosmeticPackOpeningScreen > List").GetRect());
  // World y grows upwards, so y plus height is the list's upper edge; one unit is left for
  // rounding.
  EXPECT_LE(list.y + list.height, heading.y + 1);
  phone.Tap("Back to Cards");
  phone.DontSee("CosmeticPackOpeningScreen");
}

TEST_F(SkinOffers, ASetLeadsToTheOfferOfItsSkin) {
  // The test needs at least one skin on offer, since back() must not be called on an empty list.
  const auto offer = phone.Service<ShopDatabaseService>().InventoryCardCosmetics()->Skins.back();
  const CardCosmeticDbRecord skin = cosmetics.GetCosmeticById(offer->CosmeticId).Record;
  // Leaves the shop first, so that arriving at the offer in the end is the button's doing.
  phone.Tap("HomeTab");
  phone.Service<ScreenManager>().Get<CosmeticInventory>([&](CosmeticInventory& inventory) {
    inventory.Initialize(Filter().AddFilter(FilterType::Set, skin.SetId));
    inventory.Open();
  });
  phone.See(fmt::format("{} Set", cosmetics.Cosmetics().GetSet(skin.SetId).Name));
  phone.See("(*/16)");
  const std::string tile = fmt::format("CosmeticInventory > {}", skin.Name);
  // The tile may lie below the visible part of the list, and a tap needs it in sight.
  if (!phone.Sees(tile)) phone.Swipe("CosmeticInventory > List", {0, 600});
  phone.Tap(tile);
  phone.Tap("View in Shop");
  phone.DontSee("CosmeticInventory");
  phone.Reach(offer->ShopSlot.Position);
}
}  // namespace
