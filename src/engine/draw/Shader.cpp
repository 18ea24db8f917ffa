/*
 * Keeps the table of shaders with their settings' defaults, and joins the GLSL text to be
 * compiled. Fragment code is a chain: version and defines, inputs and helpers, texture lookup,
 * fill, `Paint`, and a `main` that cuts the result to clip and mask. Pieces use names from those
 * before them, so the order is fixed. Shaders of the kind `Own` carry a `Paint`; where none is
 * given, the shared fill is used.
 */
#include "engine/draw/Shader.h"

#include "engine/Log.h"

namespace {
using Default = Shader::Default;
constexpr Vec4 kWhite{1, 1, 1, 1};

constexpr Default kPlainSettings[] = {{"_Color", kWhite}};
constexpr Default kGrayscaleSettings[] = {{"_Color", kWhite}, {"_Lighten", {}}};
constexpr Default kShadowSettings[] = {
    {"_Color", kWhite}, {"_ShadowOffset", {}}, {"_ShadowColor", {0, 0, 0, 1}}};

// Mixing white with white gives white, so the graphic looks unchanged until a colour is set.
constexpr Default kHalftoneSettings[] = {{"_Color", kWhite}, {"_Color2", kWhite}};
// A cell has a disc in its middle and a quarter of one at each corner, which makes the turned
// grid. At the foot the radius is 0.3535, half the 0.707 from middle to corner, so neighbours just
// touch; halfway up it is 0.177. A part of width 0 means that there is no pattern texture.
constexpr std::string_view kHalftoneCode = R"(
uniform vec4 _Color, _Color2;
uniform sampler2D _HalftonePattern;
uniform vec4 _HalftonePattern_Part, _HalftonePattern_Place;

// Discs on a grid turned by 45 degrees, largest at the foot.
float Dots(vec2 at) {
  vec2 cell = at * 4.0, inner = fract(cell) - 0.5;
  vec2 corner = 0.5 - abs(inner);
  float pixel = max(length(vec2(dFdx(cell.x), dFdy(cell.x))), 1e-6);
  float distance = min(length(inner), length(corner));
  return clamp((0.3535 * (1.0 - Local.y) - distance) / pixel + 0.5, 0.0, 1.0);
}

vec4 Paint() {
  vec2 at = Local * _HalftonePattern_Place.xy + _HalftonePattern_Place.zw;
  float dots = _HalftonePattern_Part.z > 0.0
      ? Part(_HalftonePattern, _HalftonePattern_Part, at).r : Dots(at);
  vec4 color = mix(_Color, _Color2, dots);
  return Fill() * vec4(color.rgb * color.a, color.a);
}
)";

constexpr Default kBagSettings[] = {{"_Color", kWhite},
                                    {"_FriendPlace", {0.27f, 0.19f, 0.44f, 0.44f}}};
constexpr std::string_view kBagCode = R"(
uniform vec4 _Color, _FriendPlace;
uniform sampler2D _Bag, _Friend;
uniform vec4 _Bag_Part, _Friend_Part;

// Three tones of sea green become the same tones of the bag's colour; ink, cream and print stay.
vec3 Dye(vec3 c) {
  vec3 dyed = c.r < 0.22 ? _Color.rgb * mix(0.7, 1.0, clamp((c.r - 0.12) / 0.1, 0.0, 1.0))
                         : mix(_Color.rgb, vec3(1.0), clamp((c.r - 0.22) / 0.34, 0.0, 1.0) * 0.5);
  return mix(c, dyed, smoothstep(0.08, 0.25, min(c.g, c.b) - c.r));
}

vec4 Paint() {
  // The graphic fades as one thing, lest the print does so twice.
  float fade = max(Tint().a, 1e-3);
  vec4 bag = (_Bag_Part.z > 0.0 ? Part(_Bag, _Bag_Part, Local) * Tint() : Fill()) / fade;
  bag.rgb = Dye(bag.rgb / max(bag.a, 1e-3)) * bag.a;
  vec2 at = (Local - _FriendPlace.xy) / _FriendPlace.zw;
  vec4 print = Part(_Friend, _Friend_Part, clamp(at, 0.0, 1.0)) * Tint() / fade;
  if (_Friend_Part.z <= 0.0 || at != clamp(at, 0.0, 1.0)) print = vec4(0.0);
  // Printed on the bag: nothing beside it.
  print *= bag.a;
  return (print + bag * (1.0 - print.a)) * _Color.a * fade;
}
)";

// By default a tile is 360 units wide: a graphic of 720 units shows 720 / 360 = 2.
constexpr Default kTiledSettings[] = {{"_Color", kWhite},
                                      {"_Tile", {1 / 360.f, 1 / 360.f, 1 / 360.f, 1 / 360.f}},
                                      {"_Scale", kWhite},
                                      {"_Offset", {}},
                                      {"_Speed", kWhite}};
// Works in units, so a larger graphic shows more tiles, not larger ones. `_Tile.x` serves both
// directions. No clock is read: movement has to come from changed settings. `Fill` isn't called,
// so the graphic's own edges don't show.
constexpr std::string_view kTiledCode = R"(
uniform vec4 _Color, _Tile, _Scale, _Offset, _Speed;
uniform sampler2D _MainTex;
uniform vec4 _MainTex_Part, _MainTex_Place;

vec4 Paint() {
  vec2 at = (Local * Size * _Scale.xy + _Offset.xy * _Speed.xy) * _Tile.x;
  vec4 pattern = Part(_MainTex, _MainTex_Part, at * _MainTex_Place.xy + _MainTex_Place.zw);
  return pattern * Tint() * vec4(_Color.rgb * _Color.a, _Color.a);
}
)";

constexpr Default kStripesSettings[] = {{"_Color", kWhite},
                                        {"_Color2", {1, 1, 1, 0}},
                                        {"_Tile", {8, 8, 8, 8}},
                                        {"Stripe_Thickness", {0.4f, 0.4f, 0.4f, 0.4f}}};
constexpr std::string_view kStripesCode = R"(
uniform vec4 _Color, _Color2, _Tile, Stripe_Thickness;

vec4 Paint() {
  float across = (Local.x * Size.x + Local.y * Size.y) / max(Size.x + Size.y, 1.0) * _Tile.x;
  float pixel = max(length(vec2(dFdx(across), dFdy(across))), 1e-6);
  float middle = abs(fract(across) - 0.5);
  float stripe = clamp((0.5 * Stripe_Thickness.x - middle) / pixel + 0.5, 0.0, 1.0);
  stripe = Stripe_Thickness.x <= 0.0 ? 0.0 : Stripe_Thickness.x >= 1.0 ? 1.0 : stripe;
  vec4 color = mix(vec4(_Color2.rgb * _Color2.a, _Color2.a),
                   vec4(_Color.rgb * _Color.a, _Color.a), stripe);
  return Fill() * color;
}
)";

// The settings with "Constant" in their name are for the game, which plays the glitch by them.
constexpr Default kGlitchSettings[] = {{"_Color", kWhite},
                                       {"_FlashPct", {}},
                                       {"_HardMixOpacity", {}},
                                       {"_PatternOverlayOpacity", {}},
                                       {"_OffsetAmount", {}},
                                       {"_ConstantTimeFlashWhite", {0.04f, 0.08f, 0, 0}},
                                       {"_ConstantTimeFlashNormal", {0.04f, 0.08f, 0, 0}},
                                       {"_ConstantOffsetValues", {0.06f, -0.04f, 0.09f, -0.05f}},
                                       {"_ConstantHardMixValue", {0.35f, 0.35f, 0.35f, 0.35f}},
                                       {"_ConstantPatternOverlayValue", {0.5f, 0.5f, 0.5f, 0.5f}},
                                       {"_ConstantTimeBetweenGlitch", {0.05f, 0.15f, 0, 0}},
                                       {"_ConstantTimeZeroOffset", {0.6f, 1.6f, 0, 0}}};
// `across / dot(across, across)` is the way in pixels along which `Local.x` grows by 1. On an
// upright graphic 200 pixels wide, `torn` 0.5 and `_OffsetAmount` 0.06 move the lookup by 200 *
// 0.5 * 2 * 0.06 = 12 pixels, which the derivatives of `Uv` turn into texture coordinates. Alpha
// is divided out before the steps at 0.5 and multiplied in again at the end.
constexpr std::string_view kGlitchCode = R"(
uniform vec4 _Color, _FlashPct, _HardMixOpacity, _PatternOverlayOpacity, _OffsetAmount;
uniform sampler2D _DistortTex;
uniform vec4 _DistortTex_Part;
uniform float _GameTime;

float Torn(float row) {
  return fract(sin(row * 12.9898 + floor(_GameTime * 20.0)) * 43758.5453) - 0.5;
}

vec4 Paint() {
  // Without a texture the rows are torn by chance.
  float torn = _DistortTex_Part.z > 0.0 ? Part(_DistortTex, _DistortTex_Part, Local).r - 0.5
                                        : Torn(floor(Local.y * 14.0));
  // Along the graphic, whatever part of the atlas each of its pieces comes from.
  vec2 across = vec2(dFdx(Local.x), dFdy(Local.x));
  vec2 pixels = across / max(dot(across, across), 1e-12) * torn * 2.0 * _OffsetAmount.x;
  vec4 c = FillAt(Uv + dFdx(Uv) * pixels.x + dFdy(Uv) * pixels.y);
  vec3 color = c.rgb / max(c.a, 1e-3);
  color = mix(color, step(0.5, color), _HardMixOpacity.x);
  float line = step(0.5, fract(Local.y * 28.0));
  vec3 overlay = mix(2.0 * color * line, 1.0 - 2.0 * (1.0 - color) * (1.0 - line),
                     step(0.5, color));
  color = mix(color, clamp(overlay, 0.0, 1.0), _PatternOverlayOpacity.x);
  color = mix(color, vec3(1.0), _FlashPct.x) * _Color.rgb;
  return vec4(color * c.a, c.a) * _Color.a;
}
)";

using Effect = Shader::Effect;
// `Shader::Find` falls back on the first row, so the plain picture has to stay there.
constexpr Shader kShaders[] = {
    {"Picture", Effect::Picture, kPlainSettings, {}},
    {"Grayscale", Effect::Grayscale, kGrayscaleSettings, {}},
    {"Glow", Effect::Glow, kPlainSettings, {}},
    {"Shadow", Effect::Shadow, kShadowSettings, {}},
    {"Silhouette", Effect::Silhouette, kPlainSettings, {}},
    {"Halftone", Effect::Own, kHalftoneSettings, kHalftoneCode},
    {"Bag", Effect::Own, kBagSettings, kBagCode},
    {"Tiled", Effect::Own, kTiledSettings, kTiledCode},
    {"Stripes", Effect::Own, kStripesSettings, kStripesCode},
    {"Glitch", Effect::Own, kGlitchSettings, kGlitchCode},
};

// The weight arrives as an unsigned byte: 200 means 200 - 256 = -56. Outline widths become texels:
// 51 of 255 with a spread of 10 gives 2. `kind.x` must stay below 12 and `more.z` below 32, the
// sizes of the arrays they index.
constexpr std::string_view kVertexSource = R"(
precision highp float;
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 outline;
layout(location = 4) in uvec4 kind;  // texture, fill, outline width, softness
layout(location = 5) in uvec4 more;  // weight, glow, clip, effect

uniform vec4 ToPixels[2];  // right, up; origin, size of the target
uniform vec4 Clips[32];    // lower left, upper right in pixels
uniform vec4 Masks[32];    // from a pixel to its place among the masks; 1 for masked
uniform vec4 Textures[12]; // width, height, spread
uniform vec2 Used[12];     // the share of its space that each texture fills
uniform vec4 ToLocal[2];   // for materials: from the canvas to 0..1 in the graphic

out vec2 Uv;
out vec4 Colour;
out vec4 Inside;
out vec2 Local;
FLAT out vec4 Outline;
FLAT out vec4 Edge;  // outline, softness and weight in texels; glow
FLAT out vec4 Picture;  // width, height, spread, texture
FLAT out vec2 Full;
FLAT out vec3 Mask;
FLAT out vec2 Kind;  // fill, effect

void main() {
  vec2 pixel = ToPixels[0].xy * position.x + ToPixels[0].zw * position.y + ToPixels[1].xy;
  gl_Position = vec4((pixel / ToPixels[1].zw * 2.0 - 1.0) / REACH, 0.0, 1.0);
  Full = Used[kind.x];
  Uv = uv * Full;
  Colour = color;
  Outline = outline;
  vec4 area = Clips[more.z];
  Inside = vec4(pixel - area.xy, area.zw - pixel);
  Mask = Masks[more.z].xyz;
  Local = ToLocal[0].xy * position.x + ToLocal[0].zw * position.y + ToLocal[1].xy;
  Picture = vec4(Textures[kind.x].xyz, float(kind.x));
  float weight = float(more.x) - (more.x > 127u ? 256.0 : 0.0);
  Edge = vec4(vec3(float(kind.z) / 255.0, float(kind.w) / 255.0, weight / 127.0) * Picture.z,
              float(more.y) / 255.0);
  Kind = vec2(kind.y, more.w);
}
)";

// `Part` takes derivatives before `fract`, whose jump at a seam would pick far too small a mipmap.
// Within 0..1 it skips `fract`, which would turn 1.0 into 0, the opposite border. In a part from
// 0.5 with width 0.25, `at.x` 2.25 becomes 0.5 + 0.25 * 0.25 = 0.5625.
constexpr std::string_view kFragmentStart = R"(
precision highp float;
// Else some drivers look textures up with 11 bits, and miss by half a texel.
precision highp sampler2D;
in vec2 Uv;
in vec4 Colour;
in vec4 Inside;
in vec2 Local;
FLAT in vec4 Outline;
FLAT in vec4 Edge;
FLAT in vec4 Picture;
FLAT in vec2 Full;
FLAT in vec3 Mask;
FLAT in vec2 Kind;
uniform vec2 Size;
uniform sampler2D MaskTexture, OnlyPicture;
out vec4 Result;

vec4 Tint() { return vec4(Colour.rgb * Colour.a, Colour.a); }

// A part of a texture, side by side beyond 0..1; y up. A whole texture repeats by itself, without
// seams.
vec4 Part(sampler2D picture, vec4 part, vec2 at) {
  vec2 uv = vec2(at.x, 1.0 - at.y);
  if (part.z == 1.0 && part.w == 1.0) return texture(picture, uv);
  vec2 dx = dFdx(uv) * part.zw, dy = dFdy(uv) * part.zw;
  vec2 half_texel = 0.5 / (vec2(textureSize(picture, 0)) * max(part.zw, 1e-6));
  vec2 inner = at == clamp(at, 0.0, 1.0) ? uv : fract(uv);
  return textureGrad(picture, part.xy + clamp(inner, half_texel, 1.0 - half_texel) * part.zw, dx, dy);
}
)";

// In a glyph red 0.5 is the edge: 0.75 with a spread of 8 lies 4 texels inside, at 2 pixels a
// texel 8 pixels. In a solid shape `uv` divided by its change per pixel is the distance in pixels,
// and the nearer edge counts. The top bit of `EFFECT` marks a repeated picture, the rest is the
// effect. Effect 1 borrows `Outline`: rgb for the tint, alpha for the share of white.
constexpr std::string_view kFragmentFill = R"(
vec4 FillAt(vec2 uv) {
  bool repeated = (EFFECT & 128u) != 0u;
  // Half a texel from the border, lest the other side shows; smaller steps of the mipmap have larger
  // ones.
  vec2 one = Full / max(Picture.xy, 1.0), shrunk = 1.5 * fwidth(uv) - one;
  vec2 edge = FILL == 0u ? clamp(shrunk, 0.5 * one, 0.25 * Full) : 0.5 * one;
  vec4 texel = Texel(!repeated ? clamp(uv, edge, Full - edge)
                     : Full == vec2(1.0) ? uv : fract(uv / Full) * Full);
  vec2 dx = dFdx(uv), dy = dFdy(uv);
  if (FILL == 1u) {
    vec2 across = dx * Picture.xy, along = dy * Picture.xy;
    float pixels = inversesqrt(max(0.5 * (dot(across, across) + dot(along, along)), 1e-12));
    float inside = ((texel.r * 2.0 - 1.0) * Picture.z + Edge.z) * pixels;
    // Beyond its spread the texture knows no distance: there the fading has to have ended.
    float soft = min(max(Edge.y * pixels, 1.0),
                     2.0 * max(Picture.z - Edge.x - Edge.z, 0.5) * pixels);
    float sharp = min(1.0, 2.0 * max(Picture.z - Edge.z, 0.5) * pixels);
    float fill = clamp(inside / (Edge.x > 0.0 ? sharp : soft) + 0.5, 0.0, 1.0);
    float around = Edge.x > 0.0 ? clamp((inside + Edge.x * pixels) / soft + 0.5, 0.0, 1.0) : 0.0;
    vec4 ink = vec4(Outline.rgb * Outline.a, Outline.a) * around;
    return mix(ink, Tint(), fill);
  }
  if (FILL == 2u) {
    vec2 pixel = vec2(length(vec2(dx.x, dy.x)), length(vec2(dx.y, dy.y)));
    vec2 inside = clamp(uv / max(pixel, 1e-6) + 0.5, 0.0, 1.0);
    return Tint() * min(inside.x, inside.y);
  }
  uint effect = EFFECT & 127u;
  if (effect == 1u) {
    vec3 gray = vec3(dot(texel.rgb, vec3(0.3, 0.59, 0.11)));
    vec3 color = mix(mix(gray, texel.rgb, Colour.rgb), vec3(texel.a), Outline.a);
    return vec4(color * Outline.rgb, texel.a) * Colour.a;
  }
  if (effect == 2u) return Tint() * texel.a;
  return texel * Tint();
}

vec4 Fill() { return FillAt(Uv); }
)";

// A pixel whose middle lies on the clip's edge is half shown. Glow lowers alpha but not rgb, which
// is already multiplied by it. A 0 in one mask channel hides the pixel.
constexpr std::string_view kFragmentEnd = R"(
void main() {
  vec4 c = Paint();
  vec2 inside = clamp(min(Inside.xy, Inside.zw) + 0.5, 0.0, 1.0);
  float shown = inside.x * inside.y;
#ifdef MASKED
  if (Mask.z > 0.0) {
    vec4 mask = texelFetch(MaskTexture, ivec2(gl_FragCoord.xy + Mask.xy), 0);
    shown *= mask.r * mask.g * mask.b * mask.a;
  }
#endif
  c.a *= 1.0 - Edge.w;
  Result = c * shown;
}
)";

// GLSL wants `#version` first. Vertex and fragment code of one program need the same values here,
// as differing versions or `flat` on one side only won't link.
std::string Start(const ShaderOptions& options) {
  // A driver on the processor draws a rectangle at once, but only where nothing is declared flat.
  return fmt::format("#version {} es\n#define FLAT {}\n#define REACH {}.0\n",
                     options.byNumber ? 320 : 300, options.onProcessor ? "" : "flat",
                     options.onProcessor ? kProcessorReach : 1);
}

std::string Choose(int from, int to) {
  if (to - from == 1) return fmt::format("texture(Pictures[{}], uv)", from);
  const int middle = (from + to) / 2;
  return fmt::format("(Picture.w < {}.5 ? {} : {})", middle - 1, Choose(from, middle),
                     Choose(middle, to));
}
}  // namespace

std::span<const Shader> Shader::All() {
  return kShaders;
}

// The result is a row of the constant table and stays valid while the program runs.
const Shader& Shader::Find(std::string_view name) {
  for (const Shader& shader : kShaders)
    if (shader.name == name) return shader;
  LogError("there is no shader \"{}\": the plain picture is shown", name);
  return kShaders[0];
}

std::string VertexCode(const ShaderOptions& options) {
  return Start(options) + std::string(kVertexSource);
}

// The fixed brushes ignore the fill and effect in the corners, so glyphs, repeated pictures and
// effects need `Any`. It adds 0.5 to round, as without `flat` a 2 may arrive as 1.999.
std::string FragmentCode(const ShaderOptions& options) {
  const Brush brush = options.brush;
  const std::string texel = brush != Brush::Any ? "texture(OnlyPicture, uv)"
                            : options.byNumber  ? "texture(Pictures[int(Picture.w)], uv)"
                                                : Choose(0, options.textures);
  std::string code = Start(options);
  if (options.masked) code += "#define MASKED\n";
  // What is constant lets the compiler drop the other branches.
  code += brush == Brush::Any
              ? "#define FILL uint(Kind.x + 0.5)\n#define EFFECT uint(Kind.y + 0.5)\n"
          : brush == Brush::Color ? "#define FILL 2u\n#define EFFECT 0u\n"
                                  : "#define FILL 0u\n#define EFFECT 0u\n";
  code += kFragmentStart;
  // Comes after `Picture` and `OnlyPicture` are declared and before the fill, which calls `Texel`.
  code += fmt::format("uniform sampler2D Pictures[{}];\nvec4 Texel(vec2 uv) {{ return {}; }}\n",
                      options.textures, texel);
  code += kFragmentFill;
  // A given paint goes in as it is: it must define `Paint` and return rgb multiplied by alpha.
  code += options.paint.empty() ? "vec4 Paint() { return Fill(); }\n" : options.paint;
  return code += kFragmentEnd;
}
