#include "core/assets/AssetLoader.h"
#include "core/scenes/ScreenManager.h"
#include "engine/reflect/Register.h"
#include "protocol/menu/Articles.h"
#include "tests/engine/assets/ContentFolder.h"
#include "tests/net/OnlineTest.h"
#include "tutorial/CutsceneService.h"

/// A stand-in until it is there.
class CharacterDialogScreen : public Component, public ICharacterDialog {
 public:
  void NetworkInjectData(const CutsceneData& data, const std::string& analyticsContext,
                         std::function<void()> onCloseComplete) override {
    playing = fmt::format("{} {}", analyticsContext, data.Id);
    close = std::move(onCloseComplete);
  }
  void SetIsJourney(bool isJourney) override { playing += isJourney ? " journey" : ""; }
  void Open() override { opened.push_back(playing); }

  std::string playing;
  std::vector<std::string> opened;
  std::function<void()> close;

  BOOST_DESCRIBE_CLASS(CharacterDialogScreen, (Component), (), (), ())
};
REGISTER_COMPONENT(CharacterDialogScreen);

namespace {
using testing::ElementsAre;

class CutsceneServiceTest : public OnlineTest {
 protected:
  CutsceneServiceTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    Listen<GetCutscenesResponse>(
        [this](const auto& response) { received.push_back(response.Cutscenes.size()); });
    Load();
  }
  void Load() {
    const size_t before = received.size();
    cutscenes.Request({});
    EXPECT_TRUE(PlayUntil([&] { return received.size() > before; }));
  }
  std::string Title(uint32_t id) { return cutscenes.GetCutscene(id).Metadata.Title; }

  CutsceneService& cutscenes = Service<CutsceneService>();
  std::vector<size_t> received;  // how many scenes each answer had
};

TEST_F(CutsceneServiceTest, OnlyOthersThanTheClientHasAreSent) {
  EXPECT_EQ(Title(1), "The Big Red Button");
  EXPECT_EQ(cutscenes.GetCutscene(1).Frames.at(1).DialogueSpeaker, "Pim");
  EXPECT_EQ(cutscenes.GetCutscene(777).Id, 0u);
  Load();
  EXPECT_THAT(received, ElementsAre(5, 0));
  EXPECT_EQ(Title(1), "The Big Red Button");

  GetCutscenesResponse next;
  next.DataVersion = "2";
  next.Cutscenes[9] = {.Id = 9, .Metadata = {.Title = "Biscuits"}};
  server->LatestPlayer()->Set(next);
  server->replies["GetCutscenesRequest"] = server::GameServer::Reply::Error;
  Load();
  EXPECT_EQ(Title(1), "The Big Red Button");
  // An error with the new version, too, must not keep that away for ever.
  GetCutscenesResponse failed;
  failed.DataVersion = "2";
  failed.Result.Result = OperationResultType::OperationResultGenericError;
  view.DispatchEvent(failed);
  server->replies.clear();
  Load();
  EXPECT_EQ(Title(9), "Biscuits");
  EXPECT_EQ(Title(1), "");

  cutscenes.Unload();
  EXPECT_TRUE(cutscenes.IsLoaded());
  EXPECT_EQ(Title(9), "");
  Load();
  EXPECT_EQ(Title(9), "Biscuits");
  // A server without versions has scenes as well.
  cutscenes.Unload();
  next.DataVersion.clear();
  view.DispatchEvent(next);
  EXPECT_EQ(Title(9), "Biscuits");
}

TEST_F(CutsceneServiceTest, PlaysThemForTheirPlaces) {
  auto& screen = Object::Create("dialog", &container).Add<CharacterDialogScreen>();
  Service<ScreenManager>().Register(screen);
  int finished = 0;
  const auto finish = [&] { ++finished; };
  cutscenes.PlayCutscene(1, finish);
  cutscenes.PlayDiscoveryRoadCutscene(2, finish);
  cutscenes.PlayJourneyCutscene(3, finish);
  cutscenes.PlayCutscene(777, finish);
  EXPECT_THAT(screen.opened, ElementsAre("none 1", "rr 2", "journey 3 journey"));
  EXPECT_EQ(finished, 0);
  screen.close();
  EXPECT_EQ(finished, 1);

  // Without the screen whoever waits goes on.
  screen.GetObject().Destroy();
  Frame();
  ContentFolder content;
  content.WriteCatalogue();
  AssetLoader::BuiltInContent = content.path;
  cutscenes.PlayCutscene(1, finish);
  EXPECT_TRUE(PlayUntil([&] { return finished == 2; }));
  Assets::Close();
}

TEST_F(CutsceneServiceTest, ADialogueOfTheNewsIsOneToo) {
  Dialog dialog;
  dialog.Id = 5;
  dialog.Data = {
      .Lines = {{.ImageKey = "Pim_Happy", .Name = "Pim", .Text = "Hello?", .AudioKey = "Hm"},
                {.Name = "Zora", .Text = "news.hello", .Localize = true}},
      .AudioBanks = {"News"}};
  const CutsceneData cutscene = CutsceneExtensionMethods::ParseCutsceneData(dialog);
  ASSERT_EQ(cutscene.Frames.size(), 2u);
  EXPECT_EQ(cutscene.Id, 5u);
  const CutsceneFrame& first = cutscene.Frames[0];
  EXPECT_THAT((std::vector{first.CharacterAssetKey, first.DialogueSpeaker, first.DialogueText,
                           first.AudioKey}),
              ElementsAre("Pim_Happy", "Pim", "Hello?", "Hm"));
  EXPECT_TRUE(cutscene.Frames[1].Localize);
  EXPECT_THAT(cutscene.Metadata.AudioBanks, ElementsAre("News"));
}
}  // namespace
