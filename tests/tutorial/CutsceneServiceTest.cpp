/*
 * Checks how cutscenes are fetched by version, replaced, dropped and played, and how a news
 * dialogue becomes one. The fixture signs in, waits for the connection and loads once, so every
 * test starts with the server's scenes in place. Answers come either from the test server through
 * Load or directly through the view's DispatchEvent.
 */
#include "core/assets/AssetLoader.h"
#include "core/scenes/ScreenManager.h"
#include "protocol/menu/Articles.h"
#include "tests/engine/assets/ContentFolder.h"
#include "tests/net/OnlineTest.h"
#include "tutorial/CutsceneService.h"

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
  // Waits for one more answer, not for scenes, so it also ends when the answer is empty or an
  // error.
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
  // An unknown id yields an empty scene with id 0.
  EXPECT_EQ(cutscenes.GetCutscene(777).Id, 0u);
  Load();
  // The fixture's own load brought five scenes; the second found the client up to date and brought
  // none, yet the first five stay.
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
  // A new version replaces the whole set: scene 1 is not in it and is gone.
  EXPECT_EQ(Title(1), "");

  cutscenes.Unload();
  EXPECT_TRUE(cutscenes.IsLoaded());
  EXPECT_EQ(Title(9), "");
  // Unloading has to forget the version along with the scenes, or the server would again send
  // nothing here.
  Load();
  EXPECT_EQ(Title(9), "Biscuits");
  // A server without versions has scenes as well.
  cutscenes.Unload();
  next.DataVersion.clear();
  view.DispatchEvent(next);
  EXPECT_EQ(Title(9), "Biscuits");
}

TEST_F(CutsceneServiceTest, WithoutTheScreenWhoeverWaitsGoesOn) {
  int finished = 0;
  const auto finish = [&] { ++finished; };
  cutscenes.PlayCutscene(777, finish);
  ContentFolder content;
  content.WriteCatalogue();
  AssetLoader::BuiltInContent = content.path;
  cutscenes.PlayCutscene(1, finish);
  EXPECT_TRUE(PlayUntil([&] { return finished == 1; }));
  // Closes the assets while the folder they were pointed at is still in scope.
  Assets::Close();
}

TEST_F(CutsceneServiceTest, ADialogueOfTheNewsIsOneToo) {
  Dialog dialog;
  dialog.Id = 5;
  dialog.Data = {
      .Lines = {{.ImageKey = "Pim_Happy", .Name = "Pim", .Text = "Hello?", .AudioKey = "Hm"},
                {.Name = "Zora", .Text = "news.hello", .Localize = true}},
      .AudioBanks = {"News"}};
  // Each line becomes one frame: ImageKey turns into the character's asset and Name into the
  // speaker. Localize belongs to the line, the audio banks to the whole scene.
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
