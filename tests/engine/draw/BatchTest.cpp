/*
 * Counts what the renderer does to put graphics together, without drawing on a screen. Tests
 * change a list of items, record it into a canvas, draw it and read the statistics: runs, vertices
 * in use and vertices written anew. Frame records and draws, while Draw repeats the last
 * recording; the difference shows what is noticed without recording again. A picture has four
 * vertices, and most of the expected numbers follow from that.
 */
#include "engine/draw/Material.h"
#include "engine/draw/Renderer.h"

namespace {
std::shared_ptr<Texture> MakeTexture(Pixels::Kind kind = Pixels::Kind::Color) {
  return Texture::Create(Pixels(4, 4, kind), "test");
}

// The pictures stand side by side, each 10 x 10, in one mesh with 4 vertices per picture.
std::shared_ptr<Mesh> Picture(const std::shared_ptr<Texture>& texture, int count = 1) {
  auto mesh = std::make_shared<Mesh>();
  for (int i = 0; i < count; ++i) mesh->AddPicture(texture, {i * 10.f, 0, 10, 10}, {0, 0, 1, 1});
  return mesh;
}

/// A screen of 1000 x 1000 with graphics that the test moves about.
struct BatchTest : testing::Test {
  struct Item {
    std::shared_ptr<Mesh> mesh;
    Affine placement = {};
    Color tint = {};
    std::shared_ptr<Material> material = nullptr;
  };

  // The result refers to the renderer's own statistics, so read it before the next frame.
  const DrawStats& Frame() {
    canvas.Begin();
    for (const Item& item : items) canvas.Add(item.mesh, item.placement, item.tint, item.material);
    canvas.End();
    return Draw();
  }
  const DrawStats& Draw() {
    renderer->BeginFrame({1000, 1000}, {});
    renderer->Draw(canvas, {});
    renderer->EndFrame();
    return renderer->Stats();
  }

  std::unique_ptr<Renderer> renderer = Renderer::CreateNull();
  Canvas canvas;
  std::vector<Item> items;
};
}  // namespace

TEST_F(BatchTest, PicturesAndTextsInAnyOrderShareFewRuns) {
  std::vector<std::shared_ptr<Texture>> atlases;
  for (int i = 0; i < 10; ++i) atlases.push_back(MakeTexture());
  const auto glyphs = MakeTexture(Pixels::Kind::Distance);
  uint32_t random = 7;
  for (int i = 0; i < 550; ++i) {
    // A fixed start and wrapping 32-bit arithmetic give the same mixture at each run. About 3 in
    // 11 items are texts, and the others spread over ten atlases.
    random = random * 1664525 + 1013904223;
    const bool text = (random >> 16) % 11 < 3;
    items.push_back({text ? Picture(glyphs, 12) : Picture(atlases[(random >> 20) % 10]),
                     Affine::Move({float(i), float(i)}),
                     {}});
  }
  // Ten atlases and the glyphs make eleven textures, which still fit into one run.
  EXPECT_EQ(Frame().runs, 1);

  // More atlases than can be bound together.
  for (int i = 0; i < 20; ++i) items.push_back({Picture(MakeTexture())});
  EXPECT_LE(Frame().runs, 3);
}

TEST_F(BatchTest, OnlyWhatChangedIsWorkedOut) {
  const auto texture = MakeTexture();
  for (int i = 0; i < 50; ++i) items.push_back({Picture(texture)});
  // 50 pictures with 4 corners each. Drawn again unchanged, they cost no writing at all.
  EXPECT_EQ(Frame().written, 200);
  EXPECT_EQ(Frame().written, 0);
  EXPECT_EQ(Draw().written, 0);

  items[3].placement.origin = {5, 5};
  EXPECT_EQ(Frame().written, 4);
  items[3].mesh->SetColor(Color::Hex(0xFFC93C));
  EXPECT_EQ(Draw().written, 4) << "no new recording is needed";
  items[4].material = std::make_shared<Material>("Grayscale");
  Frame();
  items[4].material->SetFloat("_Lighten", 0.3f);
  EXPECT_EQ(Draw().written, 4);

  // The same number of corners and triangles, but other triangles.
  const std::vector<Vertex> corners = items[5].mesh->Vertices();
  // The same square, cut and wound in another way. The corners alone would look unchanged, so the
  // triangles must be compared, too; here everything is written again.
  static constexpr uint16_t Triangles[] = {3, 2, 1, 3, 1, 0};
  items[5].mesh->Clear();
  items[5].mesh->Use(texture);
  items[5].mesh->Add(corners, Triangles);
  EXPECT_EQ(Draw().written, 200);

  // It grows: what comes after it has to move.
  items[3].mesh->AddPicture(texture, {0, 0, 5, 5}, {0, 0, 1, 1});
  // 49 pictures with 4 corners and one mesh that now has 8 make 204.
  EXPECT_EQ(Draw().vertices, 204);
  std::swap(items[0], items[1]);
  EXPECT_GT(Frame().written, 0);
  items.clear();
  EXPECT_EQ(Frame().runs, 0);
}

TEST_F(BatchTest, WhatCannotBeSeenCostsNothing) {
  const auto texture = MakeTexture();
  // One ends at x = -10, one begins above the top edge at 1000, one is fully clear and one is
  // empty.
  items = {{Picture(texture), Affine::Move({-20, 0})},
           {Picture(texture), Affine::Move({500, 1001})},
           {Picture(texture), {}, Color{}.WithAlpha(0)},
           {std::make_shared<Mesh>()}};
  EXPECT_EQ(Frame().vertices, 0);
  // Now it reaches from -5 to 5, and a picture seen in part counts with all its corners.
  items[0].placement = Affine::Move({-5, 0});
  EXPECT_EQ(Frame().vertices, 4);

  canvas.Begin();
  canvas.PushClip({0, 0, 100, 100});
  // Clips narrow each other: 0 to 100 and 50 to 150 leave 50 to 100. The picture at 20 falls
  // outside and the one at 70 stays. After PopClip the one at 20 is visible again, so two pictures
  // make 8 vertices.
  canvas.PushClip({50, 0, 100, 100});
  canvas.Add(items[0].mesh, Affine::Move({20, 20}));
  canvas.Add(items[0].mesh, Affine::Move({70, 20}));
  canvas.PopClip();
  canvas.Add(items[0].mesh, Affine::Move({20, 20}));
  canvas.PopClip();
  canvas.End();
  EXPECT_EQ(Draw().vertices, 8);
  EXPECT_EQ(Draw().runs, 1) << "clips need no run of their own";

  canvas.Begin();
  for (int i = 0; i < 40; ++i) {
    canvas.PushClip({i * 10.f, 0, 10, 10});
    canvas.Add(items[0].mesh, Affine::Move({i * 10.f, 0}));
    canvas.PopClip();
  }
  canvas.End();
  // A run has room for a limited number of clips, and forty need a second one.
  EXPECT_EQ(Draw().runs, 2) << "unless there are very many";
}

TEST_F(BatchTest, OnlyMaterialsWithTheirOwnProgramBreakRuns) {
  const auto texture = MakeTexture();
  for (const char* shader : {"Grayscale", "Glow", "Shadow", "Picture"})
    items.push_back({Picture(texture), {}, {}, std::make_shared<Material>(shader)});
  EXPECT_EQ(Frame().runs, 1);
  // Four pictures with 4 corners and 4 more for the shadow.
  EXPECT_EQ(Draw().vertices, 20) << "a shadow is a second picture";
  items.insert(items.begin() + 2,
               {Picture(texture), {}, {}, std::make_shared<Material>("Stripes")});
  // The runs before and after the stripes can't be joined, as that would change what lies on top.
  EXPECT_EQ(Frame().runs, 3);
}

TEST_F(BatchTest, TexturesGoWithTheirLastUser) {
  // Only a weak pointer leaves the lambda. From then on the mesh in `items` keeps the texture
  // alive.
  const std::weak_ptr<Texture> texture = [&] {
    auto made = MakeTexture();
    items = {{Picture(made)}};
    return made;
  }();
  Frame();
  EXPECT_FALSE(texture.expired());
  items.clear();
  // Emptying the list isn't all: the canvas has to be recorded anew before the last frame's
  // graphics are let go.
  Frame();
  EXPECT_TRUE(texture.expired());
}
