/*
 * Checks which numbers the full and the simplified map widget show for given tracks. Draw makes
 * the widget from its template in a running game, sets the map and collects the texts that aren't
 * empty.
 */
#include <gtest/gtest.h>

#include "engine/Background.h"
#include "engine/assets/Assets.h"
#include "engine/ui/Text.h"
#include "tests/harness/Game.h"
#include "ui/widgets/MapWidget.h"

namespace {
using enum LevelType;
using Numbers = std::vector<std::string>;

class MapWidgetTest : public testing::Test {
 protected:
  /// What the widget of this template reads, column by column from the top.
  template <class Widget>
  Numbers Draw(const std::string& key, const MapDbRecord& map) {
    Object& screen = _game.Begin().See("SafeArea");
    const auto loaded = Assets::Load<TemplateFile>(key);
    // The template has to be loaded before it is instantiated by its key.
    Background::Finish();
    Object& made = Instantiate(Template<>(key), screen);
    // What an earlier map has drawn must go.
    made.Get<Widget>()->SetMap(map);
    made.Get<Widget>()->SetMap(map);
    Numbers numbers;
    for (const Text* text : made.FindAll<Text>()) {
      if (!text->GetText().empty()) numbers.push_back(text->GetText());
    }
    return numbers;
  }

  // Rows count from the foot, and types go with them by position. The full map reads this as -,
  // 25, 45, 55: the zero at the top is a dash and the business line in second place is left out.
  const TrackData _usual{{55, 0, 45, 25, 0}, {StandardPlayable, Business}};
  const TrackData _businessAtTheFoot{{7, 30}, {Business, StandardPlayable}};
  harness::Game _game;
};

TEST_F(MapWidgetTest, TheBusinessLineHasNoNumberAndNoChanceIsADash) {
  EXPECT_EQ(Draw<MapWidget>("Match/Offers/Map", {.tracks = {_usual, _businessAtTheFoot}}),
            (Numbers{"-", "25", "45", "55", "30"}));
}

TEST_F(MapWidgetTest, TheSimplifiedMapKeepsOnlyABusinessLineAtTheFoot) {
  EXPECT_EQ(Draw<SimplifiedMapWidget>("Match/Offers/SimplifiedMap",
                                      {.tracks = {_usual, _businessAtTheFoot}}),
            (Numbers{"0", "25", "45", "55", "30", "7"}));
}

TEST_F(MapWidgetTest, TheSimplifiedMapDrawsWhatFitsOfALargerOne) {
  // Without this the errors logged for the surplus would fail the test.
  _game.AllowError("will not initialize");
  const TrackData tall{{1, 2, 3, 4, 5}, {}};
  const MapDbRecord map{.tracks = {tall, tall, tall, tall, tall}};
  // Of five tracks with five rows, four by four are drawn.
  EXPECT_EQ(Draw<SimplifiedMapWidget>("Match/Offers/SimplifiedMap", map).size(), 16u);
  EXPECT_GT(_game.Logged("Track 4 and above"), 0);
  EXPECT_GT(_game.Logged("Rows 4 and above"), 0);
}
}  // namespace
