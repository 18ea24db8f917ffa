/*
 * Dropdowns built from JSON templates are opened, chosen from and closed, by finger or by call.
 * Each template keeps an inactive List; while the dropdown is open, an object named Open stands in
 * its tree, and there the tests look for rows, place and scrolling. Taps by name go through
 * Finger, which fails the test when something else lies in front of the target.
 */
#include "engine/scene/Template.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/ScrollView.h"
#include "tests/engine/ui/Stage.h"

namespace {
TEST(DropdownTest, ItsListExistsOnlyWhileItIsOpen) {
  Stage stage;
  Stage::Plated("Behind", stage.root, {1080, 2160});
  auto& sort = Instantiate(TemplateFrom<Dropdown>(R"({ "name": "Sort", "rect": [100, 100, 400, 100],
    "TouchArea": {}, "Dropdown": {}, "children": [
      { "name": "Caption", "rect": "fill", "Text": {} },
      { "name": "List", "active": false, "rect": [0, 100, 400, 300], "Column": {}, "children": [
        { "name": "Row", "rect": { "size": [400, 100] }, "TouchArea": {}, "Button": {},
          "DropdownItem": { "text": "@Label", "button": "@Row" },
          "children": [ { "name": "Label", "rect": "fill", "Text": { "blocksTouches": false } } ] }
      ] } ] })"),
                           stage.root);
  std::vector<int> told;
  sort.changed.Add(&sort, [&](int value) { told.push_back(value); });
  sort.SetOptions({"Class", "Name", "Cost"});
  // An index below the first option ends up as 0. Nobody hears of it, or told would hold more than
  // the 2 checked further down.
  sort.SetValueSilently(-1);
  EXPECT_EQ(sort.Value(), 0);
  EXPECT_EQ(sort.GetObject().FindByName("Caption")->Get<Text>()->GetText(), "Class");

  stage.finger.Tap("Sort");
  const auto rows = sort.GetObject().FindAll<DropdownItem>();
  ASSERT_EQ(rows.size(), 3u);
  EXPECT_EQ(rows[2]->text->GetText(), "Cost");
  // Finger takes the first active object of a name, so the third row needs one of its own.
  rows[2]->GetObject().SetName("CostRow");
  stage.finger.Tap("CostRow");
  stage.Frame();
  EXPECT_EQ(told, std::vector{2});
  EXPECT_EQ(sort.GetObject().FindByName("Caption")->Get<Text>()->GetText(), "Cost");
  EXPECT_EQ(stage.world.FindByName("Open"), nullptr);

  stage.finger.Tap("Sort");
  EXPECT_TRUE(sort.IsOpen());
  stage.finger.Press(Vec2{900, 100});  // beside the list
  stage.finger.Release();
  EXPECT_FALSE(sort.IsOpen());
  // Closing without a choice reports nothing; the one entry is the 2 from before.
  EXPECT_EQ(told.size(), 1u);
}

TEST(DropdownTest, AListThatStillFoldsUpIsInNobodysWay) {
  Stage stage;
  Stage::Plated("Behind", stage.root, {1080, 2160});
  auto& sort = Instantiate(TemplateFrom<Dropdown>(R"({ "name": "Sort", "rect": [100, 100, 400, 100],
    "TouchArea": {}, "Dropdown": {}, "children": [
      { "name": "List", "active": false, "rect": [0, 100, 400, 300], "DropdownList": {} } ] })"),
                           stage.root);
  sort.Open();
  sort.Close();
  EXPECT_FALSE(sort.IsOpen());
  // The tap is the check itself: it fails if the closing list is still found in front of Behind.
  stage.finger.Tap("Behind");
  // Its page is left meanwhile, and seen again.
  sort.GetObject().SetActive(false);
  sort.GetObject().SetActive(true);
  EXPECT_EQ(sort.GetObject().FindByName("Open"), nullptr);
}

TEST(DropdownTest, OpensUpwardsAtTheFootOfTheScreen) {
  Stage stage;
  auto& sort =
      Instantiate(TemplateFrom<Dropdown>(R"({ "name": "Sort", "rect": [100, 2000, 400, 100],
    "TouchArea": {}, "Dropdown": {}, "children": [
      { "name": "List", "active": false, "rect": [0, 100, 400, 300],
        "Animator": { "Unroll": { "scale": [[0, [1, 0.1]], [0.1, [1, 1]]] } } } ] })"),
                  stage.root);
  sort.Open();
  // The dropdown takes 2000 to 2100 of a screen 2160 high, so 300 units of list below it would end
  // at 2400. The list's lower edge has to meet the dropdown's upper one instead, right after Open
  // and without a frame in between.
  const Rect& list = sort.GetObject().FindByName("Open")->Child(1)->GetRect();
  EXPECT_FLOAT_EQ(list.WorldCorners()[0].y, sort.GetRect().WorldCorners()[1].y);
}

TEST(DropdownTest, MoreOptionsThanTheScreenHasRoomForScroll) {
  Stage stage;
  auto& sort = Instantiate(TemplateFrom<Dropdown>(R"({ "name": "Sort", "rect": [100, 900, 400, 100],
    "TouchArea": {}, "Dropdown": { "value": 39 }, "children": [
      { "name": "List", "active": false, "rect": [0, 100, 400, 300], "Column": { "fitHeight": true },
        "ContentFitter": { "vertical": "Preferred" }, "children": [
        { "name": "Rows", "rect": { "size": [400, 100] }, "ScrollView": {}, "children": [
          { "name": "Content", "rect": { "size": [400, 0] }, "Column": {}, "ContentFitter": { "vertical": "Preferred" },
            "children": [ { "rect": { "size": [400, 100] }, "DropdownItem": {} } ] } ] } ] } ] })"),
                           stage.root);
  // The search starts at Open because the template's own List has a ScrollView too.
  const auto view = [&] {
    sort.Open();
    return sort.GetObject().FindByName("Open")->Find<ScrollView>();
  };
  sort.SetOptions(std::vector<std::string>(4));
  EXPECT_FLOAT_EQ(view()->GetRect().Height(), 400);
  sort.Close();
  sort.SetOptions(std::vector<std::string>(40));
  sort.SetValue(39);
  // Forty rows want 4000 units, but below the dropdown, which ends at 1000, the screen has 1160
  // left. The view stays within that, scrolled to its lower end, where option 39 is.
  EXPECT_FLOAT_EQ(view()->GetRect().Height(), 1150);
  EXPECT_FLOAT_EQ(view()->NormalizedPosition().y, 0);
}
}  // namespace
