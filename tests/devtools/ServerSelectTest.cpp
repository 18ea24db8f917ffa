/*
 * Checks how a typed server address is completed and how the menu for choosing a server stores the
 * choice. The address rules are tested directly on a table. The menu is opened from its template,
 * tapped like a player would, and judged by the state variable and the stored address.
 */
#include "core/settings/ServerEnvironment.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "devtools/diagnostics/ServerSelect.h"
#include "engine/ui/controls/InputField.h"
#include "tests/ui/ScreenTest.h"

namespace {
TEST(ServerAddressTest, GetsWhatItLacks) {
  const struct {
    const char* typed;
    std::optional<std::string> stored;
  } cases[] = {
      {"10.0.0.7", "ws://10.0.0.7:9001"},
      {"ws://10.0.0.7:9001", "ws://10.0.0.7:9001"},
      {"ws://host:8080", "ws://host:8080"},
      {"wss://host", "wss://host:9001"},
      {"[::1]", "ws://[::1]:9001"},
      {"host/", "ws://host:9001"},
      {"", {}},
      {"a host", {}},
      {"http://host", {}},
      {"host:port", {}},
      {"host:", {}},
      {"ws://127.0.0.1:900110.0.0.7", {}},
  };
  for (const auto& [typed, stored] : cases) {
    EXPECT_EQ(ServerSelect::CompleteAddress(typed), stored) << typed;
  }
}

class ServerSelectTest : public ScreenTest {
 protected:
  void Open() {
    load = Assets::Load<TemplateFile>("Menu/ServerSelect");
    ASSERT_TRUE(PlayUntil([this] { return load.Done(); }));
    select = Instantiate(Template<>("Menu/ServerSelect"), scene);
    Frame();
  }
  eServerLocation Chosen() {
    // None is the answer as long as nothing has been chosen.
    return Service<AppState>().GetStateVariable(StateKeys::ServerKey, eServerLocation::None);
  }
  AssetHandle<TemplateFile> load;
  Ref<Object> select;
};

TEST_F(ServerSelectTest, TheChoiceIsKeptAndNoneMeansThisMachine) {
  Open();
  EXPECT_FALSE(Seen("Servers"));
  finger.Tap("Options");
  ASSERT_TRUE(Seen("Servers"));
  finger.Tap("Staging");
  EXPECT_EQ(Chosen(), eServerLocation::RemoteStaging);
  finger.Tap("Custom");
  EXPECT_EQ(Chosen(), eServerLocation::Custom);
  ASSERT_TRUE(Seen("Address"));
  Seen("Address")->Get<InputField>()->SetText("10.0.0.7");
  // The space typed behind it must not spoil the address already stored.
  Seen("Address")->Get<InputField>()->SetText("10.0.0.7 ");
  EXPECT_EQ(ServerEnvironment::GetCustomServerAddress(), "ws://10.0.0.7:9001");

  select->Destroy();
  Frame();
  Open();
  finger.Tap("Options");
  // A tap on what is already chosen takes the choice back, which leaves Local. The reopened menu
  // must therefore have remembered Custom, or this tap would have chosen it.
  finger.Tap("Custom");
  EXPECT_EQ(Chosen(), eServerLocation::Local);
}
}  // namespace
