/*
 * Checks where the game's state is kept: under the signed-in player, under the device, or in
 * memory only. The fixture signs in anonymous players one after the other, and what one of them
 * stored must not show up for the next. The marks for new content lie on top of the same state, as
 * one JSON text for each player, and their changes are announced as events.
 */
#include "core/GameEventDispatcher.h"
#include "core/state/AppState.h"
#include "core/state/NewContent.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/engine/Waiting.h"

namespace {
using testing::ElementsAre;

class AppStateTest : public testing::Test {
 protected:
  // Signing out first makes the next anonymous sign-in give another player. The sign-in ends
  // through work on the main thread, so the loop has to run that until it is done.
  void SignInAsSomebodyNew() {
    device.identity->SignOut();
    auto signedIn = device.identity->SignInAnonymously();
    while (!signedIn.Ended()) MainThread::Run();
  }

  // The order of these members matters: the device needs the folder's path, and the state is
  // fetched through the view.
  TestFolder folder;
  Device device{{.folder = folder.path}};
  World world;
  Component& view = Object::Create("game").Add<Component>();
  AppState& state = *view.GetService<AppState>();
};

TEST_F(AppStateTest, KeepsValuesForEachPlayerApart) {
  SignInAsSomebodyNew();
  state.SetStateVariable("Name", "Momo");
  state.SetStateVariable("Switch", true);
  state.SetStateVariable("Share", 0.5f);
  state.SetStateVariable("Mode", GameMode::TeamBuilder);
  state.SetGlobalStateVariable("Device", 7);
  EXPECT_EQ(state.GetStateVariable("Name", ""), "Momo");
  EXPECT_TRUE(state.GetStateVariable("Switch", false));
  EXPECT_EQ(state.GetStateVariable("Share", 0.f), 0.5f);
  EXPECT_EQ(state.GetStateVariable("Mode", GameMode::None), GameMode::TeamBuilder);

  SignInAsSomebodyNew();
  EXPECT_EQ(state.GetStateVariable("Name", "nobody"), "nobody");
  EXPECT_EQ(state.GetGlobalStateVariable("Device", 0), 7);
}

TEST_F(AppStateTest, ALogOutLeavesThePlayersValuesAlone) {
  SignInAsSomebodyNew();
  state.SetStateVariable(StateKeys::kClientNameKey, "Momo");
  // Read before the sign-out, because the player's keys end with this id.
  const std::string player = device.identity->CurrentUser()->id;
  device.identity->SignOut();
  view.DispatchEvent(PlayerLogOut{});
  // A second Preferences object reads the same path, so the value must have been saved when the
  // event returns.
  EXPECT_EQ(Preferences(folder.path / "preferences").GetInt(StateKeys::kLoadIntoLoginScreen), 1);
  // With nobody signed in, the part of the key after the underscore is empty.
  EXPECT_EQ(device.preferences.GetInt("PracticeOptionsPro_", 0), 3);
  EXPECT_EQ(device.preferences.GetString("ClientName_" + player, ""), "Momo");
}

TEST_F(AppStateTest, HintsComeAgainButForSeven) {
  state.SetStateVariable(StateKeys::kFtueNews, true);
  state.SetStateVariable(StateKeys::kFtueUnlockByteZone, true);
  state.ResetTutorials();
  // The defaults are the opposite of what is expected, so a missing key would fail: the reset
  // stores false and doesn't just remove the hint.
  EXPECT_FALSE(state.GetStateVariable(StateKeys::kFtueNews, true));
  EXPECT_TRUE(state.GetStateVariable(StateKeys::kFtueUnlockByteZone, false));
  EXPECT_TRUE(state.GetStateVariable(StateKeys::kTutorialsEnabled, false));
}

TEST_F(AppStateTest, RemembersOtherThingsWhileTheGameRuns) {
  state.SetMemoryCacheVariable("Places", std::vector<int>{1, 2});
  EXPECT_THAT(state.GetMemoryCacheVariable("Places", std::vector<int>()), ElementsAre(1, 2));
  // The type of the default decides the cast, so a value must be read with the type it was stored
  // with.
  EXPECT_THROW(state.GetMemoryCacheVariable("Places", 5), std::bad_any_cast);
  EXPECT_TRUE(state.RemoveMemoryCacheVariable("Places"));
  EXPECT_FALSE(state.RemoveMemoryCacheVariable("Places"));
}

TEST_F(AppStateTest, NewContentIsMarkedUntilItWasSeenByThisPlayer) {
  using Type = eNewContentType;
  SignInAsSomebodyNew();
  NewContentPlayerPreference& content = *view.GetService<NewContentPlayerPreference>();
  std::vector<Type> announced;
  view.GetService<GameEventDispatcher>()->AddListener<NewContentUpdatedEvent>(
      [&](const NewContentUpdatedEvent& event) { announced.push_back(event.ContentType); });
  const NewContentRecord records[] = {{Type::Card, 1}, {Type::Card, 3}, {Type::JourneyLocation, 3}};
  content.AddRecords(records);
  // This record is there already and is not counted twice.
  content.AddRecords({Type::Card, 3});
  EXPECT_EQ(content.CountRecords(Type::Card), 2);
  const int shown[] = {1, 2};
  // Card 1 stays and card 3 goes. Card 2 is in the list but has no record, and none is made for
  // it.
  content.RemoveAllRecordsOfTypeExcept(Type::Card, shown);
  content.RemoveAllRecordsOfType(Type::Cosmetic);
  content.RemoveRecord({Type::Professional, 9});
  EXPECT_TRUE(content.HasRecord({Type::Card, 1}) && content.HasRecord({Type::JourneyLocation, 3}));
  // Five calls give four events. Clearing the empty Cosmetic type is silent, but removing a
  // professional that was never recorded is announced, and the journey location never appears
  // under its own type.
  EXPECT_THAT(announced, ElementsAre(Type::Card, Type::Card, Type::Card, Type::Professional));
  EXPECT_EQ(state.GetStateVariable("NewContentPlayerPreference", ""),
            R"([{"ContentType":3,"Id":1},{"ContentType":4,"Id":3}])");

  SignInAsSomebodyNew();
  // The same service object serves the new player without being told to reload.
  EXPECT_FALSE(content.HasAny());
  content.AddRecords({Type::Card, 5});
  EXPECT_EQ(content.CountRecords(Type::Card), 1);
}
}  // namespace
