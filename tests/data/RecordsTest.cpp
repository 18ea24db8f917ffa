/*
 * Checks the records that the client shares with the server, without a connection or a world.
 * Records are found by their type name, filled from JSON and written back, which must give the
 * same text. The other tests cover what the records work out for themselves, mostly at the edges:
 * empty lists, negative ids, duplicates and values that fall back to another field.
 */
#include "data/cards/CardPackStyles.h"
#include "engine/reflect/Json.h"
#include "protocol/board/CardData.h"
#include "protocol/collection/CardLevelData.h"
#include "protocol/collection/PlayerCardData.h"
#include "protocol/lobby/GameModeColors.h"
#include "protocol/lobby/MatchInfo.h"

namespace {
/// As the server writes them: every name, in its order.
TEST(Records, TravelAsTheServerWritesThem) {
  // The comparison is by exact text, so a renamed, missing or reordered field fails. Some values
  // are there for their edges: 4294967295 is the largest uint32_t and would not fit a signed
  // field, SuperpowerIds is null where CardIds is an empty list and both must stay as they are,
  // and the timestamp keeps its seven decimals.
  const struct {
    const char* type;
    const char* text;
  } cases[] = {
      {"CardDbRecord",
       R"({"card_template_id":103,"active":true,"name":"Cookie","canonical_name":"Cookie","card_type":1,"card_class":5,"is_legendary":false,"is_discoverable":true,"rating_collection":200,"rating_damage":0,"rating_draw":0,"rating_wtf":100,"cost":1,"health":1,"description":"<b>When you play another Cyber Friend:</b> Gain 1 Coin.","PlayableTrackLevels":[0,2],"AbilityData":[{"Name":"AdjustCoinsAbility","Triggers":[{"trigger":4,"card_class_filter":5,"card_owner_filter":1,"card_type_filter":[1]}]}],"ActivationCost":30,"CreditCost":150,"Tagline":"Accept all?","FlavorText1":"Remembers our names.","FlavorText2":"Crumbles under questioning.","card_level_metadata":{"ProfileTheme":7}})"},
      {"PlayerCardData",
       R"({"CardId":1,"Researched":true,"Activated":true,"Bytes":34,"Level":5,"Unlocks":{"ShaderLevels":[1],"TapEmote":true,"Missions":false}})"},
      {"CardLevelData",
       R"({"Id":1,"Level":1,"BytesRequired":4294967295,"JuiceRequired":0,"ResearchPointsAwarded":5,"CardLevelRewards":{"FriendRewards":[{"Id":51001,"Type":"Tavos","Amount":50,"Data":{"Ids":[3],"FlavorTexts":0,"CardLevelShader":0},"Metadata":{"Description":"Tavo Juice","SubDescription":"A welcome drink.","AssetKeyArt":"LevelRewards[Juice]","AlternativeText":"","IsGrandPrize":false}}],"PowerRewards":[]}})"},
      {"RewardClaim",
       R"({"RewardEntryId":1,"Reward":{"Id":2,"Type":"Card","Amount":1,"Data":{"Ids":[],"FlavorTexts":0,"CardLevelShader":0},"Metadata":{"Description":"","SubDescription":"","AssetKeyArt":"","AlternativeText":"","IsGrandPrize":false}},"RewardResult":{"Id":3,"Type":"","Amount":0,"Data":{"Ids":[],"FlavorTexts":0,"CardLevelShader":0},"Metadata":{"Description":"","SubDescription":"","AssetKeyArt":"","AlternativeText":"","IsGrandPrize":false}},"ItemId":4})"},
      {"DeckModel",
       R"({"Id":101,"Name":"Good Deck","Description":"","CardIds":[176,1],"SuperpowerIds":[75],"ProfessionalId":3,"Metadata":{"IsFavorite":true,"DeckCosmetics":[{"CosmeticId":822,"CardId":82}]},"IsValid":true,"DeckType":1,"PlayerId":1,"Unlocked":true,"Timestamp":"2026-12-20T19:42:00.0000000Z","InvalidReason":""})"},
      {"DeckModel",
       R"({"Id":102,"Name":"","Description":"","CardIds":[],"SuperpowerIds":null,"ProfessionalId":3,"Metadata":{"IsFavorite":false,"DeckCosmetics":[]},"IsValid":false,"DeckType":0,"PlayerId":1,"Unlocked":true,"Timestamp":"2026-12-20T19:42:00.0000000Z","InvalidReason":""})"},
      {"GetDeckRequest", R"({"PlayerId":1,"DeckId":2,"DeckType":1})"},
      {"MatchInfo",
       R"({"id":"m1","names":["Ada","Bo"],"ProIds":[3,4],"scores":[1,0],"spectator_count":2,"map_name":"Attic","DisplayName":"","GameType":2,"GameMode":1,"Ranked":true,"ScenarioId":0})"},
      {"FtueRecord",
       R"({"ID":"coins","Title":"Coins","Slides":[{"AssetKey":"FtueSlides/1","Text":"Shiny."}]})"},
  };
  for (const auto& each : cases) {
    const TypeInfo* type = FindRecord(each.type);
    // Asserted and not just expected, because the type is dereferenced right below.
    ASSERT_TRUE(type) << each.type;
    // The record's type is known only at run time, so it is held as void and freed by the function
    // that belongs to the type.
    const std::unique_ptr<void, void (*)(void*)> record(type->make(), type->free);
    EXPECT_TRUE(ReadJson(each.text, *type, record.get()));
    JsonWriter json;
    WriteJson(json, *type, record.get());
    EXPECT_EQ(json.TakeText(), each.text);
  }
}

TEST(Records, CardsInAMatchStartFromTheirCatalogueEntry) {
  CardData card;
  // The health is 0 and no current cost is given, so both have to come from the catalogue entry
  // inside: cost 4 and health 6.
  ASSERT_TRUE(FromJson(R"({"id":7,"owner_id":1,"current_health":0,
      "card_db_record":{"card_template_id":9,"canonical_name":"Ray","cost":4,"health":6},
      "card_slot":{"id":12,"location_type":4,"location_index":3,"track_id":2},
      "InteractionState":{"IsPlayable":true},"Cosmetic":null,"CardFXLevel":2})",
                       card));
  EXPECT_EQ(card.GetCurrentCoinCost(), 4);
  EXPECT_EQ(card.current_cost, 4);
  EXPECT_EQ(card.GetCurrentHealth(), 6);
  // From here on the card has a health of its own, which goes before the catalogue's 6.
  card.current_health = 2;
  EXPECT_EQ(card.GetCurrentHealth(), 2);
  EXPECT_EQ(
      card.ToString(),
      "cardData (id: 7, cardDbRecord (id: 9, name: Ray), cardSlotData (id: 12, loc: InTrack, row: "
      "TrackLevelMezzanine, col: 2), owner: P1, hp: 2)");
  EXPECT_FALSE(card.IsHidden());
  // A template id of -1 is how a card is known to be face down for this client.
  card.card_db_record.card_template_id = -1;
  EXPECT_TRUE(card.IsHidden());
}

TEST(Records, SmallAnswers) {
  // Without an asset name only the folder is left.
  EXPECT_EQ(CardDbRecord().GetSpriteAssetPath(), "CardSprites/");
  // The highest level counts wherever it stands in the list, but never less than 0, so negative
  // entries give 0 and 2, 5, 3 gives 5.
  EXPECT_EQ((CardUnlocks{{-3, -1}}.GetShaderLevel()), 0);
  EXPECT_EQ((CardUnlocks{{2, 5, 3}}.GetShaderLevel()), 5);

  // The first list is for friends and the second for powers. Superpowers have no list and get an
  // empty result.
  const CardLevelRewards rewards{{{.Id = 1}}, {{.Id = 2}, {.Id = 3}}};
  EXPECT_EQ(rewards.GetRewards(CardType::Friend).size(), 1u);
  EXPECT_EQ(rewards.GetRewards(CardType::Power).size(), 2u);
  EXPECT_TRUE(rewards.GetRewards(CardType::Superpower).empty());

  // Channels from 0 to 255 become shares of 1, so 51 / 255 is 0.2. Alpha is not part of the record
  // and is 1.
  EXPECT_EQ((GameModeColors{{}, {255, 0, 51}}.GetModeBGColor()), (Color{1, 0, 0.2f, 1}));
  EXPECT_EQ(GameModeColors().GetModeTextColor(), (Color{0, 0, 0, 1}));

  MatchInfo match;
  // Only exactly one name means waiting: a match without names has no first player either.
  EXPECT_FALSE(match.WaitingForSecondPlayer());
  match.names = {"Ada"};
  EXPECT_TRUE(match.WaitingForSecondPlayer());
  match.names = {"Ada", "Bo"};
  EXPECT_FALSE(match.WaitingForSecondPlayer());

  // Two styles share location 4, and the first one wins.
  const CardPackStyles styles{{{.JourneyLocationId = -1, .PackAssetKey = "Nowhere"},
                               {.JourneyLocationId = 4, .PackAssetKey = "Docks"},
                               {.JourneyLocationId = 4, .PackAssetKey = "Docks again"}}};
  EXPECT_EQ(styles.GetStyle(4)->PackAssetKey, "Docks");
  // As an unsigned number -1 is 4294967295, and a plain comparison with the stored -1 would
  // convert that to the same value. Such a style must still not be found.
  EXPECT_EQ(styles.GetStyle(uint32_t(-1)), nullptr);
}
}  // namespace
