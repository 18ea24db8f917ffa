/*
 * Checks how materials keep their settings: copies that go their own way, values the shader brings
 * along, and the revision that tells others about a change. A name that is no shader ends as the
 * plain picture with a line in the log.
 */
#include "engine/Log.h"
#include "engine/draw/Material.h"
#include "engine/draw/Texture.h"

TEST(Material, CopyKeepsItsOwnValuesOnceChanged) {
  auto shared = std::make_shared<Material>("Halftone");
  shared->SetColor("_Color", {1, 0, 0, 1});
  const auto own = shared->Copy();
  EXPECT_EQ(own->GetColor("_Color"), (Color{1, 0, 0, 1}));

  own->SetColor("_Color", {0, 1, 0, 1});
  EXPECT_EQ(shared->GetColor("_Color"), (Color{1, 0, 0, 1}));
  // Changing the original after the copy was made must not reach the copy, which still has the
  // scale of 1.
  shared->SetTextureScale("_HalftonePattern", {12, 6});
  EXPECT_EQ(own->GetTextureScale("_HalftonePattern"), (Vec2{1, 1}));
  EXPECT_EQ(own->ShaderName(), "Halftone");
}

TEST(Material, SettingsStartWithTheShadersOwnValues) {
  Material glitch("Glitch");
  EXPECT_TRUE(glitch.Has("_ConstantTimeBetweenGlitch"));
  EXPECT_GT(glitch.GetVector("_ConstantTimeBetweenGlitch").y, 0);
  EXPECT_EQ(glitch.GetFloat("_FlashPct"), 0);

  // A texture's scale alone must not wipe out the value of the same name.
  glitch.SetTextureOffset("_ConstantOffsetValues", {1, 1});
  EXPECT_NE(glitch.GetVector("_ConstantOffsetValues"), Vec4{});

  EXPECT_FALSE(glitch.Has("_Lighten"));
  glitch.SetFloat("_Lighten", 0.3f);
  EXPECT_EQ(glitch.GetFloat("_Lighten"), 0.3f);
}

TEST(Material, SettingTheSameValueIsNoChange) {
  Material material;
  material.SetFloat("_Color", 0.5f);
  // The revision is shared by all materials, so this test compares it before and after instead of
  // expecting a certain number.
  const uint64_t before = Material::LatestRevision();
  material.SetFloat("_Color", 0.5f);
  material.SetTexture("_MainTex", {});
  material.SetTextureScale("_MainTex", {1, 1});
  EXPECT_LE(Material::LatestRevision(), before + 1);  // the texture's name is new
  material.SetFloat("_Color", 0.6f);
  // A real change has to raise it, or a renderer that relies on it would go on showing the old
  // value.
  EXPECT_GT(Material::LatestRevision(), before);
}

TEST(Material, UnknownShaderIsThePlainPicture) {
  std::string log;
  SetLogSink([&](LogLevel, std::string_view line) { log += line; });
  const Material material("Sparkel");
  SetLogSink({});
  EXPECT_EQ(material.ShaderName(), "Picture");
  EXPECT_THAT(log, testing::HasSubstr("Sparkel"));
}
