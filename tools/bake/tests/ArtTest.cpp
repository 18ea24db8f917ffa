/*
 * Checks how pictures are made, from choosing a friend's parts and recolouring its shapes to
 * drawing plates and packing atlas pages. The tests share no state, so they can run in any order.
 * Those on drawing read single pixels back through one helper, while the packing test works on
 * sizes alone and draws nothing. The friends test reads the real art folder, so a change there can
 * break it.
 */
#include <gtest/gtest.h>

#include "Art.h"
#include "Packer.h"
#include "Plates.h"
#include "Sheets.h"

namespace {

// Packs the bytes as 0xRRGGBBAA, so the last two digits are the alpha. The first byte is widened
// before its shift, since 0xff << 24 doesn't fit a signed int.
uint32_t ColorAt(const Picture& picture, int x, int y) {
  const uint8_t* p = picture.At(x, y);
  return uint32_t(p[0]) << 24 | p[1] << 16 | p[2] << 8 | p[3];
}

}  // namespace

TEST(Art, AFriendWithoutDrawingGetsAlwaysTheSameParts) {
  Art art(SOURCE_DIR "/content/art");
  struct Case {
    const char *name, *cardClass, *body, *head, *arm, *foot, *eyes, *mouth, *mark, *main;
  };
  for (const Case& c : {
           Case{"Kiko", "Floral", "egg", "mushroom", "leaf", "root", "goggles", "muzzle", "spots",
                "#FFA8BE"},
           Case{"Gasket", "Cyber", "bun", "dish", "glove", "boot", "fierce", "oh", "", "#6FE9EC"},
       }) {
    Friend made = art.Friends().Named(c.name, c.cardClass, false);
    EXPECT_EQ(made.body, c.body) << c.name;
    EXPECT_EQ(made.head, c.head) << c.name;
    EXPECT_EQ(made.arm, c.arm) << c.name;
    EXPECT_EQ(made.foot, c.foot) << c.name;
    EXPECT_EQ(made.eyes, c.eyes) << c.name;
    EXPECT_EQ(made.mouth, c.mouth) << c.name;
    EXPECT_EQ(made.mark, c.mark) << c.name;
    EXPECT_EQ(made.palette[0], c.main) << c.name;
  }
  // The same name and class as the first case, but the flag turns its mark from "spots" into
  // "emblem".
  EXPECT_EQ(art.Friends().Named("Kiko", "Floral", true).mark, "emblem") << "legendary";
}

// One replacement after the other would turn red into green and then both into red. Lower-case
// colours must match too, and `#face` must stay, though it reads like hex digits.
TEST(Art, ColorsThatChangePlacesDoSoInOnePass) {
  EXPECT_EQ(Recolored("fill=\"#ff0000\" stroke=\"#00FF00\" mask=\"url(#face)\"",
                      {{"#FF0000", "#00FF00"}, {"#00FF00", "#FF0000"}}),
            "fill=\"#00FF00\" stroke=\"#FF0000\" mask=\"url(#face)\"");
}

TEST(Plates, AButtonIsOnePictureWhoseShadowFallsOutsideOfIt) {
  auto plates = MakePlates(boost::json::parse(R"({
    "ink": "#101010",
    "paints": {"sun": {"face": "#FFC000", "lip": "#F08000", "pressed": "#FFB000"}},
    "plates": {"Button": {"radius": 12, "line": 4, "lip": 6, "shadow": 5, "pressed": true,
                          "paint": {"Go": "sun"}}}
  })")
                               .as_object());
  ASSERT_EQ(plates.size(), 2u);
  const Plate& up = plates[0];
  const Plate& down = plates[1];
  EXPECT_EQ(up.name, "ButtonGo");
  EXPECT_EQ(down.name, "ButtonGoPressed");
  EXPECT_EQ(up.drawing.frame.height, up.rect.height + 5);

  Picture picture = Rasterized(up.drawing, 1);
  const int middle = picture.width / 2, height = int(up.rect.height);
  EXPECT_EQ(ColorAt(picture, middle, 1), 0x101010ffu) << "line";
  EXPECT_EQ(ColorAt(picture, middle, 8), 0xffc000ffu) << "face";
  // Up from the bottom edge: 4 pixels of line, then 3 into the lip, which is 6 high.
  EXPECT_EQ(ColorAt(picture, middle, height - 4 - 3), 0xf08000ffu) << "lip";
  EXPECT_EQ(ColorAt(picture, middle, height - 2), 0x101010ffu) << "line below";
  EXPECT_NEAR(picture.At(middle, height + 2)[3], 255 * 0.28, 2) << "shadow";
  EXPECT_EQ(picture.At(0, 0)[3], 0) << "round corner";

  Picture sunk = Rasterized(down.drawing, 1);
  EXPECT_EQ(sunk.At(middle, 3)[3], 0) << "it has moved down by its lip";
  EXPECT_EQ(ColorAt(sunk, middle, 6 + 1), 0x101010ffu);
  EXPECT_EQ(ColorAt(sunk, middle, sunk.height / 2), 0xffb000ffu);
}

TEST(Sheets, PicturesNeverOverlapOnAPage) {
  std::vector<PixelBox> sizes;
  uint32_t number = 1;
  for (int i = 0; i < 300; ++i) {
    // The start is fixed and unsigned overflow wraps, so each run packs the same sizes: 8 to 97
    // wide and 8 to 147 high.
    number = number * 1664525 + 1013904223;
    sizes.push_back({0, 0, int(8 + number % 90), int(8 + (number >> 12) % 140)});
  }
  sizes.push_back({0, 0, 700, 20});  // wider than any page
  constexpr int Padding = 2, kCorner = 6, Side = 512;
  Packing packing = Pack(sizes, Padding, kCorner, Side);

  std::vector<std::vector<bool>> taken;
  for (const auto& page : packing.pages) {
    EXPECT_LE(page.height, Side);
    std::vector<bool> pixels(size_t(page.width) * page.height);
    // The corner counts as taken from the start, so a picture or its padding that reaches into it
    // fails below.
    for (int y = 0; y < kCorner; ++y) {
      for (int x = 0; x < kCorner; ++x) pixels[size_t(y) * page.width + x] = true;
    }
    taken.push_back(std::move(pixels));
  }
  for (size_t i = 0; i < sizes.size(); ++i) {
    const auto& spot = packing.spots[i];
    const auto& page = packing.pages[spot.page];
    // These bounds must hold before the loops below, which index the page without checks.
    ASSERT_GE(std::min(spot.x, spot.y), Padding);
    ASSERT_LE(spot.x + sizes[i].width + Padding, page.width);
    ASSERT_LE(spot.y + sizes[i].height + Padding, page.height);
    for (int y = spot.y - Padding; y < spot.y + sizes[i].height + Padding; ++y) {
      for (int x = spot.x - Padding; x < spot.x + sizes[i].width + Padding; ++x) {
        // `auto` is a reference into the `vector<bool>` here; with `bool` the write below would
        // change a copy and no overlap would be found.
        auto pixel = taken[spot.page][size_t(y) * page.width + x];
        ASSERT_FALSE(pixel) << "picture " << i << " at " << x << ", " << y;
        pixel = true;
      }
    }
  }
}

TEST(Sheets, FilteringAtAnEdgeMeetsNoNeighbourAndNoBlack) {
  Picture red(2, 2);
  red.Fill({0, 0, 2, 2}, 0xff0000ff);
  Picture page(12, 12);
  // With its padding of 2 the picture covers 3 to 8 both ways, so the bleed of 1 reaches column 2
  // but not the corner.
  page.Paste(red, {0, 0, 2, 2}, 5, 5, 2);
  page.BleedColors(1);
  EXPECT_EQ(ColorAt(page, 3, 3), 0xff0000ffu) << "its edge goes on";
  EXPECT_EQ(ColorAt(page, 2, 5), 0xff000000u) << "clear, but red";
  EXPECT_EQ(ColorAt(page, 0, 0), 0u);
}

TEST(Sheets, KeysMatchByPattern) {
  EXPECT_TRUE(Matches("Icons[*", "Icons[Coin]"));
  EXPECT_TRUE(Matches("*Portraits[*", "maxPortraits[portrait_max_win]"));
  EXPECT_TRUE(Matches("CurrencyTavo", "CurrencyTavo"));
  EXPECT_FALSE(Matches("Icons[*", "ClassIcons[Energy]"));
  EXPECT_FALSE(Matches("CurrencyTavo", "CurrencyTavos"));
}
