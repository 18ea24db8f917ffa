/*
 * Checks that records described to the reflection layer can be written as JSON and read back. The
 * structs at the top are registered by macros, and ToJson and FromJson work from those
 * descriptions. The fixture sends log lines into a string and a counter, so a test sees both the
 * record and what was reported about it. Two outcomes are kept apart: a wrong value in a
 * well-formed text is logged and keeps its default, while a text that can't be parsed makes
 * FromJson return false.
 */
#include "engine/Log.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"

// Juice follows Credits and so is 3, the number the tests expect in the written text and as a map
// key.
enum class TestCurrency { None, Credits = 2, Juice };

enum class TestId : uint32_t {};

struct TestPrice {
  TestCurrency Currency = TestCurrency::Credits;
  int Amount = 5;
};

struct TestRecordBase {
  int Id = 7;
};

struct TestCard : TestRecordBase {
  std::string Name = "none";
  bool is_new = false;
  uint8_t Level = 1;
  int64_t Seen = 0;
  uint64_t Owner = 0;
  float Chance = 0.5f;
  double Exact = 0;
  TestPrice Price;
  std::vector<TestPrice> Steps{{}, {}};
  std::map<uint32_t, std::string> Names;
  std::unordered_map<TestCurrency, int> Balance;
  std::map<TestId, TestId> Pairs;
  std::optional<int> Rank;
  // Null by default; a default card here would build another one inside itself without end.
  std::shared_ptr<TestCard> Next;
  std::vector<bool> Flags;
};

// Separate bits, because the registry joins a record's markers with those of its base: TestCard
// ends with 4 | 1 = 5.
enum TestMarkers { Quiet = 1, Immediate = 4 };

REGISTER_ENUM(TestCurrency, None, Credits, Juice);
REGISTER_ENUM(TestId);
BOOST_DESCRIBE_STRUCT(TestPrice, (), (Currency, Amount))
BOOST_DESCRIBE_STRUCT(TestRecordBase, (), (Id))
BOOST_DESCRIBE_STRUCT(TestCard, (TestRecordBase),
                      (Name, is_new, Level, Seen, Owner, Chance, Exact, Price, Steps, Names,
                       Balance, Pairs, Rank, Next, Flags))
REGISTER_RECORD(TestPrice);
REGISTER_RECORD(TestRecordBase, Quiet);
REGISTER_RECORD(TestCard, Immediate);

struct TestForgotten {};
struct TestCareless {
  TestForgotten part;
};
BOOST_DESCRIBE_STRUCT(TestCareless, (), (part))
REGISTER_RECORD(TestCareless);

namespace {
using testing::HasSubstr;

class JsonTest : public testing::Test {
 protected:
  void SetUp() override {
    SetLogSink([this](LogLevel, std::string_view line) {
      logged += std::string(line) + "\n";
      ++lines;
    });
  }
  // The sink holds a pointer to this fixture, so a line logged after the test would write into a
  // dead object.
  void TearDown() override { SetLogSink({}); }
  std::string logged;
  int lines = 0;
};

TEST_F(JsonTest, WhatIsWrittenIsReadAgain) {
  TestCard card;
  card.Id = 12;
  card.Name = "Zip \"the\"\tcat 🐱\n";
  card.Level = 250;
  card.Seen = INT64_MIN;
  // 2^64 - 1 has no exact double, so it survives only if it is read as a whole number.
  card.Owner = UINT64_MAX;
  card.Chance = 0.1f;
  card.Exact = 1e300;
  card.Steps = {{TestCurrency::Juice, 1}, {TestCurrency::None, -2}};
  card.Names = {{3, "three"}, {4000000000, "many"}};
  card.Balance = {{TestCurrency::Juice, 9}};
  card.Pairs = {{TestId(4000000000), TestId(4000000001)}};
  card.Next = std::make_shared<TestCard>();
  card.Flags = {true, false};
  const std::string text = ToJson(card);
  EXPECT_THAT(text,
              testing::StartsWith(R"({"Id":12,"Name":"Zip \"the\"\u0009cat 🐱\n","is_new":false,)"));
  EXPECT_THAT(text, HasSubstr(R"("Price":{"Currency":2,"Amount":5})"));
  // JSON names are texts, so Juice becomes the key "3" and a TestId is quoted as a key but bare as
  // a value.
  EXPECT_THAT(
      text,
      HasSubstr(
          R"("Balance":{"3":9},"Pairs":{"4000000000":4000000001},"Rank":null,"Next":{"Id":7,)"));

  TestCard read;
  EXPECT_TRUE(FromJson(text, read));
  // Comparing the two texts covers the described fields at once, without an operator== for the
  // structs.
  EXPECT_EQ(ToJson(read), text);
  EXPECT_EQ(read.Owner, UINT64_MAX);
  EXPECT_EQ(read.Next->Id, 7);
  EXPECT_EQ(logged, "");
}

TEST_F(JsonTest, ForgivesNamesAndAbsentFieldsAndTakesEnumerationsEitherWay) {
  TestCard card;
  // The exactly spelled "Name" is the one that stays. 3.0 has no fraction and passes as a whole
  // number. Keys of Balance may be names or numbers, and 77 is kept although no enumerator has it.
  // Null empties Steps, whereas the absent Amount stays 5.
  EXPECT_TRUE(FromJson(R"({
    "NAME": "loose", "Name": "exact", "unknown": [{"deep": 1}], "Level": 3.0,
    "Price": {"Currency": "Juice"}, "Balance": {"Credits": 1, "3": 2, "77": 3},
    "Steps": null, "Rank": 4, "Exact": null })",
                       card));
  EXPECT_EQ(card.Name, "exact");
  EXPECT_EQ(card.Id, 7);
  EXPECT_EQ(card.Level, 3);
  EXPECT_EQ(card.Price.Currency, TestCurrency::Juice);
  EXPECT_EQ(card.Price.Amount, 5);
  EXPECT_EQ(card.Balance[TestCurrency::Credits] + card.Balance[TestCurrency::Juice], 3);
  EXPECT_EQ(card.Balance[TestCurrency(77)], 3);
  EXPECT_TRUE(card.Steps.empty());
  EXPECT_EQ(card.Rank, 4);
  EXPECT_EQ(logged, "");
}

TEST_F(JsonTest, AWrongValueKeepsTheDefaultAndSaysWhere) {
  // The limits are those of the field's type: 256 is one above a uint8_t, 99999999999 is beyond an
  // int, -1 is below an unsigned type and 1e99 is beyond a float.
  const struct {
    const char* text;
    const char* line;
  } cases[] = {
      {R"({"Id": "x"})", "TestCard.Id: expected a whole number, found \"x\""},
      {R"({"Id": 1.5})", "TestCard.Id: expected a whole number in the field's range"},
      {R"({"Id": 99999999999})", "TestCard.Id: expected a whole number in the field's range"},
      {R"({"Id": 1e400})", "TestCard.Id"},
      {R"({"Level": 256})", "TestCard.Level"},
      {R"({"Owner": -1})", "TestCard.Owner"},
      {R"({"Chance": 1e99})", "TestCard.Chance"},
      {R"({"Exact": true})", "TestCard.Exact: expected a number, found true or false"},
      {R"({"is_new": 1})", "TestCard.is_new: expected true or false, found a number"},
      {R"({"Name": {}})", "TestCard.Name: expected a text, found an object"},
      {R"({"Price": []})", "TestCard.Price: expected an object, found a list"},
      {R"({"Steps": [{}, {"Amount": []}]})", "TestCard.Steps[1].Amount"},
      {R"({"Price": {"Currency": "Credit"}})", "(did you mean Credits?)"},
      {R"({"Names": {"x": ""}})", "TestCard.Names.x: the name is no number"},
  };
  const std::string untouched = ToJson(TestCard());
  for (const auto& each : cases) {
    logged.clear();
    lines = 0;
    TestCard card;
    EXPECT_TRUE(FromJson(each.text, card)) << each.text;
    EXPECT_THAT(logged, HasSubstr(each.line)) << each.text;
    EXPECT_EQ(lines, 1) << logged;
    // Takes the list out of the comparison, since the Steps case does read the list and refuses
    // just a value inside its second element.
    card.Steps = TestCard().Steps;
    EXPECT_EQ(ToJson(card), untouched) << each.text;
  }
}

TEST_F(JsonTest, HostileTextsGiveALineAndNoRecord) {
  // A reader that recursed without a limit could run out of stack on ten thousand nested lists.
  const std::string deep = std::string(10000, '[') + std::string(10000, ']');
  // The trailing comma and the comment are faults here, though handWrittenJson takes both. The
  // explicit length of 9 keeps the NUL and the brace behind it, where a plain literal would end at
  // the NUL.
  const std::string texts[] = {"",
                               "{",
                               R"({"Id": 1)",
                               R"({"Id": 1}})",
                               "nothing",
                               deep,
                               "{\"Name\": \"\xff\xfe\"}",
                               R"({"Id": 1,})",
                               "// no\n{}",
                               std::string("{\"Id\":1\0}", 9),
                               R"({"Next":)"};
  for (const std::string& text : texts) {
    lines = 0;
    TestCard card;
    EXPECT_FALSE(FromJson(text, card)) << text.substr(0, 40);
    EXPECT_EQ(lines, 1) << text.substr(0, 40);
    // Some of these texts hold a readable Id of 1 before the fault; 7 shows that a failed text
    // fills nothing.
    EXPECT_EQ(card.Id, 7);
  }
  // Thousands of wrong values are no reason to write thousands of lines.
  std::string many = "{\"Steps\": [0";
  for (int i = 0; i < 5000; ++i) many += ",0";
  lines = 0;
  TestCard card;
  FromJson(many + "]}", card);
  EXPECT_LT(lines, 10);
  EXPECT_THAT(logged, HasSubstr("more such fields"));
}

TEST_F(JsonTest, HalfAnEmojiDoesNotCostTheMessage) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"Name": "cut \ud83d"})", "cut \uFFFD"},
      {R"({"Name": "\ude00 \ud83d\ude00 \ud83dx"})", "\uFFFD 😀 \uFFFDx"},
      {R"({"Name": "\\ud83d"})", "\\ud83d"},
      {R"({"Name": "\\\ud83d\n"})", "\\\uFFFD\n"},
  };
  for (const auto& [text, name] : cases) {
    TestCard card;
    EXPECT_TRUE(FromJson(text, card)) << text;
    EXPECT_EQ(card.Name, name);
  }
}

TEST_F(JsonTest, FilesWrittenByHandHaveCommentsAndLines) {
  const JsonDocument document(R"({ // "a": 1
  "link": "http://x /* y */ \"//", /* one
  two */ "list": /*
  three */ [1, 2, ], // last
})",
                              handWrittenJson);
  ASSERT_TRUE(document) << document.Error();
  EXPECT_EQ(document.Root().Find("link")->AsText(), "http://x /* y */ \"//");
  EXPECT_EQ(document.Root().Find("list")->Count(), 2);
  EXPECT_EQ(document.Root().Find("list")->Line(), 4);
  for (const char* broken : {"{} /* open", "{ / }", "/", "// only", "{ \"a\": \"\n\" }"}) {
    EXPECT_FALSE(JsonDocument(broken, handWrittenJson)) << broken;
  }
}

TEST_F(JsonTest, TheRegistryKnowsRecordsAndTheirMarkers) {
  const TypeInfo* card = FindRecord("TestCard");
  ASSERT_TRUE(card);
  EXPECT_EQ(card, &TypeOf<TestCard>());
  EXPECT_EQ(card->flags, uint32_t(Quiet | Immediate));
  EXPECT_EQ(FindRecord("testcard"), nullptr);
  EXPECT_EQ(FindRecord("TestCurrency"), nullptr);
  const std::vector<const TypeInfo*> all = AllRecords();
  EXPECT_NE(std::find(all.begin(), all.end(), card), all.end());
}

TEST_F(JsonTest, AnUndescribedTypeSaysWhatIsMissing) {
  TestCareless careless;
  // A missing description is thrown, unlike a wrong value in the text, which is logged.
  try {
    FromJson(R"({"part": {}})", careless);
    FAIL();
  } catch (const std::logic_error& error) {
    EXPECT_THAT(error.what(), HasSubstr("TestForgotten is not described: REGISTER_RECORD"));
  }
}
}  // namespace
