#include <fstream>

#include "server/DataCheck.h"
#include "tests/engine/Waiting.h"

namespace {
using testing::ElementsAre;

TEST(DataCheck, NothingIsWrongWithTheGamesOwnData) {
  EXPECT_THAT(server::FaultsInData("server/data"), testing::IsEmpty());
}

TEST(DataCheck, NamesFileLineAndFieldAndWhatToDo) {
  const struct {
    const char* file;
    const char* text;
    const char* fault;
  } cases[] = {
      {"cards.json", R"({ "Cards": [ { "card_template_id": 1, "helth": 2 } ] })",
       "1: Cards[0].helth: there is no such field (did you mean health?)"},
      {"cards.json", "{ \"Cards\": [ { \"card_template_id\": 1 },\n{ \"card_template_id\": 1 } ] }",
       "2: the card_template_id 1 is taken in line 1: choose one that is free"},
      {"tips.json", "{", "1: "},
      {"secrets.json", "{}",
       " no service reads it; one in server/services has to begin with DataFile{\"secrets.json\"}"},
  };
  for (const auto& each : cases) {
    const TestFolder folder;
    const auto path = folder.path / each.file;
    std::ofstream(path) << each.text;
    EXPECT_THAT(server::FaultsInData(folder.path),
                ElementsAre(testing::StartsWith(path.string() + ":" + each.fault)));
  }
}
}  // namespace
