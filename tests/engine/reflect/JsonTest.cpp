#include "engine/reflect/Json.h"

#include "engine/Log.h"
#include "engine/reflect/Register.h"

namespace {
enum class Currency { None, Credits = 2, Juice };
struct Entry { int Id = 7; };
}
struct Card {
  int Id = 7;
  std::string Name = "none";
};
BOOST_DESCRIBE_STRUCT(Card, (), (Id, Name))
REGISTER_RECORD(Card);

TEST(JsonTest, First) {
  Card card;
  EXPECT_TRUE(FromJson(R"({"Id": 3, "name": "Zip"})", card));
  EXPECT_EQ(ToJson(card), R"({"Id":3,"Name":"Zip"})");
}
