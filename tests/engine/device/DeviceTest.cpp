/*
 * Runs a Device on a temporary folder and checks what it opens, stores, reports and says, then the
 * functions for hashes, Base64 and GUIDs. Several tests build a second Device on the same folder
 * or read the logs in it, because what lasts is what ends up on disk. The network interfaces, the
 * browser and the log sink are replaced by the test, and those that outlive a test are reset
 * before it ends.
 */
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "engine/Log.h"
#include "engine/assets/Assets.h"
#include "engine/device/Crypto.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/device/Texts.h"
#include "tests/engine/assets/ContentFolder.h"

// Stands in for the system's, which would tell of the machine that the tests run on.
static ifaddrs* interfaces = nullptr;
// With C linkage and the system's name, this is what the linker finds first. A null list means a
// machine without interfaces.
extern "C" int getifaddrs(ifaddrs** all) {
  *all = interfaces;
  return 0;
}
// The list belongs to the test, partly on its stack, so there is nothing to free.
extern "C" void freeifaddrs(ifaddrs*) {}

namespace {
class DeviceTest : public testing::Test {
 protected:
  void SetUp() override { MainThread::Claim(); }

  // Declared before device, which is built from its path and has to be gone before the folder is.
  TestFolder folder;
  Device device{{.folder = folder.path}};
};
}  // namespace

TEST_F(DeviceTest, OpensOnlyWebPages) {
  std::vector<std::string> opened;
  device.browser = [&](const std::string& address) {
    opened.push_back(address);
    return true;
  };
  SetLogSink([](LogLevel, std::string_view) {});
  // Beside other schemes these try a missing host, a blank, a line break that smuggles in an
  // option, and a scheme without slashes.
  for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "https://", "http://a b",
                              "https://x\n--help", "--help", "", "/usr/bin/true", "https:evil"}) {
    EXPECT_FALSE(device.OpenLink(address)) << address;
  }
  SetLogSink(nullptr);
  EXPECT_TRUE(device.OpenLink("https://example.org/news?id=1"));
  EXPECT_TRUE(device.OpenLink("HTTP://example.org"));
  // Two in all, so none of the refused addresses reached the browser either.
  EXPECT_EQ(opened.size(), 2);
}

TEST_F(DeviceTest, DoesntBeginAnewOverWhatItCantRead) {
  for (const char* file : {"preferences", "identity.key", "identity.json"}) {
    const TestFolder other;
    // A directory under the file's name is there but can't be read as a file. Each name gets a
    // fresh folder, so the message can only be about that one.
    std::filesystem::create_directory(other.path / file);
    EXPECT_THAT([&] { Device({.folder = other.path}); },
                testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr(file)));
  }
}

TEST_F(DeviceTest, IsItselfAtEveryStart) {
  EXPECT_EQ(device.UniqueId().size(), 32);
  EXPECT_EQ(device.UniqueId(), Device({.folder = folder.path}).UniqueId());
  EXPECT_NE(device.UniqueId(),
            Device({.application = {"another"}, .folder = folder.path}).UniqueId());
  // The Devices made above for comparison are gone by now, and the first is still the current one.
  EXPECT_EQ(&Device::Current(), &device);
  device.assumedReachability = Reachability::CarrierData;
  EXPECT_EQ(device.GetReachability(), Reachability::CarrierData);
}

TEST_F(DeviceTest, AnInterfaceIsANetworkOnceThatHasGivenItAnAddress) {
  // fe80:: is link-local: a machine gives itself such an address without any network. The 2001::
  // address further down is one that a network hands out.
  sockaddr_in6 address{.sin6_family = AF_INET6, .sin6_addr = {{{0xfe, 0x80}}}};
  char name[] = "eth0";
  ifaddrs cable{.ifa_name = name,
                .ifa_flags = IFF_UP | IFF_RUNNING,
                .ifa_addr = reinterpret_cast<sockaddr*>(&address)};
  interfaces = &cable;
  EXPECT_EQ(Device({.folder = folder.path}).GetReachability(), Reachability::None);
  address.sin6_addr = {{{0x20, 0x01}}};
  EXPECT_EQ(Device({.folder = folder.path}).GetReachability(), Reachability::LocalNetwork);
  // The list points into this function's stack, so it mustn't outlast the test.
  interfaces = nullptr;
}

TEST_F(DeviceTest, ReportsGoToTheLogWithoutKeysAndTokens) {
  // Collection is still off here, so this event has to be dropped, not kept for later.
  device.appAnalytics->Track("too early", {});
  device.appAnalytics->SetCollection(true);
  device.appAnalytics->Track("card_unlocked", {{"value", int64_t(5)}, {"name", "Kiko"}});
  device.productAnalytics->Start("secret-key");
  device.productAnalytics->Track("opened", {});
  device.attribution->Start("secret-app", Attribution::Environment::Sandbox,
                            Attribution::LogLevel::Info);
  device.attribution->Track({.token = "secret-event", .callbackParameters = {{"value", "5"}}});
  device.crashReports->SetDestination("https://secret@host/1");
  std::string log = ReadWholeFile(folder.path / "reports.log").value_or("");
  EXPECT_THAT(log, testing::HasSubstr(R"("event":"card_unlocked","value":5,"name":"Kiko")"));
  // Each key, token and address above contains this word, so one check covers them all.
  EXPECT_THAT(log, testing::Not(testing::HasSubstr("secret")));
  EXPECT_THAT(log, testing::Not(testing::HasSubstr("too early")));
  // Not every call leaves a line: the eight above make four.
  EXPECT_EQ(std::count(log.begin(), log.end(), '\n'), 4);
}

TEST_F(DeviceTest, ACrashLeavesItsStack) {
  // The signal has to kill a process, so a child takes it; the parent reads the log from the
  // folder they share.
  pid_t child = fork();
  if (child == 0) {
    std::signal(SIGFPE, SIG_DFL);  // the sanitizer's would tell more, but elsewhere
    device.crashReports->SetCapture(true);
    raise(SIGFPE);
    // Reached only if the signal didn't end the child. The parent then sees a normal exit and the
    // test fails, and the child doesn't run on into the other tests.
    _exit(0);
  }
  int status = 0;
  waitpid(child, &status, 0);
  EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGFPE);
  std::string log = ReadWholeFile(folder.path / "crash.log").value_or("");
  EXPECT_THAT(log, testing::StartsWith("crash: Floating point exception\nversion 1.0.0, 20"));
  // Callers as offsets into a build that can be told apart from others.
  EXPECT_THAT(log, testing::ContainsRegex("\nlibengine.so\\+0x[0-9a-f]+ [0-9a-f]{16}"));
}

TEST_F(DeviceTest, SpeaksThePlayersLanguage) {
  ContentFolder content;
  content.AddFile("texts/GameText.en.json",
                  R"({"hello": "Hello {0}", "bye": "Bye, {PlayerName}",
                      "makers": "Credits", "decks": "My Decks"})");
  content.AddFile("texts/GameText.de.json",
                  R"({"hello": "Hallo {0}", "makers": "Mitwirkende", "decks": "Meine Decks"})");
  content.AddKey("Texts/GameText.en", "Text", "texts/GameText.en.json");
  content.AddKey("Texts/GameText.de", "Text", "texts/GameText.de.json");
  // A draft is left out of the languages on offer, which is why two are expected below and not
  // three. It borrows the German file.
  content.AddKey("Texts/GameText.fr-draft", "Text", "texts/GameText.de.json");
  content.WriteCatalogue();
  Await(Assets::Open({.base = [&] { return content.path.string(); }}));
  // Set before Texts::Open, which takes the language from here.
  device.preferences.SetString("Language", "en");
  Await(Texts::Open());
  Texts::SetVariable("PlayerName", [] { return "Kiko"; });
  ASSERT_EQ(Texts::Languages().size(), 2);
  EXPECT_EQ(Texts::Languages()[0].name, "Deutsch");
  EXPECT_EQ(Texts::Get("hello", {"Kiko"}), "Hello Kiko");

  // There is no Austrian file, so the region is dropped and German is used.
  Await(Texts::Select("de-AT"));
  EXPECT_EQ(Texts::Get("hello", {1}), "Hallo 1");
  // The German file lacks this text, so the English one steps in.
  EXPECT_EQ(Texts::Get("bye"), "Bye, Kiko");
  EXPECT_EQ(Format::Text("{0:N0}", {1000}), "1.000");
  // Say looks a text up by its English wording instead of its key.
  EXPECT_EQ(Texts::Say("My Decks"), "Meine Decks");
  EXPECT_EQ(Texts::Say("Credits"), "Credits");  // a currency, too
  SetLogSink([](LogLevel, std::string_view) {});
  EXPECT_EQ(Texts::Get("no.such.text"), "no.such.text");
  SetLogSink(nullptr);
  // Closing and opening again shows that the selection was stored: the preference was "en" at
  // first.
  Texts::Close();
  Await(Texts::Open());
  EXPECT_EQ(Texts::Selected().code, "de");
  Texts::Close();
  // Phones are French, and it isn't finished: only those who ask for it by name see how far it is.
  device.preferences.SetString("Language", "fr");
  Await(Texts::Open());
  EXPECT_EQ(Texts::Selected().code, "en");
  Texts::Close();
  device.preferences.SetString("Language", "fr-draft");
  Await(Texts::Open());
  EXPECT_EQ(Texts::Get("makers"), "Mitwirkende");
  Texts::Close();
  Assets::Close();
}

TEST(Crypto, KnowsItsTestVectors) {
  EXPECT_EQ(Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  // One, two and three bytes end differently in Base64: they give two, three and four characters,
  // without padding.
  for (std::string bytes : {"", "f", "fo", "foo", "\xff\xfe\x00?"}) {
    EXPECT_EQ(FromBase64Url(ToBase64Url(bytes)), bytes);
  }
  // One character alone holds too few bits for a byte; the others have padding, a blank, or the +
  // and / of the ordinary alphabet.
  for (const char* text : {"a", "ab=", "a+bc", "ab/c", "a b!"}) EXPECT_FALSE(FromBase64Url(text));
  EXPECT_THAT(
      NewGuid(),
      testing::MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}"));
  EXPECT_NE(NewGuid(), NewGuid());
}
