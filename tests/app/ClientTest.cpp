/*
 * Runs the client without a visible screen and looks at what comes out: the picture it saves, its
 * exit code, its files and its log. The fixture sets the environment before a test makes its
 * client, and gathers warnings and errors in `faults`. Two tests let `Run` go to its end; the
 * others make each frame themselves, so that they can push events or tap in between.
 */
#include <cstdlib>

#include "app/Client.h"
#include "core/settings/Settings.h"
#include "devtools/editors/DeveloperTool.h"
#include "engine/Background.h"
#include "engine/Log.h"
#include "engine/device/Files.h"
#include "engine/device/LocalIdentity.h"
#include "engine/draw/Png.h"
#include "engine/draw/Renderer.h"
#include "engine/ui/Painter.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/PageScrollView.h"
#include "server/GameServer.h"
#include "tests/engine/Waiting.h"
#include "tests/engine/ui/Finger.h"

namespace {
/// The client as a developer starts it, on a screen that nobody sees.
struct ClientTest : testing::Test {
  TestFolder folder;
  std::vector<std::string> faults;

  ClientTest() {
    // Set before there is a client, since the libraries read these when they start.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("ALSOFT_DRIVERS", "null", 1);
    setenv("XDG_DATA_HOME", folder.path.c_str(), 1);
    SetLogSink([this](LogLevel level, std::string_view line) {
      // Machines that test have no loudspeakers.
      if (level != LogLevel::Info && !line.starts_with("there is no sound device"))
        faults.emplace_back(line);
    });
  }
  ~ClientTest() override {
    // The sink holds a pointer to this fixture and must not outlive it.
    SetLogSink({});
    unsetenv("XDG_DATA_HOME");
  }

  static constexpr Vec2 size{270, 540};
};

// `x` and `y` are shares of the picture, from 0 to just below 1. At 270 by 540, 0.5 and 0.71 give
// the pixel 135, 383; a share of 1 would lie outside.
Color At(const Pixels& pixels, float x, float y) {
  const uint8_t* pixel = pixels.At(int(x * float(pixels.width)), int(y * float(pixels.height)));
  return {float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255, 1};
}

MATCHER_P(Is, color, "") {
  const Color wanted = Color::Hex(color);
  *result_listener << fmt::format("{} {} {}", arg.r * 255, arg.g * 255, arg.b * 255);
  // The differences of the three channels add up: 4 of 255 in each make 0.047 and pass, 5 make
  // 0.059 and don't.
  return std::abs(arg.r - wanted.r) + std::abs(arg.g - wanted.g) + std::abs(arg.b - wanted.b) <
         0.05f;
}

TEST_F(ClientTest, SavesAPictureOfAScene) {
  const std::string file = folder.path / "controls.png";
  EXPECT_EQ(
      Client({.scene = "Gallery/Controls", .size = size, .picture = file, .pictureAfter = 0.1})
          .Run(),
      0);

  const std::string png = ReadWholeFile(file).value_or("");
  std::string error;
  const auto picture = DecodePng({reinterpret_cast<const uint8_t*>(png.data()), png.size()}, error);
  ASSERT_TRUE(picture) << error;
  EXPECT_EQ(picture->width, 270);
  EXPECT_EQ(picture->height, 540);
  EXPECT_THAT(At(*picture, 0.08f, 0.095f), Is(0xFFC93C)) << "the button to play";
  EXPECT_THAT(At(*picture, 0.75f, 0.095f), Is(0x43BF72)) << "the button to buy";
  EXPECT_THAT(At(*picture, 0.5f, 0.71f), Is(0xFFF8E8)) << "the panel";
  EXPECT_THAT(faults, testing::IsEmpty());
}

TEST_F(ClientTest, SaysWhatItCannotOpenOrSaveAndRunsOn) {
  // `/dev/null` is no folder, so nobody can create a file below it, whatever his rights.
  Client lost(
      {.scene = "Gallery/Nowhere", .size = size, .picture = "/dev/null/no.png", .pictureAfter = 0});
  EXPECT_EQ(lost.Run(), 1);
  // Both complaints, in this order, show that the missing scene didn't keep the client from trying
  // to save the picture.
  EXPECT_THAT(faults, testing::ElementsAre(testing::HasSubstr("Gallery/Nowhere"),
                                           testing::HasSubstr("/dev/null/no.png")));
}

/// Like a field that saves what was typed.
struct RemembersWhenLeft : Component {
  void Paused(bool paused) override { Device::Current().preferences.SetInt("left", paused); }
};

TEST_F(ClientTest, WhatIsRememberedOutlivesAnEndInTheBackground) {
  Client client({.scene = "Gallery/Controls", .folder = folder.path, .windowless = true});
  Object::Create("Field").Add<RemembersWhenLeft>();
  client.Frame(0.1);
  Screen::Of(client.GetWorld()).Push(AppEvent::Paused);
  client.Frame(0.1);
  // Read anew from the disk while the client still lives: the system may end an app in the
  // background without a destructor, so what only that would save doesn't count.
  EXPECT_EQ(Preferences(folder.path / "preferences").GetInt("left"), 1);
}

TEST_F(ClientTest, AGuestIsKeptAsSoonAsTheDiskHasRoomAndLinksOnlyThen) {
  Client client({.scene = "Gallery/Controls", .folder = folder.path, .windowless = true});
  Device& device = client.GetDevice();
  device.google->Configure({.requestIdToken = true});
  // True if the current user could be linked to a Google account without errors.
  const auto link = [&] {
    const std::string token = device.google->SignIn().Value().idToken;
    return device.identity
        ->Link(device.identity->CurrentUser(), {.providerId = "google.com", .idToken = token})
        .Value()
        .errors.empty();
  };
  // A folder that has the name of the file to be written makes saving fail, as a full disk would.
  const std::filesystem::path inTheWay = folder.path / "identity.json.new";
  std::filesystem::create_directory(inTheWay);
  device.identity->SignInAnonymously();
  EXPECT_FALSE(link());
  std::filesystem::remove(inTheWay);
  // Nobody signs in again: the client has to make up for the failed saving by itself in a frame.
  client.Frame(1);
  // A second `LocalIdentity` on the same folder knows only what has reached the disk.
  const Identity::User kept = LocalIdentity(folder.path).CurrentUser();
  ASSERT_TRUE(kept);
  EXPECT_EQ(kept->id, device.identity->CurrentUser()->id);
  EXPECT_TRUE(kept->anonymous);
  EXPECT_TRUE(link());
}

TEST_F(ClientTest, CanBeClosedInTheFrameInWhichTheGameBegins) {
  Client client({.seasoned = true, .folder = folder.path, .windowless = true});
  Background::Finish();
  Screen::Of(client.GetWorld()).Push(AppEvent::Quit);
  client.Frame(0.1);
  EXPECT_TRUE(client.IsOpen());
  EXPECT_THAT(faults, testing::IsEmpty());
}

TEST_F(ClientTest, TheGalleryCanBeTappedThrough) {
  Client client({.scene = "Gallery/Gallery", .size = size});
  const server::GameServer server({.direct = true});
  const Settings usual = Settings::Current();
  // Whichever of the two addresses is used, it leads to the server of this test.
  Settings::Current().ProdServerUrl = Settings::Current().DevServerUrl = server.Url();
  World& world = client.GetWorld();
  const auto frame = [&] { client.Frame(0.1); };
  // The comma makes a frame before each look, as nothing else moves the client on.
  ASSERT_TRUE(WaitUntil([&] { return frame(), client.IsOpen(); }));
  ASSERT_TRUE(
      WaitUntil([&] { return frame(), DeveloperTool::IsReady(*world.Find<DeveloperTool>()); }));
  Settings::Current() = usual;
  auto* pager = world.Find<PageScrollView>();
  ASSERT_TRUE(pager);
  // With few or no pages the loop below would pass without having tried much.
  ASSERT_GE(pager->PageCount(), 7);

  Finger finger(world);
  Object& screens = *pager->GetObject().Parent()->FindByName("SafeArea");
  int tapped = 0;
  for (int i = 0; i < pager->PageCount(); ++i) {
    pager->GoToPage(i);
    // Ends the turning at once, so that the controls are measured where they will stay.
    pager->EndChange();
    Object& page = pager->Page(i);
    ASSERT_TRUE(WaitUntil([&] { return frame(), page.ChildCount() > 0; })) << page.Name();
    for (int frames = 0; frames < 5; ++frames) frame();
    // Taps are many, and what they change is drawn with the next page.
    Painter::Of(world).Attach(nullptr);
    // A tap may discard controls that are still in this list. The `Ref` notices, and `!control`
    // below skips them.
    for (const Ref<Control> control : page.FindAll<Control>()) {
      // What the last tap has opened would lie over all further ones.
      for (Object* screen : screens.Children()) screen->Discard();
      for (Dropdown* dropdown : page.FindAll<Dropdown>()) dropdown->Close();
      if (!control || !control->IsActiveAndEnabled()) continue;
      const Rect& rect = control->GetRect();
      const Vec2 middle = ViewOf(rect).WorldToScreen(rect.ToWorld(Vec3(rect.LocalBox().Center())));
      const std::vector<Object*> there = Pointers::Of(world).ObjectsAt(world, middle);
      // Taps only what a finger would reach: if something else is in front at the middle, or
      // nothing is there, the control is left out.
      if (there.empty() || !there.front()->IsBelow(control->GetObject())) continue;
      finger.Press(middle);
      finger.Release();
      ++tapped;
    }
    // The renderer must be back before this frame, which draws what the taps have changed.
    Painter::Of(world).Attach(&client.GetRenderer());
    frame();
  }
  // Keeps the test from passing when nearly all controls were skipped.
  EXPECT_GT(tapped, 100);
  EXPECT_THAT(faults, testing::IsEmpty());
}
}  // namespace
