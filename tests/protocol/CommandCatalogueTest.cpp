/*
 * Holds the protocol's record types against three demands: their JSON must read back to the same
 * text, their fields must match the list in WireNames.txt, and their markers must sit on exactly
 * the commands named here. Everything goes through TypeInfo, so no record is named as a C++ type.
 * The first test takes its records from the catalogue and covers a new one without further work.
 * The other two start from written names, so a record that appears in neither the file nor the
 * marker lists isn't checked by them.
 */
#include <fstream>
#include <set>
#include <sstream>

#include "engine/Log.h"
#include "protocol/CommandConverter.h"
#include "tests/protocol/FilledRecord.h"

namespace {
/// Materials are made from what a template says and can't be written back.
bool HoldsMaterial(const TypeInfo& type) {
  // Looks at the type's own fields and doesn't descend into nested records. A custom field counts
  // when it has no function to write it.
  return std::ranges::any_of(type.fields, [](const FieldInfo& field) {
    return field.Type().kind == TypeInfo::Kind::Custom && !field.Type().write;
  });
}

/// Those of other tests are left out, and those that templates alone have: with references, calls
/// or materials.
std::vector<const TypeInfo*> RecordsOfTheGame() {
  // A list of its own, so that erasing from it leaves the catalogue as it is.
  std::vector<const TypeInfo*> records = AllRecords();
  std::erase_if(records, [](const TypeInfo* type) {
    // The prefix alone decides, so a record of the game whose name began with Test would drop out
    // of the JSON test as well.
    return type->name.starts_with("Test") || type->HasLinks() || HoldsMaterial(*type);
  });
  return records;
}

std::string JsonOf(const TypeInfo& type, const void* record) {
  JsonWriter json;
  WriteJson(json, type, record);
  return json.TakeText();
}

std::set<std::string> Words(const char* text) {
  std::istringstream words(text);
  // Splits at any whitespace, so line breaks and indentation in the lists below mean nothing. The
  // result is a set: a name written twice counts once, and the order is free.
  return {std::istream_iterator<std::string>(words), {}};
}

TEST(CommandCatalogue, EveryRecordSurvivesItsJson) {
  std::vector<std::string> faults;
  // Collects log lines of every level, so a record whose text comes out right still fails the test
  // if reading or writing it logged something.
  SetLogSink([&](LogLevel, std::string_view line) { faults.emplace_back(line); });
  for (const TypeInfo* type : RecordsOfTheGame()) {
    // A pointer to void can't destroy what it holds, so the type's own free function goes along as
    // the deleter.
    const std::shared_ptr<void> sent(type->make(), type->free), received(type->make(), type->free);
    RecordFiller().Fill(*type, sent.get());
    const std::string text = JsonOf(*type, sent.get());
    EXPECT_TRUE(ReadJson(text, *type, received.get())) << text;
    // Compares the two texts, as there is no general way here to compare two records known only by
    // their TypeInfo.
    EXPECT_EQ(JsonOf(*type, received.get()), text) << type->name;
  }
  // The sink refers to the local list and must be gone before the function ends. The loop uses
  // EXPECT for that reason too: an ASSERT would return early and leave the sink behind.
  SetLogSink({});
  EXPECT_THAT(faults, testing::IsEmpty());
}

/// The fields of the records that the server has known from the beginning.
std::map<std::string, std::vector<std::string>> WireNames() {
  std::ifstream file(SOURCE_DIR "/tests/protocol/WireNames.txt");
  std::map<std::string, std::vector<std::string>> expected;
  // Points at the list of the record named last. It lives outside the loop over lines, so a
  // record's fields may run on over several lines, and map entries keep their address when others
  // are added.
  std::vector<std::string>* names = nullptr;
  for (std::string line; std::getline(file, line);) {
    // Skips a line only when # is its very first character; after a space, or further along the
    // line, it is read as part of a word.
    if (line.starts_with('#')) continue;
    std::istringstream words(line);
    for (std::string word; words >> word;) {
      // A word with a colon at its end opens a record, and the words after it are its fields: "A:
      // x y" followed by a line "z" gives A the fields x, y and z. The first word in the file must
      // therefore be a record. A name that comes up again adds to its earlier list.
      if (word.ends_with(':')) {
        word.pop_back();
        names = &expected[word];
      } else {
        names->push_back(word);
      }
    }
  }
  return expected;
}

TEST(CommandCatalogue, FieldsHaveTheNamesThatTheServerKnows) {
  const auto expected = WireNames();
  // A file that can't be opened gives an empty map, and the loop below would then pass without
  // having compared anything.
  EXPECT_GT(expected.size(), 200u);
  for (const auto& [record, fields] : expected) {
    const TypeInfo* type = FindRecord(record);
    // Has to be an ASSERT, since the type is dereferenced right after. The first unknown record
    // therefore ends the whole test.
    ASSERT_TRUE(type) << record;
    std::vector<std::string> own;
    for (const FieldInfo& field : type->fields) own.emplace_back(field.name);
    // Order and number count as well as spelling. A field that is added to a listed record, or
    // moved within it, needs the same change in the file.
    EXPECT_EQ(own, fields) << record;
  }
}

TEST(CommandCatalogue, MarkersStandWhereTheyBelong) {
  // Each row is exact in both directions: a listed command must carry the marker, and a known one
  // that isn't listed must not. HeartbeatResponse stands in the rows for IsImmediate, DoNotLog and
  // IgnoredByCommandSession, so it must have these three flags and lack the other three. Whoever
  // changes a marker on a known record has to change its row too.
  const struct {
    CommandMarker marker;
    std::set<std::string> commands;
  } markers[] = {
      {IsImmediate, Words(R"(
          AcceptFriendRequestResponseV2 ActivateCardResponse AppleAuthRevokeTokenResponse
          CancelFriendRequestResponseV2 CarouselInfoResponse CentralCircuitCollectResponseV3
          CentralCircuitStatusResponseV3 CheckPlayerMilestonesResponse ClaimDailyDripResponse
          ClaimEventMissionResponse ClaimMissionResponse ClaimRewardsResponse
          CompleteTutorialResponseV4 CreateDeckResponse DailyChallengesDetailsRes
          DatabaseInitializationResponse DeclineFriendRequestResponseV2 DeleteDeckResponse
          DeleteScenarioResponse DuplicateDeckResponse EnterPvpChallengeResponse
          EquipEmoteResponse EquipGlobalCosmeticResponse GetActiveEventMissionsResponse
          GetActiveMissionsResponse GetActivePvpChallengesResponse GetActiveThemesResponse
          GetAllCardCosmeticsResponse GetAllScenarioMetadataResponse GetArcadeMachinesResponse
          GetCalculatedCurrencyExchangeResponse GetClientCardsResponse GetClientRanksResponse
          GetContactsDataResponseV2 GetCurrencyExchangeResponse GetCurrencyUnlockFeaturesResponse
          GetCutscenesResponse GetDailyDripResponse GetDashboardArticlesResponse GetDeckResponse
          GetDeckValidityResponse GetEmotesResponse GetFeatureLeversResponse
          GetFeatureUnlocksResponse GetFeedArticlesResponse GetFtueRecordsResponse
          GetGameTipsResponse GetJourneyDataResponse GetLeaderboardsResponse
          GetPendingContactsDataResponseV2 GetPlayerDecksResponse GetPlayerLeaderboardResponse
          GetPlayerMilestonesResponse GetPlayerRankAndScoreResponse GetPlayerStatsResponse
          GetPlayerThemesResponse GetPlayerTitlesResponse GetPlayerTutorialStateResponseV4
          GetProfessionalDatabaseResponse GetResourceOffersResponse GetRewardEntryResponse
          GetRewardsResponse GetScenarioDataResponse GetScenarioOptionsResponse
          GetShopInventoryCardsResponse GetShopInventoryCosmeticsResponse
          GetShopInventoryEmotesResponse GetShopInventoryResponse
          GetSuggestedContactsDataResponseV2 GetTopLeaderboardResponse GetTrainingConfigResponse
          HeartbeatResponse IncrementCardLevelResponse IncrementCardLevelWithCreditsResponse
          LogMetricGaugeResponse MatchGameModesResponse PlayerBalanceResponse
          PlayerCardListResponse PlayerConvertAnonymousResponse PlayerSetVisibilityResponse
          PurchaseCalculatedCurrencyExchangeResponse PurchaseCosmeticResponse
          PurchaseCurrencyExchangeResponse PurchaseResourceOfferResponse
          PurchaseShopContentCardCosmeticsResponse PurchaseShopContentCardLevelResponse
          PurchaseShopContentCardPackResponse PurchaseShopContentEmotesResponse
          PurchaseShopContentResponse RateLimitResponse RecordNodeCompletedResponse
          RecordPvpChallengeProgressResponse RefreshCardLevelShopResponse
          RefreshDailyMissionsResponse RefreshWeeklyMissionsResponse RemoveEmoteResponse
          ResetPvpChallengeResponse SaveScenarioDataResponse SendFriendRequestResponseV2
          SessionStartResponse SetFavoriteDeckResponse SetPlayerThemeResponse
          SetPlayerTitleResponse SkipTutorialResponseV4 SubmitCreatorCodeResponse
          TrackArticleResponse UnfriendResponseV2 UpdateDeckResponse ByteZoneOpened
          CardSlotEnergized ChangeSceneCommand ContactUpdateUserMessage DeckCardsModified
          DirectPopupCommandV2 EquipDeckCosmetic FlyCurrencyToBank GetTrainingConfigRequest
          HideAllCurrencyWidgets HideGoogleAuthTokenSubmission MatchInvitationUserMessage
          NetworkReachabilityPopUpClosed OverrideCurrencyWidgetPurchasableState PlayEmoteCommandV2
          PlayProTapEmoteCommand PlayTapEmoteCommand PlayerLogOut
          ReceivedMatchInvitationUserMessage RequestFailedCommand SetPlayerFavoritesRequest
          SetPlayerTurnTimerCommand ShowGoogleAuthTokenSubmission SpeechBubbleLineCommand
          ToggleCurrencyWidget ToggleCurrencyWidgetAboveUI ToggleResearchRoadTopNavWidget
          ToggleWidgetAboveUI UnequipDeckCosmetic)")},
      {QueuedForInGameReconnect, Words(R"(
          GameModeSelectedCommand MapSelectedCommand SelectProfessionalCommand
          TeamBuilderDeckSelectedCommand
          MatchQuitCommand MoveCardCommand PassTurnCommand SelectCardCommand SelectSlotCommand)")},
      {DoesNotTriggerConnectionWarning, Words(R"(
          LogMetricGaugeRequest GetDeckValidityRequest GetPlayerRankAndScoreRequest
          TrackArticleRequest GetPlayableCardSlotsCommand GetAffectedCardSlotsCommand
          GetTargetedLocationCardSlotsCommand LobbyUpdateRequest SessionStartRequest
          HeartbeatRequest)")},
      {DoNotLog, Words(R"(
          LogMetricGaugeRequest LogMetricGaugeResponse LobbyUpdateRequest LobbyUpdateResponse
          HeartbeatRequest HeartbeatResponse)")},
      {IgnoredByCommandSession, Words(R"(
          LogMetricGaugeRequest LogMetricGaugeResponse InGameSpectatorUpdateCommand
          LobbyUpdateRequest LobbyUpdateResponse MatchGetOptionsRequest MatchGetOptionsResponse
          HeartbeatRequest HeartbeatResponse)")},
      {PreloadMatchScene, Words(R"(
          MatchPlayRankedRequest MatchPlayTeamBuilderRequest MatchPlayPracticeRequest
          MatchPlayDailyChallengeRequest MatchPlayJourneyRequest MatchPlayPvpChallengeRequest
          CentralCircuitPlayRequest MatchJoinRequest MatchInvitationUserMessage)")},
  };
  // Events that never leave the client, and the answers to the developers' scenario editor.
  const std::set<std::string> mayBeMissing = Words(R"(
      ByteZoneOpened DeckCardsModified EquipDeckCosmetic UnequipDeckCosmetic
      HideGoogleAuthTokenSubmission ShowGoogleAuthTokenSubmission NetworkReachabilityPopUpClosed
      DeleteScenarioResponse GetAllScenarioMetadataResponse GetScenarioDataResponse
      GetScenarioOptionsResponse SaveScenarioDataResponse)");
  // Records that came later needn't be listed.
  std::set<std::string> known;
  for (const auto& [record, fields] : WireNames()) known.insert(record);
  // Joins in the names from all rows, so a command that the file doesn't mention is still checked,
  // and against every marker, not just the one it is listed under.
  for (const auto& [marker, commands] : markers) known.insert(commands.begin(), commands.end());
  for (const std::string& name : known) {
    // Commands are made from them.
    if (name == "IImmediateCommand" || name == "VersionedResponse") continue;
    const TypeInfo* type = FindRecord(name);
    // Absence is permitted for these names but not demanded; if such a record does exist, its
    // markers are checked like those of the others. An EXPECT lets the loop go on, so one run
    // reports all missing names.
    EXPECT_TRUE(type || mayBeMissing.contains(name)) << name << " is missing";
    for (const auto& [marker, commands] : markers) {
      // The null check is needed because the loop also gets here for missing records. A marker is
      // a bit in flags, so the masked value is turned into a bool before it is compared with the
      // membership in the list.
      if (type) EXPECT_EQ((type->flags & marker) != 0, commands.contains(name)) << name << marker;
    }
  }
}
}  // namespace
