/*
 * Runs the whole bake over a small throwaway project and checks the catalogue, the built files and
 * the messages that come out. SetUp writes the inputs; a test then alters some with Write, calls
 * Run, and looks at the result through Text, Knows and the stored problems and summary. Those hold
 * nothing of use before the first Run. Each Run uses a new Bake on the same two folders, so
 * whatever one bake knows of the one before it must come from the disk.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "Art.h"
#include "Bake.h"

namespace fs = std::filesystem;
using testing::ElementsAre;

/// A project with two icons and a template.
class BakeTest : public testing::Test {
 protected:
  // The process id keeps test programs that run at the same time out of each other's folder.
  // Removing the folder first clears what a killed run with the same id may have left.
  void SetUp() override {
    _folder = fs::temp_directory_path() / ("bake-" + std::to_string(getpid()));
    fs::remove_all(_folder);
    Write("content/bake.jsonc", R"({
      "folders": {"icons": "Icons[*]"},
      "sheets": [{"name": "all", "label": "asap", "keys": ["*"], "shown": 20}],
      "secondary": ["sounds/*"]  // the rest is wanted at once
    })");
    // Big is made of both icons, so trouble with an icon can show up under Big as well as under
    // the icon's own key.
    Write("content/art/pictures.json", R"({"Big": {"size": [40, 40], "layers": [
      ["icons/nav-home.svg", 0, 0, 20], ["icons/star.svg", 20, 20, 20, 45]]}})");
    Write("content/art/friends/friends.json", R"({"canvas": [0, 0, 400, 400], "ground": 374})");
    Write("content/art/pros/pros.json", R"({"pros": {}, "moods": []})");
    Write("content/art/plates.jsonc", R"({"ink": "#000000", "paints": {}, "plates": {}})");
    Write("content/art/movers.jsonc", "{}");
    Write("content/art/icons/nav-home.svg", Square("#FF0000"));
    Write("content/art/icons/star.svg", Square("#00FF00"));
    Write("content/templates/Kit/Button.jsonc", "{}");
    Write("content/sounds/click.ogg", "not really");
    Write("server/data/cards.json", R"({"Cards": []})");
    Write("server/data/cosmetics.json", R"({"Cosmetics": {"PlayerCardCosmetics": {}}})");
    fs::create_directories(_folder / "tools");
    // The project sees the real sources of the bake through this link. TearDown's remove_all
    // deletes the link itself and doesn't follow it.
    fs::create_directory_symlink(SOURCE_DIR "/tools/bake", _folder / "tools/bake");
  }
  void TearDown() override { fs::remove_all(_folder); }

  // The square covers 2 to 8 of 10 units, which leaves 2 clear units on each side for the trimming
  // to work on.
  static std::string Square(const std::string& color) {
    return "<svg viewBox=\"0 0 10 10\"><rect x=\"2\" y=\"2\" width=\"6\" height=\"6\" fill=\"" +
           color + "\"/></svg>";
  }
  void Write(const std::string& name, const std::string& text) {
    fs::create_directories((_folder / name).parent_path());
    std::ofstream(_folder / name) << text;
  }
  /// Bakes, and keeps what was wrong and what was done.
  void Run() {
    // A new Bake each time carries nothing over in memory, so a second Run in a test stands for a
    // second start of the tool.
    Bake bake(_folder, _folder / "build");
    _problems = bake.Run();
    _summary = bake.Summary();
    _catalogue = ReadJson(_folder / "build/content/catalogue.json").as_object();
  }
  // Takes a JSON pointer, in which a slash inside a key is written ~1: Kit/Button becomes
  // /keys/Kit~1Button. The result is compact JSON, so the comparisons also depend on the order of
  // the members. A path that doesn't exist throws and fails the test.
  std::string Text(std::string_view path) {
    return boost::json::serialize(_catalogue.at_pointer(path));
  }
  // Takes the key as it is, with plain slashes, unlike Text.
  bool Knows(std::string_view key) { return _catalogue.at("keys").as_object().contains(key); }

  fs::path _folder;
  std::vector<std::string> _problems;
  std::string _summary;
  boost::json::value _catalogue;
};

TEST_F(BakeTest, EverythingIsListedAndOnlyWhatChangedIsDoneAgain) {
  Run();
  EXPECT_THAT(_problems, ElementsAre());
  EXPECT_TRUE(Knows("Icons[NavHome]") && Knows("Icons[Star]") && Knows("Big"));
  // 20 pixels for 10 units; two clear pixels are kept around what is visible.
  EXPECT_EQ(Text("/keys/Icons[Star]/size"), R"({"x":10,"y":10})");
  // The square starts at pixel 4 of 20. Two clear pixels stay, two are cut, and at two pixels a
  // unit that makes 1 on each side.
  EXPECT_EQ(Text("/keys/Icons[Star]/trimmed"), R"({"x":1,"y":1,"z":1,"w":1})");
  EXPECT_EQ(Text("/keys/Kit~1Button"),
            R"({"kind":"Template","file":"templates/Kit/Button.jsonc"})");
  EXPECT_EQ(Text("/files/sounds~1click.ogg/labels"), R"(["secondary"])");
  // The length of the text "not really" that SetUp wrote.
  EXPECT_EQ(Text("/files/sounds~1click.ogg/size"), "10");

  Run();
  EXPECT_EQ(_summary, "") << "nothing changed";

  const fs::path versionFile = _folder / "build/content/catalogue.version";
  const std::string version = ReadText(versionFile);
  // The same JSON with one more space: the changed bytes alone must be enough to have it copied
  // again. With New.jsonc that makes the two files of the summary.
  Write("content/templates/Kit/Button.jsonc", "{ }");
  Write("content/templates/New.jsonc", "{}");
  Run();
  EXPECT_EQ(_summary, "2 files copied") << "no picture is drawn for a template";
  EXPECT_TRUE(Knows("New"));
  EXPECT_NE(ReadText(versionFile), version);

  // A deleted input has to vanish from the catalogue and from the build folder too, not just stop
  // being copied.
  fs::remove(_folder / "content/templates/New.jsonc");
  Run();
  EXPECT_FALSE(Knows("New"));
  EXPECT_FALSE(fs::exists(_folder / "build/content/templates/New.jsonc"));
}

TEST_F(BakeTest, WhatFillsItsFrameGetsAClearRimUnlessItIsAGround) {
  Write("content/art/icons/star.svg",
        R"(<svg viewBox="0 0 10 10"><rect width="10" height="10" fill="#00FF00"/></svg>)");
  Run();
  // Nothing is clear here, yet two clear pixels are wanted: 0 - 2 pixels is -1 unit, so the frame
  // grows beyond the picture.
  EXPECT_EQ(Text("/keys/Icons[Star]/trimmed"), R"({"x":-1,"y":-1,"z":-1,"w":-1})");
  // Only the settings change and the icons stay, so this also shows that a new setting has the
  // sheet made again.
  Write("content/bake.jsonc", R"({"folders": {"icons": "Icons[*]"}, "secondary": [],
    "sheets": [{"name": "all", "label": "asap", "keys": ["*"], "shown": 20, "ground": true}]})");
  Run();
  EXPECT_FALSE(_catalogue.at_pointer("/keys/Icons[Star]").as_object().contains("trimmed"));
}

TEST_F(BakeTest, WhatOthersHaveMadeBringsItsLicence) {
  Write("content/bake.jsonc", R"({"folders": {"icons": "Icons[*]"}, "secondary": [],
    "sheets": [{"name": "all", "label": "asap", "keys": ["*"], "shown": 20}],
    "licences": {"Boost": "libboost1*-dev", "Nobody": "no-such-package"}})");
  Run();
  // One missing licence is reported and doesn't keep the other from being written. The Boost half
  // needs a package matching libboost1*-dev on the machine that runs the test.
  EXPECT_THAT(_problems, ElementsAre(testing::StartsWith("no licence for Nobody")));
  EXPECT_EQ(Text("/keys/Licences~1Boost"), R"({"kind":"Text","file":"licences/Boost.txt"})");
  const std::string boost = ReadText(_folder / "build/content/licences/Boost.txt");
  EXPECT_THAT(boost, testing::HasSubstr("Boost Software License - Version 1.0"));
  EXPECT_LT(boost.size(), 20'000) << "without the authors of each file";
}

TEST_F(BakeTest, ATemplatesKeyLeavesOutTheFoldersThatOnlySort) {
  Write("content/templates/Kit/values/Bar.jsonc", "{}");
  Write("content/templates/Shop/Screens/Stall.jsonc", "{}");
  Write("content/templates/VFX/cards/VFX_Glow.jsonc", "{}");
  Run();
  EXPECT_THAT(_problems, ElementsAre());
  // Left out are "values" below Kit, "Shop" above Screens, and both "VFX" and "cards" above
  // VFX_Glow.
  EXPECT_TRUE(Knows("Kit/Bar") && Knows("Screens/Stall") && Knows("VFX_Glow"));

  // With "buttons" left out this becomes Kit/Button, the key that the template from SetUp already
  // has.
  Write("content/templates/Kit/buttons/Button.jsonc", "{}");
  Run();
  EXPECT_THAT(_problems, ElementsAre(testing::HasSubstr("have the same key Kit/Button")));
}

TEST_F(BakeTest, AMissingOrBrokenPictureHasALineAndAPlaceholder) {
  fs::remove(_folder / "content/art/icons/star.svg");
  // The rect is never closed, so this is a file that exists but can't be parsed, next to one that
  // is missing.
  Write("content/art/icons/nav-home.svg", "<svg viewBox=\"0 0 10 10\"><rect </svg>");
  for (int time = 0; time < 2; ++time) {
    Run();
    // Stops the test here if the count is off, since the lines below index into the list.
    ASSERT_EQ(_problems.size(), 2u) << "also when nothing changed since";
    EXPECT_NE(_problems[0].find("Big: "), std::string::npos);
    EXPECT_NE(_problems[0].find("icons/star.svg"), std::string::npos);
    EXPECT_NE(_problems[1].find("Icons[NavHome]: "), std::string::npos);
    EXPECT_NE(_problems[1].find("icons/nav-home.svg"), std::string::npos);
    EXPECT_TRUE(Knows("Big") && Knows("Icons[NavHome]"));
  }

  Write("content/art/icons/star.svg", Square("#00FF00"));
  Write("content/art/icons/nav-home.svg", Square("#FF0000"));
  Run();
  EXPECT_THAT(_problems, ElementsAre());
}
