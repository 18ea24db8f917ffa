/*
 * Runs the data check over the game's own files, which must yield no faults, and then over small
 * faulty ones. Each faulty text is written alone into a temporary folder and has to yield exactly
 * one message, beginning with its path, line and field.
 */
#include <fstream>

#include "server/DataCheck.h"
#include "tests/engine/Waiting.h"

namespace {
using testing::ElementsAre;

TEST(DataCheck, NothingIsWrongWithTheGamesOwnData) {
  // The path is relative, so the test has to run from the folder that contains server.
  EXPECT_THAT(server::FaultsInData("server/data"), testing::IsEmpty());
}

TEST(DataCheck, NamesFileLineAndFieldAndWhatToDo) {
  const struct {
    const char* file;
    const char* text;
    // What follows the path and a colon. Lines count from 1; a file that no service reads has no
    // line number, hence the leading space.
    const char* fault;
  } cases[] = {
      {"cards.json", R"({ "Cards": [ { "card_template_id": 1, "helth": 2 } ] })",
       "1: Cards[0].helth: there is no such field (did you mean health?), or BOOST_DESCRIBE_STRUCT "
       "of CardDbRecord lacks it"},
      {"cards.json", R"({ "PlayerCards": { "1": 5 } })", "1: PlayerCards.1: expected an object"},
      {"player.json", R"({ "PlayerBalanceRespnse": {} })",
       "1: there is no answer PlayerBalanceRespnse (did you mean PlayerBalanceResponse?)"},
      {"player.json", R"({ "PlayerBalanceResponse": { "Tavo": 5 } })",
       "1: Tavo: expected an object, found a number"},
      {"cards.json", "{ \"Cards\": [ { \"card_template_id\": 1 },\n{ \"card_template_id\": 1 } ] }",
       "2: the card_template_id 1 is taken in line 1: choose one that is free"},
      {"shop.json",
       R"({ "GetShopInventoryCardsResponse": {
              "FeaturedCardsLevelUp": [ { "Uuid": "tea" } ],
              "FeaturedCardsActivate": [ { "Uuid": "tea" } ] } })",
       "3: the Uuid tea is taken in line 2: choose one that is free"},
      {"abilities.json", R"({ "Cards": { "1": [] } })", "1: no card has the id 1"},
      {"tips.json", "{\"Tips\": [],\n\"Tips\": []}",
       "2: the name Tips is taken in line 1: choose one that is free"},
      {"tips.json", "{", "1: "},
      {"secrets.json", "{}",
       " no service reads it; one in server/services has to begin with DataFile{\"secrets.json\"}"},
  };
  for (const auto& each : cases) {
    const TestFolder folder;
    const auto path = folder.path / each.file;
    // The stream is a temporary, so the file is written and closed before the check reads it.
    std::ofstream(path) << each.text;
    EXPECT_THAT(server::FaultsInData(folder.path),
                ElementsAre(testing::StartsWith(path.string() + ":" + each.fault)));
  }
}
}  // namespace
