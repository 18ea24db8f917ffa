#include <gtest/gtest.h>
#include <re2/re2.h>

#include <boost/json.hpp>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "ui/text/TextAutoStyler.h"

namespace {
using Translations = std::map<std::string, std::string>;

Translations ReadTexts(const std::string& name) {
  std::ifstream file("content/texts/" + name + ".json");
  return boost::json::value_to<Translations>(boost::json::parse(file));
}

std::vector<std::string> FindAll(const char* pattern, re2::StringPiece text) {
  const RE2 expression(pattern);
  std::vector<std::string> all;
  for (std::string each; RE2::FindAndConsume(&text, expression, &each);) all.push_back(each);
  return all;
}
std::vector<std::string> PlacesIn(const std::string& text) {
  return FindAll(R"(\{(\w+))", text);
}
/// A card's icons and tooltips go by the English words in it.
std::set<std::string> IconsOf(const std::string& description) {
  std::string styled = TextAutoStyler::Format(description).description;
  RE2::GlobalReplace(&styled, "Cellar", "Basement");  // for whoever calls the floor by another name
  const std::vector all = FindAll(R"(<(?:style|sprite name)=(\w+)>)", styled);
  return {all.begin(), all.end()};
}

TEST(German, HasEveryKeyAndKeepsTheValuesOfEachText) {
  Translations german = ReadTexts("GameText.de");
  for (const auto& [key, english] : ReadTexts("GameText.en")) {
    EXPECT_TRUE(german.contains(key)) << key;
    EXPECT_EQ(PlacesIn(german[key]), PlacesIn(english)) << key;
    if (key.starts_with("card.name")) EXPECT_EQ(german[key], english) << key;
    if (!key.starts_with("card.description")) continue;
    const std::vector numbers = FindAll(R"((\d+))", english);
    EXPECT_THAT(FindAll(R"((\d+))", german[key]), testing::UnorderedElementsAreArray(numbers))
        << key;
    EXPECT_EQ(IconsOf(german[key]), IconsOf(english)) << key;
    // As in "Zapling": within a name no keyword is meant.
    for (const std::string& words : {english, german[key]}) {
      const std::string styled = TextAutoStyler::Format(words).description;
      EXPECT_THAT(FindAll(R"((</style>[a-z]))", styled), testing::IsEmpty()) << styled;
    }
  }
  for (const auto& [english, words] : ReadTexts("Labels.de")) {
    EXPECT_EQ(PlacesIn(words), PlacesIn(english)) << english;
  }
}

// Whole sentences are read by the player. Those in social.json tell how a computer player plays.
TEST(German, HasEverySentenceOfTheServersData) {
  const Translations labels = ReadTexts("Labels.de");
  std::set<std::string> known;
  for (const auto& [key, english] : ReadTexts("GameText.en")) known.insert(english);
  for (const auto& entry : std::filesystem::directory_iterator("server/data")) {
    if (entry.path().extension() != ".json" || entry.path().stem() == "social") continue;
    std::stringstream data;
    data << std::ifstream(entry.path()).rdbuf();
    for (const std::string& sentence : FindAll(R"re(: "([^"\\]+ [^"\\]+[.!?])")re", data.str())) {
      EXPECT_TRUE(labels.contains(sentence) || known.contains(sentence)) << sentence;
    }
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
