/*
 * Runs a real GameServer and talks with it through its WebSocket, its web pages and, for bare
 * handshakes, a raw socket. The fixture signs a user in, starts the server on the test's folder
 * and opens the socket. Messages wait until a test delivers them: Ask forgets the earlier answers,
 * sends one request and delivers until something has come. Tests that need a player call
 * StartSession first. Calling Start again replaces the server and keeps the folder, which is how
 * tests see what has been saved.
 */
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>
#include <fstream>

#include "engine/device/Files.h"
#include "engine/net/Http.h"
#include "engine/net/WebSocket.h"
#include "engine/reflect/Register.h"
#include "protocol/match/Turns.h"
#include "server/Balances.h"
#include "server/GameServer.h"
#include "server/People.h"
#include "server/Service.h"
#include "server/WebPages.h"
#include "tests/core/GameTest.h"

// Stands in for the system's. Really taking all file descriptors away would stop the sanitizers,
// which need some of their own.
static std::atomic<int> acceptsToFail = 0;
// A definition in the program is bound before the one in the C library, so the server's calls end
// up here. With nothing left to fail they go on to accept4, which with flags 0 does what accept
// does.
extern "C" int accept(int listener, sockaddr* address, socklen_t* length) {
  if (acceptsToFail == 0) return accept4(listener, address, length, 0);
  // The server accepts on another thread while the test waits in Knock, hence the atomic count.
  --acceptsToFail;
  errno = EMFILE;
  return -1;
}

namespace {
namespace json = boost::json;
using server::GameServer;
using testing::ElementsAre;

// Has to be described and registered, so that the server can find the record by its name and read
// InMatch from JSON.
struct TestBreakdownRequest : ICommand {
  bool InMatch = false;
};
BOOST_DESCRIBE_STRUCT(TestBreakdownRequest, (ICommand), (InMatch))
REGISTER_RECORD(TestBreakdownRequest);
// Leaves something behind of each kind before it throws: a changed balance, a message to the
// player and, with InMatch, a command played in the match. The test expects the first two to
// vanish and the third to be heard.
void BreakDown(server::Player& player, const TestBreakdownRequest& request) {
  server::Earn(player, Currency::Premium, -100);
  player.Send("PlayerBalanceResponse", *player.Find("PlayerBalanceResponse", "Premium"));
  if (request.InMatch) player.Play(SetRoundNumCommand{.value = 7});
  throw std::runtime_error("the machine is empty");
}
const server::Service breakdown{BreakDown};

/// Talks with the server as a client would, word by word.
class GameServerTest : public GameTest {
 protected:
  // The secret lies beside the content folder and not in it, so tests can tell whether a path
  // leads out. The user has to be signed in before any StartSession, which reads his id.
  GameServerTest() {
    std::ofstream(folder.path / "secret") << "not for you";
    std::filesystem::create_directory(folder.path / "content");
    std::ofstream(folder.path / "content/cards 1.txt") << "0123456789";
    Await(device.identity->SignInAnonymously());
    Start();
  }
  // Also restarts in the middle of a test. The folder and the signed-in user stay, the session
  // doesn't, so StartSession has to follow. ASSERT_TRUE works only in a function that returns
  // void, which a constructor can't offer.
  void Start(bool newcomers = false) {
    // The old server must be gone before the new one reads the same state. The assignment alone
    // would build the second while the first still runs.
    server.reset();
    server = std::make_unique<GameServer>(GameServer::Options{.content = folder.path / "content",
                                                              .state = folder.path / "players",
                                                              .newcomers = newcomers});
    std::string error;
    socket = WebSocket::Create(server->Url() + "/connect", error);
    socket->OnMessage([this](std::string_view text) {
      const json::object message = json::parse(text).as_object();
      // A newcomer's first match comes unasked.
      const json::value* syncId = message.if_contains("syncId");
      // A syncId other than 0 marks a command of a match, which is only counted. A message with 0
      // or without one is taken for an answer.
      if (syncId && *syncId != 0) {
        ++played;
      } else {
        answers.push_back(message);
      }
    });
    socket->Open();
    ASSERT_TRUE(WaitUntil([this] { return socket->GetState() == WebSocket::State::Open; }));
  }
  /// Gives the refusal, or has gone to the menu.
  std::string StartSession(const std::string& token) {
    const json::object answer =
        Ask("SessionStartRequest", {{"Uid", device.identity->CurrentUser()->id}, {"Token", token}});
    const std::string error = answer.at("Error").as_string().c_str();
    if (error.empty()) {
      // Ask has left the session's answer in the list, so a size of 2 means that one more message
      // has come. The comma delivers first and counts then.
      EXPECT_TRUE(WaitUntil([this] { return socket->DeliverMessages(), answers.size() == 2; }));
      EXPECT_EQ(answers.back().at("command_type"), "ChangeSceneCommand");
    }
    return error;
  }
  std::string StartSession() {
    return StartSession(
        Await(device.identity->Token(device.identity->CurrentUser(), true)).Value());
  }
  /// The data of the first answer.
  json::object Ask(const char* request, json::object fields = {}) {
    // Drops what was delivered earlier, so that answers[0] belongs to this request.
    answers.clear();
    socket->Send(json::serialize(
        json::object{{"command_type", request}, {"command_data", std::move(fields)}}));
    EXPECT_TRUE(WaitUntil([this] {
      socket->DeliverMessages();
      return !answers.empty();
    })) << request;
    // After a timeout the caller gets an empty object. Its at() then throws and fails the test,
    // where answers[0] would read past the end.
    return answers.empty() ? json::object() : answers[0].at("command_data").as_object();
  }

  std::unique_ptr<GameServer> server;
  // Declared after the server, so it is destroyed before it.
  std::unique_ptr<WebSocket> socket;
  std::vector<json::object> answers;
  // Neither Ask nor Start sets it back, so it counts through the whole test.
  int played = 0;  // of a match
};

TEST_F(GameServerTest, LetsInWhoIsWhoHeSays) {
  constexpr const char* refusal = "The city doesn't know this sign-in.";
  // A refusal must leave the connection usable: all three attempts go over the same socket, and
  // the last one succeeds.
  EXPECT_EQ(StartSession("made up"), refusal);
  const std::string token =
      Await(device.identity->Token(device.identity->CurrentUser(), true)).Value();
  // The token is a real one, but for the id without the suffix. Sharing the beginning of an id
  // isn't enough.
  const json::object second{{"Uid", device.identity->CurrentUser()->id + "_EDITOR1"},
                            {"Token", token}};
  EXPECT_EQ(Ask("SessionStartRequest", second).at("Error"), refusal);
  EXPECT_EQ(StartSession(), "");
}

TEST_F(GameServerTest, AnswersFromTheData) {
  StartSession();
  EXPECT_EQ(Ask("PlayerBalanceRequest", {{"Currency", "Premium"}}).at("Balance"), 1480);
  EXPECT_EQ(Ask("GetScenarioDataRequest", {{"ScenarioID", 1001}}).at("ScenarioData").at("Name"),
            "Nobody Gets Up");
  // The moment depends on when the test runs, so only the length of its text is checked.
  EXPECT_EQ(Ask("DailyChallengesDetailsReq").at("NextReset").as_string().size(), 28u);
  EXPECT_EQ(Ask("NoSuchRequest").at("CommandType"), "NoSuchRequest");
  const std::string first = json::serialize(Ask("RefreshDailyMissionsRequest"));
  EXPECT_NE(json::serialize(Ask("RefreshDailyMissionsRequest")), first);

  // Makes chosen requests go wrong. Error keeps the request's own kind of answer and fills in its
  // error, a text for decks and a Result of 1 for cutscenes. Failure gives the general answer that
  // names the failed CommandType.
  server->replies = {{"GetPlayerDecksRequest", GameServer::Reply::Error},
                     {"GetCutscenesRequest", GameServer::Reply::Error},
                     {"GetEmotesRequest", GameServer::Reply::Failure}};
  EXPECT_NE(Ask("GetPlayerDecksRequest").at("Error"), "");
  EXPECT_EQ(Ask("GetCutscenesRequest").at("Result").at("Result"), 1);
  EXPECT_EQ(Ask("GetEmotesRequest").at("CommandType"), "GetEmotesRequest");
}

TEST_F(GameServerTest, AnswersTheWholeStartAtOnce) {
  StartSession();
  const char* requests[] = {"GetArcadeMachinesRequest",
                            "GetClientCardsRequest",
                            "PlayerCardListRequest",
                            "CentralCircuitStatusRequestV3",
                            "GetAllCardCosmeticsRequest",
                            "GetCurrencyExchangeRequest",
                            "GetResourceOffersRequest",
                            "PlayerBalanceRequest",
                            "GetCutscenesRequest",
                            "DailyChallengesDetailsReq",
                            "GetDailyDripRequest",
                            "GetPlayerDecksRequest",
                            "GetEmotesRequest",
                            "GetActiveEventMissionsRequest",
                            "GetFeatureLeversRequest",
                            "GetFtueRecordsRequest",
                            "MatchGameModesRequest",
                            "CarouselInfoRequest",
                            "GetGameTipsRequest",
                            "GetJourneyDataRequest",
                            "GetLeaderboardsRequest",
                            "CheckPlayerMilestonesRequest",
                            "GetActiveMissionsRequest",
                            "GetFeedArticlesRequest",
                            "GetDashboardArticlesRequest",
                            "GetPlayerStatsRequest",
                            "GetFeatureUnlocksRequest",
                            "GetTrainingConfigRequest",
                            "GetCurrencyUnlockFeaturesRequest",
                            "GetActiveThemesRequest",
                            "GetPlayerThemesRequest",
                            "GetPlayerTitlesRequest",
                            "GetProfessionalDatabaseRequest",
                            "GetActivePvpChallengesRequest",
                            "GetClientRanksRequest",
                            "GetRewardsRequest",
                            "GetPlayerTutorialStateRequestV4",
                            "GetShopInventoryCardsRequest",
                            "GetShopInventoryCosmeticsRequest",
                            "GetShopInventoryEmotesRequest"};
  json::array batch;
  for (const char* each : requests) {
    // PlayerBalanceRequest needs a currency. It goes along with all the others too, and they have
    // to be answered all the same.
    batch.push_back({{"command_type", each}, {"command_data", {{"Currency", "Tavo"}}}});
  }
  const json::object answer = Ask("DatabaseInitializationRequest", {{"RequestBatch", batch}});
  const json::array& given = answer.at("ResponseBatch").as_array();
  // The loop uses one index for both lists, so it must not begin when their lengths differ.
  ASSERT_EQ(given.size(), std::size(requests));
  for (size_t i = 0; i < given.size(); ++i) {
    // Each entry of the batch is a string holding a whole message, so it is parsed a second time.
    const json::value one = json::parse(given[i].as_string());
    EXPECT_NE(one.at("command_type"), "RequestFailedCommand") << requests[i];
    EXPECT_TRUE(one.at("command_data").is_object()) << requests[i];
  }
}

TEST_F(GameServerTest, AServiceThatFailsHasDoneNothingAndTheRestIsAnswered) {
  StartSession();
  json::array batch;
  // The failing request comes first, so that the second shows whether the batch goes on after an
  // exception.
  for (const char* each : {"TestBreakdownRequest", "GetGameTipsRequest"}) {
    batch.push_back({{"command_type", each}, {"command_data", json::object()}});
  }
  const json::object answer = Ask("DatabaseInitializationRequest", {{"RequestBatch", batch}});
  const json::array& given = answer.at("ResponseBatch").as_array();
  ASSERT_EQ(given.size(), 2u);
  EXPECT_EQ(json::parse(given[0].as_string()).at("command_type"), "RequestFailedCommand");
  EXPECT_EQ(json::parse(given[1].as_string()).at("command_type"), "GetGameTipsResponse");
  // Had the balance that BreakDown sends gone out, it would be the first answer and the failure
  // wouldn't be looked at here.
  EXPECT_EQ(Ask("TestBreakdownRequest", {{"InMatch", true}}).at("CommandType"),
            "TestBreakdownRequest");
  // The breakdown in the batch had InMatch false, so this command is the whole count. Ask stops
  // delivering once the failure is there, so the command must have come by then.
  EXPECT_EQ(played, 1) << "what has happened in a match, everybody in it hears";
  // Two breakdowns have taken 100 each. Had they not been undone, 1480 - 200 = 1280 would be left.
  EXPECT_EQ(Ask("PlayerBalanceRequest", {{"Currency", "Premium"}}).at("Balance"), 1480);
}

TEST_F(GameServerTest, KeepsPlayersWhenToldTo) {
  StartSession();
  server->LatestPlayer()->Set("GetPlayerTitlesResponse", {{"Titles", {"Night Owl"}}});
  // Balances are kept for each currency apart. The last argument chooses Token, so Premium must
  // still be 1480 after the restart.
  server->LatestPlayer()->Set("PlayerBalanceResponse", {{"Balance", 5}}, "Token");
  Ask("GetPlayerTitlesRequest");
  const json::value reset = Ask("DailyChallengesDetailsReq").at("NextReset");
  // The new server knows the title and the 5 from the saved state alone, as no request has given
  // them.
  Start();
  StartSession();
  EXPECT_EQ(Ask("GetPlayerTitlesRequest").at("Titles").at(0), "Night Owl");
  EXPECT_EQ(Ask("PlayerBalanceRequest", {{"Currency", "Token"}}).at("Balance"), 5);
  EXPECT_EQ(Ask("PlayerBalanceRequest", {{"Currency", "Premium"}}).at("Balance"), 1480);
  EXPECT_EQ(Ask("DailyChallengesDetailsReq").at("NextReset"), reset);
  // With newcomers the same user, whom the saved state knows, is expected to begin from nothing.
  Start(true);
  StartSession();
  EXPECT_EQ(Ask("GetPlayerTutorialStateRequestV4").at("Completed"), false);
  // The shop has levels for his cards, and none yet that he could activate.
  const json::object offers = Ask("GetShopInventoryCardsRequest");
  EXPECT_EQ(offers.at("FeaturedCardsLevelUp").at(0).at("LevelOffer"), 2);
  EXPECT_EQ(offers.at("FeaturedCardsActivate").at(0).at("CardId"), 0);
  // Nothing is earned yet.
  const json::object missions = Ask("GetActiveMissionsRequest").at("Missions").as_object();
  EXPECT_EQ(missions.at("Daily").at(0).at("Progress"), 0);
  const json::object road = Ask("CheckPlayerMilestonesRequest");
  EXPECT_EQ(road.at("AllMilestones").at_pointer("/3/Rewards/ResearchPacks/0/AllContentsOwned"),
            false);
  const json::object emotes = Ask("GetEmotesRequest").at("Emotes").as_object();
  EXPECT_EQ(emotes.at("5").at("Owned"), false);
  EXPECT_EQ(emotes.at("1").at("Owned"), true) << "but he can say hello";
}

TEST_F(GameServerTest, AFileOfPlayersThatItCantReadIsPutAsideAndNotWrittenOver) {
  int number = 0;
  // The first two are the same JSON broken off in the middle, the third is complete but has
  // Version 99. Each needs a number of its own, aside-1 to aside-3, or a later file would replace
  // an earlier one.
  for (const char* file : {R"({"Began": 1, "Players": {)", R"({"Began": 1, "Players": {)",
                           R"({"Version": 99, "Began": 1, "Players": {}})"}) {
    // From the second round on, the previous server still runs here and goes only in Start. If it
    // saved after this line, the file put aside would differ from what was written.
    std::ofstream(folder.path / "players") << file;
    Start();
    StartSession();
    // Changes something worth saving, so that the check below would notice a save that went into
    // the file put aside.
    Ask("SetSelectedDeckRequest", {{"DeckId", 102}, {"DeckType", 0}});
    const std::string aside = fmt::format("players.aside-{}", ++number);
    EXPECT_EQ(ReadWholeFile(folder.path / aside), file);
    EXPECT_EQ(Logged(aside), 1);
  }
}

TEST_F(GameServerTest, ADamagedEntryFailsItsRequestsAlone) {
  StartSession();
  // Damage in three forms: a number in place of the whole object, a text where a list belongs, and
  // null. The card shop needs this entry and has to fail each time; the balance doesn't.
  for (const json::value& damaged :
       {json::value(7), json::value{{"Cards", "none"}}, json::value{{"Cards", nullptr}}}) {
    server->LatestPlayer()->Set("GetClientCardsResponse", damaged);
    EXPECT_EQ(Ask("GetShopInventoryCardsRequest").at("CommandType"),
              "GetShopInventoryCardsRequest");
  }
  EXPECT_EQ(Ask("PlayerBalanceRequest", {{"Currency", "Premium"}}).at("Balance"), 1480);
}

TEST_F(GameServerTest, ABatchHasItsLimits) {
  StartSession();
  const json::value inner{{"command_type", "DatabaseInitializationRequest"},
                          {"command_data", {{"RequestBatch", json::array()}}}};
  // The parentheses matter: array(1, inner) is a list with one copy of inner. Only the inner batch
  // fails, and the outer one still answers with its list.
  const json::object nested =
      Ask("DatabaseInitializationRequest", {{"RequestBatch", json::array(1, inner)}});
  EXPECT_EQ(json::parse(nested.at("ResponseBatch").at(0).as_string()).at("command_type"),
            "RequestFailedCommand");
  // Here the whole request fails and there is no ResponseBatch. The limit lies somewhere between
  // the 40 requests that the start sends at once, which pass, and these 500.
  EXPECT_EQ(Ask("DatabaseInitializationRequest", {{"RequestBatch", json::array(500, inner)}})
                .at("CommandType"),
            "DatabaseInitializationRequest");
}

/// The first line of the answer to a wish for a WebSocket.
std::string Knock(uint16_t port, const std::string& moreHeaders) {
  const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
  const sockaddr_in address{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}};
  // Without a limit a silent server would hold the test in recv for good. After it the answer
  // stays empty or short, and the caller's comparison fails.
  const timeval longest{patience.count(), 0};
  setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &longest, sizeof(longest));
  connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
  // The last line break ends the headers, so moreHeaders must be empty or consist of whole lines,
  // each with its own \r\n.
  const std::string request =
      "GET /connect HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: upgrade\r\n"
      "Sec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\nSec-WebSocket-Version: 13\r\n" +
      moreHeaders + "\r\n";
  // If the server has closed already, MSG_NOSIGNAL turns the SIGPIPE that would end the test
  // program into an error.
  send(socket, request.data(), request.size(), MSG_NOSIGNAL);
  // "HTTP/1.1 101" has 12 characters: 8 for the version, a blank and 3 for the status. The 13th
  // byte stays 0 and ends the string.
  char answer[13] = {};
  // TCP may hand over the 12 bytes in pieces; MSG_WAITALL collects them.
  recv(socket, answer, 12, MSG_WAITALL);
  close(socket);
  return answer;
}

TEST_F(GameServerTest, WhoeverIsNewIsNobodyElse) {
  // The reference is used again after 130 more players have been added, so adding must not move
  // those who are there.
  const server::Player& first = server->GetPlayer("0");
  const size_t people = server::Others(first).size();
  for (int number = 1; number <= 130; ++number) server->GetPlayer(std::to_string(number));
  // If two of the new ones passed for the same person, the sum would fall short.
  EXPECT_EQ(server::Others(first).size(), people + 130);
}

TEST_F(GameServerTest, LetsInNoWebPage) {
  // 101 agrees to switch to WebSocket. Browsers send an Origin with such a handshake, which is how
  // a page can be told from the game.
  EXPECT_EQ(Knock(server->Port(), ""), "HTTP/1.1 101");
  EXPECT_EQ(Knock(server->Port(), "Origin: https://example.com\r\n"), "HTTP/1.1 404");
}

TEST_F(GameServerTest, AcceptsAgainAfterRunningOutOfFileDescriptors) {
  // The kernel completes a connection before it is accepted, so Knock just waits while two accepts
  // fail. The server has to try a third time without another client knocking.
  acceptsToFail = 2;
  EXPECT_EQ(Knock(server->Port(), ""), "HTTP/1.1 101");
  EXPECT_EQ(acceptsToFail, 0);
}

TEST_F(GameServerTest, AProfileShowsWhatItsPlayerHas) {
  // The return type auto makes a copy, so the details outlive the answer that they are taken from.
  const auto details = [this](int player) {
    return Ask("GetPlayerStatsRequest", {{"PlayerId", player}})
        .at("PlayerInfoAndStats")
        .at("Details");
  };
  const auto nameOfDeck = [this](int player, int deck) {
    return Ask("GetDeckRequest", {{"PlayerId", player}, {"DeckId", deck}, {"DeckType", 0}})
        .at("Deck")
        .at("Name");
  };
  StartSession();
  // Taken before he changes anything, this is the measure for both: player 1 must have one skin
  // and one card more, and player 2, who does nothing, exactly the same.
  const json::value before = details(0);
  Ask("SetSelectedDeckRequest", {{"DeckId", 102}, {"DeckType", 0}});
  Ask("PurchaseCosmeticRequest", {{"CosmeticId", 12}});
  Ask("ActivateCardRequest", {{"CardTemplateId", 10}, {"CurrencyType", "Premium"}});

  // The second player sees them, too.
  device.identity->SignOut();
  Await(device.identity->SignInAnonymously());
  // A new server on the same folder, so what the second player sees of the first has been read
  // back from the saved state.
  Start();
  StartSession();
  const json::value seen = details(1);
  EXPECT_EQ(seen.at("SelectedDeckInfo").at("Id"), 102);
  EXPECT_EQ(seen.at("SkinsCollected"), before.at("SkinsCollected").as_int64() + 1);
  EXPECT_EQ(seen.at("CardsPurchased"), before.at("CardsPurchased").as_int64() + 1);
  EXPECT_EQ(nameOfDeck(1, 102), "Naps and Punches");
  // For somebody else the selected deck is given, whichever is asked for: player 1 has selected
  // 102, so asking for 101 gives the name of 102.
  EXPECT_EQ(nameOfDeck(1, 101), "Naps and Punches") << "he doesn't play that one any more";
  EXPECT_EQ(details(2), before);
  EXPECT_EQ(nameOfDeck(2, 101), "Good Deck");
  EXPECT_EQ(Ask("GetPlayerDecksRequest").at("Decks").at(0).at("PlayerId"), 2);
}

TEST_F(GameServerTest, WhatOthersSeeIsAsAClientWouldSendIt) {
  StartSession();
  // Shows as a single character but takes 1 + 1000 * 2 = 2001 bytes, so what the eye counts can't
  // be the only limit.
  std::string towering = "a";
  for (int mark = 0; mark < 1000; ++mark) towering += "\u0301";
  // The limit counts characters and not bytes: the first name has 16 in 18 bytes and passes, one
  // letter more is too long. U+3000 is a wide blank and counts as blank, too.
  for (const auto& [name, error] : {std::pair<std::string, const char*>{"Günther Grünkohl", ""},
                                    {"Günther Grünkohls", "NameTooLong"},
                                    {towering, "NameTooLong"},
                                    {"   ", "NameIsBlank"},
                                    {" \u3000 ", "NameIsBlank"},
                                    {"Mo#mo", "NameHasHash"},
                                    {" Momo ", ""}}) {
    EXPECT_EQ(Ask("PlayerConvertAnonymousRequest", {{"Name", name}}).at("Error"), error) << name;
  }

  json::object deck = Ask("GetPlayerDecksRequest").at("Decks").at(0).as_object();
  deck["Name"] = std::string(1000, 'x');
  // An id divided by 10 gives the card, so both are for card 3. The server has to drop the one
  // that he hasn't unlocked and keep the other.
  const json::value owned{{"CosmeticId", 33}, {"CardId", 3}};
  const json::value locked{{"CosmeticId", 31}, {"CardId", 3}};
  deck["Metadata"].as_object()["DeckCosmetics"] = {owned, locked};
  const json::value saved = Ask("UpdateDeckRequest", {{"Deck", deck}}).at("Deck");
  // A deck's name is cut to 32 characters, where a player's name is refused.
  EXPECT_EQ(saved.at("Name").as_string().size(), 32u);
  EXPECT_EQ(saved.at("Metadata").at("DeckCosmetics"), json::value(json::array{owned}));
}

TEST_F(GameServerTest, WebPagesTellWhereThingsAre) {
  const std::string site = fmt::format("http://localhost:{}", server->Port());
  EXPECT_EQ(json::parse(Await(Http::PostJson(site + "/RemoteServerUrl", "{}")).Value())
                .at("RemoteServerUrl"),
            server->Url().c_str());
  EXPECT_EQ(Await(Http::Get(site + "/about")).Value(), "Tavo Divuda game server\n");
  const json::value config =
      json::parse(Await(Http::PostJson(site + "/api/RemoteConfigApi", "{}")).Value());
  const std::string content = config.at("RemoteLoadPath").as_string().c_str();
  EXPECT_EQ(Await(Http::Get(content + "/cards%201.txt")).Value(), "0123456789");
  // Opening a pipe to read waits for somebody to write, so a server that treated one like a file
  // would hang. One lies outside the content and one inside.
  mkfifo((folder.path / "pipe").c_str(), 0600);
  mkfifo((folder.path / "content/pipe").c_str(), 0600);
  // Some climb out with "..", plain or as %2e%2e, and one tries an absolute path. "/" is a folder,
  // and "/%2" breaks off within an escape.
  for (const char* bad : {"/../pipe", "/pipe", "/../secret", "/%2e%2e/secret", "/x/../../secret",
                          "//etc/passwd", "/none", "/", "/%2"}) {
    EXPECT_FALSE(Await(Http::Get(content + bad)).Succeeded()) << bad;
  }

  std::ofstream(folder.path / "part") << "01234";
  const Http::Download rest({content + "/cards%201.txt", folder.path / "part", true});
  Await(rest.Result());
  // Total is the size of the whole file, not of the 5 bytes still to come. Appending everything to
  // the part would have made 15 bytes.
  EXPECT_EQ(rest.Total(), 10);
  EXPECT_EQ(std::filesystem::file_size(folder.path / "part"), 10u);

  server::WebPages pages(folder.path / "content");
  // Both ends of a range are included, so 2-5 gives 4 bytes, and an end beyond the file is cut to
  // its last byte. A range that begins at the size of 10, runs backwards or gives only a length
  // from the end is answered with the whole file.
  for (const auto& [range, part] : {std::pair("bytes=2-5", "2345"),
                                    {"bytes=7-", "789"},
                                    {"bytes=8-20", "89"},
                                    {"bytes=10-12", "0123456789"},
                                    {"bytes=5-2", "0123456789"},
                                    {"bytes=-3", "0123456789"}}) {
    server::WebPages::Request request(boost::beast::http::verb::get, "/content/cards%201.txt", 11);
    request.set(boost::beast::http::field::range, range);
    const server::WebPages::Page page = pages.Answer(request);
    const auto& body = page.response.body();
    EXPECT_EQ(std::string_view(body.data(), body.size()), part) << range;
  }
}

TEST_F(GameServerTest, WhoeverAsksThroughAProxyIsToldTheProxy) {
  server::WebPages pages(folder.path / "content");
  server::WebPages::Request request(boost::beast::http::verb::post, "/RemoteServerUrl", 11);
  request.set(boost::beast::http::field::host, "game.example:8443");
  // The address comes from the Host header with its port, and the scheme is the encrypted one,
  // unlike for localhost above.
  EXPECT_EQ(json::parse(*pages.Answer(request).text).at("RemoteServerUrl"),
            "wss://game.example:8443");
  request.target("/RemoteConfigApi");
  EXPECT_EQ(json::parse(*pages.Answer(request).text).at("RemoteLoadPath"),
            "https://game.example:8443/content");
}

TEST_F(GameServerTest, DoesntStartWhereItsKeyCantBeKept) {
  // The secret is a plain file, so no key can be created below it. The constructor has to throw
  // and name the path.
  EXPECT_THAT([&] { GameServer({.deviceFolder = folder.path / "secret"}); },
              testing::ThrowsMessage<std::runtime_error>(
                  testing::HasSubstr("secret/identity.key: Not a directory")));
}

TEST_F(GameServerTest, DoesntStartWithPlayersThatItMayNotRead) {
  const std::filesystem::path players = folder.path / "others";
  std::filesystem::create_directory(players);
  // A folder can't be read as the file of players. Unlike a damaged file it isn't put aside: the
  // server refuses to start and leaves it where it is.
  EXPECT_THROW(GameServer({.state = players, .deviceFolder = folder.path}), std::runtime_error);
  EXPECT_TRUE(std::filesystem::exists(players));
}

TEST_F(GameServerTest, WhatManyDownloadIsInMemoryOnce) {
  server::WebPages pages(folder.path / "content");
  const server::WebPages::Request request(boost::beast::http::verb::get, "/content/cards%201.txt",
                                          11);
  const server::WebPages::Page first = pages.Answer(request);
  EXPECT_EQ(first.text->size(), 10u);
  // Compares the pointers and not the texts. The first page is still held here, so the second must
  // share its memory.
  EXPECT_EQ(pages.Answer(request).text, first.text);
}
}  // namespace
