#include <gtest/gtest.h>
#include <re2/re2.h>

#include <boost/json.hpp>
#include <fstream>
#include <map>

namespace {
using Translations = std::map<std::string, std::string>;

Translations ReadTexts(const std::string& name) {
  std::ifstream file("content/texts/" + name + ".json");
  return boost::json::value_to<Translations>(boost::json::parse(file));
}

std::vector<std::string> PlacesIn(re2::StringPiece text) {
  static const RE2 kPlace(R"(\{(\w+))");
  std::vector<std::string> places;
  for (std::string place; RE2::FindAndConsume(&text, kPlace, &place);) places.push_back(place);
  return places;
}

TEST(German, HasEveryKeyAndKeepsTheValuesOfEachText) {
  Translations german = ReadTexts("GameText.de");
  for (const auto& [key, english] : ReadTexts("GameText.en")) {
    EXPECT_TRUE(german.contains(key)) << key;
    EXPECT_EQ(PlacesIn(german[key]), PlacesIn(english)) << key;
  }
  for (const auto& [english, words] : ReadTexts("Labels.de")) {
    EXPECT_EQ(PlacesIn(words), PlacesIn(english)) << english;
  }
}

// A text looks up whatever it is given, so a German "Start" would be taken for the English one.
TEST(German, IsNeverTranslatedASecondTime) {
  Translations labels = ReadTexts("Labels.de"), german = ReadTexts("GameText.de");
  for (const auto& [key, english] : ReadTexts("GameText.en")) labels.emplace(english, german[key]);
  for (const Translations& table : {labels, german}) {
    for (const auto& [key, words] : table) {
      const auto again = labels.find(words);
      if (again != labels.end()) EXPECT_EQ(again->second, words) << key;
    }
  }
}
}  // namespace
