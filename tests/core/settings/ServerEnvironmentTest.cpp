/*
 * Checks how a build's identifier and branch select a server location, which addresses count as
 * trustworthy, and how the stored choice and the settings together give the address to connect to.
 * The last test changes state and settings step by step, so its expectations depend on their
 * order. The log sink and Settings::Current() outlive a test, so whoever changes them puts them
 * back at the end.
 */
#include "core/settings/ServerEnvironment.h"
#include "core/settings/Settings.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "tests/engine/Waiting.h"

namespace {
using Location = eServerLocation;

TEST(ServerEnvironment, TheBuildTellsWhereItBelongs) {
  SetLogSink([](LogLevel, std::string_view) {});
  // The identifier goes before the branch: PROD wins over a staging branch, while a branch named
  // prod with another identifier is only Branch.
  const struct {
    const char* identifier;
    const char* branch;
    Location location;
  } cases[] = {
      {"game.PROD", "staging", Location::RemoteProd},
      {"game", "staging/7", Location::RemoteStaging},
      {"game", "try-test", Location::Branch},
      {"game", "", Location::RemoteDev},
      {"game.latest", "prod", Location::Branch},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(ServerLocationInitializer::LocationFrom(each.identifier, each.branch), each.location)
        << each.identifier << " " << each.branch;
  }
  SetLogSink({});
}

TEST(ServerEnvironment, OnlyEncryptedServersAndThisMachineAreTrusted) {
  for (const char* good :
       {"wss://game.example", "ws://localhost:9001", "ws://127.0.0.1/x", "ws://[::1]:1"}) {
    EXPECT_TRUE(ServerEnvironment::IsTrustworthy(good)) << good;
  }
  // Two of these begin like this machine's names, so the host has to be compared whole and not by
  // its prefix.
  for (const char* bad :
       {"ws://game.example", "ws://localhost.example", "http://127.0.0.1.example", "x", ""}) {
    EXPECT_FALSE(ServerEnvironment::IsTrustworthy(bad)) << bad;
  }
}

TEST(ServerEnvironment, FollowsTheDevelopersChoice) {
  const TestFolder folder;
  Device device({.folder = folder.path});
  World world;
  SetLogSink([](LogLevel, std::string_view) {});
  AppState& state = Object::Create("game").Add<AppState>();
  const Settings usual = Settings::Current();
  Settings::Current().StagingServerUrl = "wss://staging.example";
  ServerEnvironment environment;
  // Without a configuration service nobody is asked.
  EXPECT_TRUE(environment.RequestRemoteServerUrl().Succeeded());
  state.SetStateVariable(StateKeys::ServerKey, Location::RemoteStaging);
  EXPECT_EQ(environment.GetServerUrl(), "wss://staging.example");
  // The same object follows each change of settings and state. The closing slash is dropped, or an
  // appended path would start with two.
  Settings::Current().StagingServerUrl = "wss://staging.example/game/";
  EXPECT_EQ(environment.GetServerUrl(), "wss://staging.example/game") << "a path is appended";
  state.SetStateVariable(StateKeys::ServerKey, Location::Custom);
  EXPECT_EQ(environment.GetServerUrl(), "ws://127.0.0.1:9001");

  // The player's token goes to no unencrypted server, unless a developer names it.
  Settings::Current().StagingServerUrl = "ws://127.1:9001";
  ServerEnvironment::SetCustomServerAddress("ws://10.0.0.7:9001");
  EXPECT_EQ(environment.GetServerUrl(), "ws://10.0.0.7:9001");
  state.SetStateVariable(StateKeys::ServerKey, Location::RemoteStaging);
  EXPECT_EQ(environment.GetServerUrl(), "");
  Settings::Current().ServerUrlEndpoint = "http://config.example/RemoteServerUrl";
  EXPECT_TRUE(ServerEnvironment().RequestRemoteServerUrl().Succeeded());
  Settings::Current() = usual;
  SetLogSink({});
}
}  // namespace
