/*
 * Draws small scenes with the real renderer into an offscreen window and compares the pixels that
 * come back. The window and the renderer are shared by the fixture's tests; the canvas, the last
 * picture seen and the log belong to one test. A test adds graphics to the canvas, which is
 * already recording, calls Draw and looks at single pixels through At. Many sizes are chosen so
 * that an error of one pixel, a blurred edge or an area painted twice changes a colour that is
 * checked.
 */
#include <imgui.h>

#include "engine/Log.h"
#include "engine/debug/DebugOverlay.h"
#include "engine/device/Window.h"
#include "engine/draw/Material.h"
#include "engine/draw/Png.h"
#include "engine/draw/Renderer.h"

namespace {
constexpr Color Ink = Color::Hex(0x14213D), Sun = Color::Hex(0xFFC93C), Mint = Color::Hex(0x8FD9C8);

/// Draws on a screen of 100 x 100 and looks at it, in the game's own coordinates: y up.
struct RendererTest : testing::Test {
  // The window comes first and goes last, since the renderer draws into it.
  static void SetUpTestSuite() {
    window = Window::Open({.title = "test", .width = 100, .height = 100, .offscreen = true});
    ASSERT_TRUE(window);
    renderer = Renderer::Create();
  }
  static void TearDownTestSuite() {
    renderer.reset();
    window.reset();
  }

  RendererTest() {
    // The sink holds `this` and so has to be removed in the destructor, while `log` still exists.
    SetLogSink([this](LogLevel, std::string_view line) { log.emplace_back(line); });
    canvas.Begin();
  }
  ~RendererTest() override { SetLogSink({}); }

  static std::shared_ptr<Texture> Plain(int width, int height, Rgba color) {
    Pixels pixels(width, height);
    // Copies four bytes starting at `r`, which relies on the channels of Rgba lying one after the
    // other.
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) std::copy_n(&color.r, 4, pixels.At(x, y));
    return Texture::Create(std::move(pixels), "Test/Picture");
  }
  // The lower left corner is at the origin, so the place given to Add is that corner. Without a
  // texture, the tint alone gives the colour.
  static std::shared_ptr<Mesh> Square(float size,
                                      const std::shared_ptr<Texture>& texture = nullptr) {
    auto mesh = std::make_shared<Mesh>();
    mesh->AddPicture(texture, {0, 0, size, size}, {0, 0, 1, 1});
    return mesh;
  }
  // Corners run counterclockwise from (radius, 0), and the middle is at the origin.
  static std::shared_ptr<Mesh> Disc(float radius, int corners) {
    std::vector<Vec2> outline;
    for (int i = 0; i < corners; ++i) {
      const float turn = float(i) * 6.2831853f / float(corners);
      outline.push_back(Vec2{std::cos(turn), std::sin(turn)} * radius);
    }
    auto mesh = std::make_shared<Mesh>();
    mesh->AddShape(outline, {});
    return mesh;
  }
  void Add(const std::shared_ptr<Mesh>& mesh, Vec2 at, Color tint = {},
           const std::shared_ptr<Material>& material = nullptr) {
    canvas.Add(mesh, Affine::Move(at), tint, material);
  }
  // Ends the recording, draws it and reads the screen back. Called again without Begin it shows
  // the same recording, which some tests use to see a changed texture; a new scene needs Begin
  // first.
  void Draw() {
    canvas.End();
    renderer->BeginFrame({100, 100}, Ink);
    renderer->Draw(canvas, {});
    renderer->EndFrame();
    seen = renderer->ReadPixels();
  }
  Rgba At(int x, int y) const {
    // Rows in memory start at the top, while the game counts from below: y = 0 is row 99.
    const uint8_t* pixel = seen.At(x, 99 - y);
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
  }

  static inline std::unique_ptr<Window> window;
  static inline std::unique_ptr<Renderer> renderer;
  Canvas canvas;
  Pixels seen;
  std::vector<std::string> log;
};

/// One step of rounding is the driver's.
MATCHER_P(Near, color, "") {
  // Converted to bytes first, so the comparison is between what can be stored. Each channel may be
  // off by one.
  const Rgba wanted = color;
  const auto near = [](int a, int b) { return std::abs(a - b) <= 1; };
  *result_listener << fmt::format("{} {} {} {}", arg.r, arg.g, arg.b, arg.a);
  return near(arg.r, wanted.r) && near(arg.g, wanted.g) && near(arg.b, wanted.b) &&
         near(arg.a, wanted.a);
}
}  // namespace

TEST_F(RendererTest, LaterGraphicsCoverEarlierOnesInExactColours) {
  Add(Square(40, Plain(8, 8, Sun)), {10, 10});
  Add(Square(40), {30, 30}, Mint);
  Add(Square(10), {80, 80}, Color{}.WithAlpha(0.5f));
  Draw();
  EXPECT_EQ(At(5, 5), Rgba(Ink));
  EXPECT_EQ(At(20, 20), Rgba(Sun));
  // This point is in both squares, 10 to 50 and 30 to 70, and the later one wins.
  EXPECT_EQ(At(40, 40), Rgba(Mint));
  // White at half strength over the background gives the middle between the two. Blending is
  // rounded, so this check allows for it.
  EXPECT_THAT(At(85, 85), Near(Lerp(Ink, Color{}, 0.5f).WithAlpha(1)));
}

TEST_F(RendererTest, ClipsAndMasksCutWhatIsInside) {
  const auto disc = Disc(20, 32);
  canvas.PushClip({10, 10, 20, 20});
  Add(Square(100), {}, Sun);
  canvas.PopClip();
  canvas.PushMask(disc, Affine::Move({70, 70}));
  Add(Square(100), {}, Mint);
  // The discs have a radius of 20 around x = 70 and x = 90. Only what lies in both, about 70 to 90
  // at this height, may become yellow.
  canvas.PushMask(disc, Affine::Move({90, 70}));
  Add(Square(100), {}, Sun);
  canvas.PopClip();
  canvas.PopClip();
  Add(Square(5), {}, Sun);
  Draw();
  EXPECT_EQ(At(20, 20), Rgba(Sun));
  EXPECT_EQ(At(9, 20), Rgba(Ink));
  // The clip reaches from 10 to 30, so pixel 29 is the last one inside.
  EXPECT_EQ(At(30, 20), Rgba(Ink));
  EXPECT_EQ(At(60, 70), Rgba(Mint));
  EXPECT_EQ(At(80, 70), Rgba(Sun)) << "in both discs";
  EXPECT_EQ(At(95, 70), Rgba(Ink)) << "in the inner one only";
  // 17 to the left and 17 down is about 24 from the centre: inside the square around the disc but
  // outside the disc.
  EXPECT_EQ(At(53, 53), Rgba(Ink)) << "the disc's corner";
  EXPECT_EQ(At(2, 2), Rgba(Sun));
}

TEST_F(RendererTest, ACanvasInsideAnotherKeepsItsClipsAndMasks) {
  Canvas picture;
  picture.Begin();
  picture.PushClip({0, 0, 20, 20});
  picture.Add(Square(100), {}, Sun);
  picture.PopClip();
  picture.PushMask(Disc(20, 32), Affine::Move({50, 50}));
  picture.Add(Square(100), {}, Mint);
  picture.End();
  canvas.PushClip({0, 0, 60, 100});
  // The move applies to the picture's own clip and mask, too: the clip becomes 10 to 30 and the
  // disc's centre 60, 50. The clip around it was set on the outer canvas and stays at 0 to 60.
  canvas.Add(picture, Affine::Move({10, 0}));
  canvas.PopClip();
  Draw();
  EXPECT_EQ(At(5, 10), Rgba(Ink)) << "moved";
  EXPECT_EQ(At(25, 10), Rgba(Sun));
  EXPECT_EQ(At(35, 10), Rgba(Ink)) << "its own clip";
  EXPECT_EQ(At(55, 50), Rgba(Mint));
  EXPECT_EQ(At(43, 33), Rgba(Ink)) << "the disc's corner";
  EXPECT_EQ(At(65, 50), Rgba(Ink)) << "the clip around it";
}

TEST_F(RendererTest, AThinBarIsNoThickerAtItsRoundEnds) {
  auto bar = std::make_shared<Mesh>();
  // Two units high and pointed at both ends. Placed at 50 it fills exactly rows 49 and 50, and
  // smoothing the edges must not spill into 48 or 51, even close to the points.
  const Vec2 corners[] = {{39, 1}, {-39, 1}, {-40, 0}, {-39, -1}, {39, -1}, {40, 0}};
  bar->AddShape(corners, {});
  Add(bar, {50, 50}, Sun);
  Draw();
  for (const int x : {12, 50, 87}) {
    EXPECT_EQ(At(x, 48), Rgba(Ink)) << x;
    EXPECT_EQ(At(x, 49), Rgba(Sun)) << x;
    EXPECT_EQ(At(x, 50), Rgba(Sun)) << x;
    EXPECT_EQ(At(x, 51), Rgba(Ink)) << x;
  }
}

TEST_F(RendererTest, AHalfClearShapeIsEvenInside) {
  auto shape = std::make_shared<Mesh>();
  const Vec2 corners[] = {{-30, -20}, {-20, -30}, {20, -30}, {30, -20},
                          {30, 20},   {20, 30},   {-20, 30}, {-30, 20}};
  shape->AddShape(corners, {});
  // Fractions and a slight turn keep the edges off the pixel grid, where overlaps between the
  // inside and its smoothed rim would show.
  canvas.Add(shape, Affine::Move({50.3f, 49.8f}) * Affine::Turn(0.3f), Color{}.WithAlpha(0.5f));
  Draw();
  int uneven = 0;
  for (int y = 25; y < 75; ++y)
    for (int x = 25; x < 75; ++x)
      uneven += Vec2{float(x) - 50, float(y) - 50}.Length() < 27 && At(x, y) != At(50, 50);
  EXPECT_EQ(uneven, 0);
  EXPECT_NE(At(50, 50), Rgba(Ink));
}

// What lies behind it isn't drawn, so any gap would be a dark speck.
TEST_F(RendererTest, ATurnedShapeHasNoGaps) {
  const auto disc = Disc(47.3f, 60);
  int gaps = 0;
  for (int turn = 0; turn < 150; ++turn) {
    canvas.Begin();
    // The turns go in steps of 0.01 up to 1.49, so the inner edges between triangles cross the
    // pixels at many angles. The radius of 44 leaves out the smoothed rim of a disc of 47.3.
    canvas.Add(disc, Affine::Move({50.3f, 49.8f}) * Affine::Turn(float(turn) * 0.01f), Sun);
    Draw();
    for (int y = 0; y < 100; ++y)
      for (int x = 0; x < 100; ++x)
        gaps += Vec2{float(x) - 50, float(y) - 50}.Length() < 44 && At(x, y) != Rgba(Sun);
  }
  EXPECT_EQ(gaps, 0);
}

TEST_F(RendererTest, NoPartOfAHalfClearShapeIsDrawnTwice) {
  const std::vector<Vec2> shapes[] = {
      {{-4, 40}, {4, 40}, {36, -40}, {-36, -40}},  // a cone of light
      {{-36, -40}, {36, -40}, {4, 40}, {-4, 40}},  // the other way round
      {{-40, -36}, {40, -36}, {0, 40}},           {{0, -40}, {40, 0}, {0, 40}, {-40, 0}},
      {{-44, -40}, {-4, -40}, {44, 40}, {4, 40}},
  };
  for (const std::vector<Vec2>& corners : shapes) {
    canvas.Begin();
    auto shape = std::make_shared<Mesh>();
    shape->AddShape(corners, {});
    canvas.Add(shape, Affine::Move({50, 50}), Color{}.WithAlpha(0.5f));
    Draw();
    int brighter = 0;
    for (int y = 0; y < 100; ++y)
      for (int x = 0; x < 100; ++x) brighter += At(x, y).r > At(50, 50).r;
    EXPECT_EQ(brighter, 0) << "the shape from " << corners[0].x << ", " << corners[0].y;
  }
}

TEST_F(RendererTest, ATextureTakesUpdatesAndRepeats) {
  const auto texture = Plain(16, 16, Sun);  // drivers treat powers of two differently
  auto tiles = std::make_shared<Mesh>();
  // Texture coordinates up to 4 repeat the picture four times each way: 64 / 4 = 16 pixels a tile,
  // one for each texel.
  tiles->AddPicture(texture, {0, 0, 64, 64}, {0, 0, 4, 4});
  Add(tiles, {});
  Draw();
  EXPECT_EQ(At(60, 60), Rgba(Sun));

  Pixels half(8, 16);
  std::fill(half.bytes.begin(), half.bytes.end(), 255);
  // Replaces columns 0 to 7 and leaves 8 to 15. The next Draw uses the old recording, so the
  // change has to arrive through the texture itself. In tile 2, pixel 36 is then white and pixel
  // 44 still yellow.
  texture->Update(0, 0, half);
  Draw();
  for (int tile = 0; tile < 4; ++tile) {
    EXPECT_EQ(At(tile * 16 + 4, 30), Rgba(Color{}));
    EXPECT_EQ(At(tile * 16 + 12, 30), Rgba(Sun));
  }
  // 9 + 8 = 17 is one column too many. The update is refused with a single line that names the
  // texture.
  texture->Update(9, 0, half);
  EXPECT_THAT(log, testing::ElementsAre(testing::HasSubstr("Test/Picture")));
}

TEST_F(RendererTest, APictureInItsOwnSizeIsSharpWhereverItStandsInAnAtlas) {
  constexpr int Width = 2044, First = 1900;
  Pixels checks(Width, 8);
  // Neighbours are either white or fully clear, so the least shift or blur gives a mixed colour.
  // Far to the right in a wide atlas, rounding of the texture coordinates matters most.
  for (int y = 0; y < 8; ++y)
    for (int x = 0; x < Width; ++x) std::fill_n(checks.At(x, y), 4, (x + y) % 2 ? 255 : 0);
  auto part = std::make_shared<Mesh>();
  part->AddPicture(Texture::Create(checks, "atlas"), {0, 0, 100, 8},
                   {float(First) / Width, 0, 100.f / Width, 1});
  Add(part, {0, 10});
  Draw();
  for (int x = 0; x < 100; ++x)
    EXPECT_EQ(At(x, 17), Rgba(*checks.At(First + x, 0) ? Color{} : Ink)) << x;
}

TEST_F(RendererTest, APictureDrawnSmallShowsTheMeanOfItsPixels) {
  // Odd sides and powers of two are halved, too.
  for (const int side : {60, 61, 64}) {
    Pixels checks(side, side);
    for (int y = 0; y < side; ++y)
      for (int x = 0; x < side; ++x) {
        std::fill_n(checks.At(x, y), 3, (x + y) % 2 ? 255 : 0);
        checks.At(x, y)[3] = 255;
      }
    canvas.Begin();
    // At a quarter of its size, a pixel covers about 4 x 4 texels, half of them black and half
    // white. Their mean is 127.5, stored as 128; reading only a few texels would bring out a
    // pattern instead.
    Add(Square(float(side) / 4, Texture::Create(checks, "checks")), {});
    Draw();
    // Walks along a diagonal away from the edges: 2, 12 up to 12, 2.
    for (int i = 2; i < 13; ++i) EXPECT_THAT(At(i, 14 - i), Near(Rgba(128, 128, 128, 255))) << side;
  }
}

TEST_F(RendererTest, ASmallerPictureDoesntShowItsOtherSideAtTheEdge) {
  Pixels sky(90, 90);
  std::fill(sky.bytes.begin(), sky.bytes.end(), 255);
  // Only the last row is black, and it is at the bottom. Textures can repeat, so smoothing at the
  // top edge could reach round to this row and darken it.
  for (int x = 0; x < 90; ++x) std::fill_n(sky.At(x, 89), 3, 0);
  const auto texture = Texture::Create(std::move(sky), "sky");
  for (const float size : {80.f, 60.f, 45.f, 30.f}) {
    Add(Square(size, texture), {});
    Draw();
    EXPECT_THAT(At(10, int(size) - 1), Near(Color{})) << size;
    // The fixture has begun the canvas for the first size; this begins it for the next.
    canvas.Begin();
  }
}

TEST_F(RendererTest, APictureLooksTheSameWhateverIsKeptOfIt) {
  renderer->SetPatient(true);
  Pixels noise(90, 90);
  // Uneven but the same at each run, so a difference comes from how the picture is kept.
  for (size_t i = 0; i < noise.bytes.size(); ++i) noise.bytes[i] = uint8_t(i * i / 7);
  const std::vector<uint8_t> file = EncodePng(noise);
  std::map<float, std::vector<uint8_t>> looks;
  using enum Texture::Kept;
  for (const Texture::Kept kept : {Whole, Half, Size}) {
    Texture::Keep(kept);
    std::string error;
    const auto texture = Texture::Read({file.begin(), file.end()}, "noise", error);
    // The sizes must rise. A halved texture is enough for 20 and 45, but at 90 each pixel is
    // needed, and the same texture has to become whole again.
    for (const float size : {20.f, 45.f, 90.f}) {
      canvas.Begin();
      // In the outermost pixels the driver may take another size.
      canvas.PushClip({4, 4, size - 8, size - 8});
      Add(Square(size, texture), {});
      canvas.PopClip();
      Draw();
      // The first way of keeping stores its result for each size; the later ones find it there and
      // are compared with it.
      const std::vector<uint8_t>& whole = looks.try_emplace(size, seen.bytes).first->second;
      int off = 0;
      for (size_t i = 0; i < whole.size(); ++i)
        off = std::max(off, std::abs(whole[i] - seen.bytes[i]));
      EXPECT_LE(off, 2) << size;
      EXPECT_EQ(texture->IsHalved(), kept == Half && size < 90) << size;
    }
  }
  // This setting is shared by all textures, so it is put back for the tests that follow.
  Texture::Keep(Whole);
  renderer->SetPatient(false);
}

TEST_F(RendererTest, AFrameWithAStretchedMiddleDoesWithHalfItsSize) {
  renderer->SetPatient(true);
  Pixels white(90, 90);
  std::ranges::fill(white.bytes, 255);
  const std::vector<uint8_t> file = EncodePng(white);
  Texture::Keep(Texture::Kept::Half);
  for (const bool hasCorner : {true, false}) {
    std::string error;
    const auto texture = Texture::Read({file.begin(), file.end()}, "frame", error);
    const auto frame = std::make_shared<Mesh>();
    // The corner takes 0.25 x 90 = 22.5 texels for 10 pixels, more than two for each, so half the
    // size is enough for it.
    if (hasCorner) frame->AddPicture(texture, {0, 0, 10, 10}, {0, 0, 0.25f, 0.25f});
    // The middle spreads 45 texels over 80 pixels. By itself it keeps the full size, but together
    // with the corner it counts as stretched and doesn't prevent the halving.
    frame->AddPicture(texture, {10, 10, 80, 80}, {0.25f, 0.25f, 0.5f, 0.5f});
    canvas.Begin();
    Add(frame, {});
    Draw();
    EXPECT_EQ(texture->IsHalved(), hasCorner);
  }
  Texture::Keep(Texture::Kept::Whole);
  renderer->SetPatient(false);
}

TEST_F(RendererTest, MaterialsWithoutARunOfTheirOwn) {
  const auto picture = Square(20, Plain(4, 4, Sun));
  // The tint says how much colour stays: black gives pure gray, and the white of the next picture
  // leaves the colours as they are.
  Add(picture, {0, 0}, {0, 0, 0, 1}, std::make_shared<Material>("Grayscale"));
  Add(picture, {20, 0}, {}, std::make_shared<Material>("Grayscale"));
  Add(picture, {40, 0}, {}, std::make_shared<Material>("Glow"));
  const auto shadow = std::make_shared<Material>("Shadow");
  shadow->SetVector("_ShadowOffset", {10, 10, 0, 0});
  shadow->SetColor("_ShadowColor", Mint);
  Add(picture, {60, 0}, {}, shadow);
  Draw();
  const float gray = 0.3f * Sun.r + 0.59f * Sun.g + 0.11f * Sun.b;
  EXPECT_THAT(At(10, 10), Near(Color{gray, gray, gray, 1}));
  EXPECT_EQ(At(30, 10), Rgba(Sun));
  // Glow adds its colour to the background instead of covering it.
  EXPECT_THAT(At(50, 10), Near(Color{Sun.r + Ink.r, Sun.g + Ink.g, Sun.b + Ink.b, 1}));
  // The shadow is moved by 10, 10 and covers 70 to 90 by 10 to 30. This pixel is in both, so the
  // picture must lie on top; the next one is in the shadow alone.
  EXPECT_EQ(At(70, 10), Rgba(Sun));
  EXPECT_EQ(At(85, 25), Rgba(Mint));
}

TEST_F(RendererTest, EveryShaderPaints) {
  const auto pattern = Plain(4, 4, {255, 255, 255, 255});
  for (const char* name : {"Halftone", "Bag", "Tiled", "Stripes", "Glitch"}) {
    const auto material = std::make_shared<Material>(name);
    material->SetColor("_Color", Mint);
    // With both colours the same, it doesn't matter where a stripe or a dot falls: the checked
    // pixel has one right answer.
    material->SetColor("_Color2", Mint);
    canvas.Begin();
    Add(Square(50, pattern), {}, {}, material);
    Draw();
    // Only the bag keeps white as it is.
    EXPECT_THAT(At(25, 25), Near(std::string_view(name) == "Bag" ? Color{} : Mint)) << name;
    EXPECT_EQ(At(75, 25), Rgba(Ink)) << name;
  }
  // A shader that is unknown or doesn't build would have left a line here.
  EXPECT_THAT(log, testing::IsEmpty());
}

TEST_F(RendererTest, GlyphsHaveAnOutlineAndNoBoxAroundThem) {
  // A bar whose edges lie 6 texels from the middle.
  Pixels field(32, 32, Pixels::Kind::Distance);
  for (int x = 0; x < 32; ++x)
    for (int y = 0; y < 32; ++y)
      *field.At(x, y) = Rgba::Byte(0.5f + (6 - std::abs(float(x) - 15.5f)) / 16);
  const auto page = Texture::Create(std::move(field), "glyphs");
  auto bar = std::make_shared<Mesh>();
  Vertex corner;
  corner.fill = Vertex::Glyph;
  corner.texture = bar->Use(page);
  corner.color = Sun;
  corner.outline = Mint;
  corner.outlineWidth = 128;  // 4 texels
  std::array<Vertex, 4> corners{corner, corner, corner, corner};
  // Corner 0 is at the lower left and takes v = 1, as rows in the texture run downwards.
  corners[0].uv = {0, 1}, corners[1].uv = {0, 0}, corners[2].uv = {1, 0}, corners[3].uv = {1, 1};
  corners[1].position = {0, 64}, corners[2].position = {64, 64}, corners[3].position = {64, 0};
  bar->AddQuad(corners);
  Add(bar, {});
  canvas.Add(bar, Affine::Move({80, 80}) * Affine::Scale({0.1f, 0.1f}));
  Draw();
  // The bar is drawn at two pixels per texel. Pixel 32 is in its middle, pixel 16 is nearly 2
  // texels outside the edge and so within the outline of 4, and pixel 8 is almost 6 outside and
  // gets nothing.
  EXPECT_EQ(At(32, 32), Rgba(Sun));
  EXPECT_EQ(At(16, 32), Rgba(Mint));
  EXPECT_EQ(At(8, 32), Rgba(Ink));
  // At a tenth of the size, a texel is much smaller than a pixel. The left column of the glyph's
  // square must still stay clear.
  EXPECT_EQ(At(80, 83), Rgba(Ink)) << "a tiny one";
}

TEST_F(RendererTest, APictureThatCannotBeDrawnShowsAPlaceholderAndOneLine) {
  const auto large = Plain(40000, 1, Sun);
  const auto lost = Plain(4, 4, Sun);
  {
    // Another context has it already.
    const auto other = Renderer::Create();
    Canvas elsewhere;
    elsewhere.Begin();
    elsewhere.Add(Square(10, lost), {});
    elsewhere.End();
    other->BeginFrame({100, 100}, {});
    other->Draw(elsewhere, {});
    other->EndFrame();
  }
  Add(Square(40, large), {});
  Add(Square(40, lost), {50, 50});
  Draw();
  // The second frame must not repeat the messages: two pictures, two lines.
  Draw();
  for (const Rgba color : {At(20, 20), At(70, 70)}) {
    EXPECT_NE(color, Rgba(Ink));
    EXPECT_NE(color, Rgba(Sun));
  }
  EXPECT_EQ(log.size(), 2u);
  EXPECT_THAT(log[0], testing::HasSubstr("40000"));
}

TEST_F(RendererTest, PanelsLieOverTheGameAndLeaveItAlone) {
  DebugOverlay overlay({}, {100, 100});
  Add(Square(50), {}, Sun);
  // Repeated because the panels are painted with settings of their own. If any were left behind,
  // the game's drawing would go wrong from the second frame on.
  for (int frame = 0; frame < 3; ++frame) {
    Draw();
    EXPECT_EQ(At(10, 10), Rgba(Sun));
    overlay.Begin({100, 100}, 0.1);
    // ImGui counts from the top, so 90 to 100 is the lowest strip, where At finds it at y = 5.
    ImGui::GetForegroundDrawList()->AddRectFilled({0, 90}, {20, 100}, IM_COL32(255, 0, 0, 255));
    overlay.End();
    overlay.Paint();
    // Draw read the screen before the panel was painted, so it has to be read again.
    seen = renderer->ReadPixels();
    EXPECT_EQ(At(10, 5), Rgba(255, 0, 0, 255));
    EXPECT_EQ(At(30, 5), Rgba(Sun));
  }
}

TEST(Picture, SurvivesPngAndSaysWhatIsWrong) {
  Pixels pixels(3, 2);
  // 3 x 2 pixels with 4 channels give 24 different values, 1 to 231. A swapped row or channel
  // can't go unnoticed.
  for (size_t i = 0; i < pixels.bytes.size(); ++i) pixels.bytes[i] = uint8_t(i * 10 + 1);
  std::vector<uint8_t> file = EncodePng(pixels);
  std::string error;
  const auto decoded = DecodePng(file, error);
  ASSERT_TRUE(decoded) << error;
  EXPECT_EQ(decoded->width, 3);
  EXPECT_EQ(decoded->bytes, pixels.bytes);

  // Cut in half, the file still begins like a PNG but ends too early. It has to give no picture
  // and a reason, and empty input has to be refused as well.
  file.resize(file.size() / 2);
  EXPECT_FALSE(DecodePng(file, error));
  EXPECT_FALSE(error.empty());
  EXPECT_FALSE(DecodePng({}, error));
}
