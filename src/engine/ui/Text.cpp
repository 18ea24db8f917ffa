/*
 * Translates, lays out and draws texts with letters and icons. Setters store a value, pass it to
 * _layout where it matters there, and report a changed look, or a changed size as well; BuildMesh
 * then turns the layout's quads into a mesh. GlyphPage keeps the shared letter texture current and
 * rebuilds texts whose layout has a newer version than the one they drew. LabelTranslator renews
 * style and words of the texts when the language changes.
 */
#include "engine/ui/Text.h"

#include "engine/device/Texts.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/Texture.h"
#include "engine/draw/text/GlyphAtlas.h"
#include "engine/draw/text/Look.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"
#include "engine/ui/Untranslated.h"

REGISTER_ENUM(TextAlign, UpperLeft, Upper, UpperRight, Left, Center, Right, LowerLeft, Lower,
              LowerRight);
REGISTER_ENUM(TextOverflow, Show, Ellipsis);
REGISTER_COMPONENT(Text);
REGISTER_COMPONENT(Untranslated);

/// Keeps the texture of all letters up to date, and tells texts whose letters came late.
class GlyphPage final : public System {
 public:
  static const std::shared_ptr<Texture>& Letters() {
    static const std::shared_ptr<Texture> texture = [] {
      auto made = Texture::Create(RowsOf({0, GlyphAtlas::kSide}), "letters");
      made->spread = GlyphAtlas::kRange;
      // The whole atlas has just been copied, so the changes up to now are struck off and Step
      // uploads just what comes later.
      GlyphAtlas::Shared().TakeChanges();
      return made;
    }();
    return texture;
  }

  void Step(World& world) override {
    GlyphAtlas& atlas = GlyphAtlas::Shared();
    if (_version == atlas.Version()) return;
    _version = atlas.Version();
    const std::shared_ptr<Texture>& letters = Letters();  // comes with all that there is by now
    // There may be no rows left, because the texture was just made or another world's page took
    // them. This world's texts must still be checked below.
    if (const GlyphAtlas::Rows rows = atlas.TakeChanges(); rows.count > 0) {
      letters->Update(0, rows.first, RowsOf(rows));
    }
    // Hidden ones too: they come back as they were drawn.
    for (Text* text : world.FindAll<Text>(Search::All)) {
      // Version 0 marks a text that hasn't built a mesh yet; it has nothing outdated to replace.
      const bool wasDrawn = text->_drawnVersion != 0;
      if (wasDrawn && text->_layout.Version() != text->_drawnVersion) text->ChangeLook();
    }
  }

 private:
  static Pixels RowsOf(GlyphAtlas::Rows rows) {
    Pixels pixels(GlyphAtlas::kSide, rows.count, Pixels::Kind::Distance);
    const auto texels = GlyphAtlas::Shared().Texels().subspan(
        size_t(rows.first) * GlyphAtlas::kSide, pixels.bytes.size());
    std::copy(texels.begin(), texels.end(), pixels.bytes.begin());
    return pixels;
  }

  uint32_t _version = 0;
};
REGISTER_SYSTEM(GlyphPage, Phase::Draw, 50);

/// Lets all labels follow when the player chooses another language, even those that are off.
class LabelTranslator final : public System {
 public:
  void Step(World& world) override {
    if (_language == Texts::Selected().code) return;
    _language = Texts::Selected().code;
    // Numbers and capitals are written in another way, too.
    for (Text* text : world.FindAll<Text>(Search::All)) {
      // The style comes first because it carries the language. ApplyStyle reports no change by
      // itself; ShowText does that for both.
      text->ApplyStyle();
      text->ShowText();
    }
  }

 private:
  std::string _language;
};
REGISTER_SYSTEM(LabelTranslator, Phase::Layout, -100);

Text::Text() : Graphic(FindTextStyle("body").color) {
  ApplyStyle();
}

void Text::SetText(std::string_view text) {
  // A text that Say has written may read the same, but must go on so that its label is dropped and
  // no longer looked up.
  if (_text == text && _label.empty()) return;
  _text = text;
  _label.clear();
  ShowText();
}

void Text::Say(std::string_view label, std::vector<FormatValue> values) {
  // Without values its braces are just characters: a server may have written it.
  std::string text = values.empty() ? std::string(label) : Format::Text(label, values);
  // _text holds the untranslated result, so new values show up here as a different text.
  if (_text == text && _label == label) return;
  _text = std::move(text);
  _label = label;
  _values = std::move(values);
  ShowText();
}

// Null means that the text is shown as it is. A plain text without a label isn't looked up, while
// a label is, even on a plain text. An Untranslated above turns translation off; that search is
// made only once a translation has been found.
const std::string* Text::Translation() const {
  if (_label.empty() && _plain) return nullptr;
  const std::string* translation = Texts::Translation(_label.empty() ? _text : _label);
  return translation && !FindAbove<Untranslated>() ? translation : nullptr;
}

std::string Text::ShownText() const {
  const std::string* translation = Translation();
  // Without values a translation is shown word for word. With them it is a pattern, filled with
  // the same values as the label would be.
  if (_label.empty() || _values.empty()) return translation ? *translation : _text;
  return Format::Text(translation ? *translation : _label, _values);
}

void Text::ShowText() {
  // Must be settled before ChangeOptions, which chooses the smallest size by it.
  _isTranslated = Translation();
  if (_isTranslated || !_label.empty()) {
    _layout.SetText(ShownText());
  } else {
    _layout.SetText(_text);
  }
  ChangeOptions();
}

void Text::SetStyle(std::string_view name) {
  if (_style == name) return;
  // A colour of its own stays.
  const bool ownColor = GetColor() != FindTextStyle(_style).color;
  _style = name;
  if (!ownColor) SetColor(FindTextStyle(_style).color);
  ApplyStyle();
  ChangeText();
}

void Text::SetFontMaterial(std::string_view styleName) {
  if (_fontMaterial == styleName) return;
  _fontMaterial = styleName;
  // The layout doesn't use this style: BuildMesh takes just the outline and shadow from it, so the
  // size stays and the layouts around needn't be told.
  ChangeLook();
}

void Text::SetSize(float size) {
  if (_size == size) return;
  _size = size;
  ApplyStyle();
  ChangeText();
}

void Text::SetOutlineColor(Color color) {
  if (_outlineColor == color) return;
  _outlineColor = color;
  ChangeLook();
}

void Text::SetAlign(TextAlign align) {
  _align = align;
  ChangeOptions();
}
void Text::SetOverflow(TextOverflow overflow) {
  _overflow = overflow;
  ChangeOptions();
}
void Text::SetWrap(bool wrap) {
  _wrap = wrap;
  ChangeOptions();
}
void Text::SetPlain(bool plain) {
  _plain = plain;
  ShowText();
}
void Text::SetSmallestSize(float size) {
  _smallestSize = size;
  ChangeOptions();
}
void Text::SetStrikethrough(bool strikethrough) {
  _strikethrough = strikethrough;
  ChangeOptions();
}

void Text::SetVisibleCharacters(int count) {
  if (_visibleCharacters == count) return;
  _visibleCharacters = count;
  ChangeLook();
}

void Text::ApplyStyle() {
  TextStyle style = FindTextStyle(_style);
  // A size of 0 or below leaves the style's own. A style without a language takes the current one,
  // which is why this must run again when the language changes.
  if (_size > 0) style.size = _size;
  if (style.language.empty()) style.language = Format::Language();
  _layout.SetStyle(style);
}

void Text::ChangeOptions() {
  // A label's place is made for its English words. Others may shrink to fit there, down to this.
  constexpr float kSmallestTranslation = 16;
  _layout.SetOptions({.align = _align,
                      .overflow = _overflow,
                      .wrap = _wrap,
                      .plain = _plain,
                      .smallestSize = _isTranslated ? kSmallestTranslation : _smallestSize,
                      .strikethrough = _strikethrough});
  ChangeText();
}

// For changes that may alter the text's size. Where only colours or the number of visible letters
// change, ChangeLook alone is enough.
void Text::ChangeText() {
  ChangeLook();
  GetRect().LayoutChanged();
}

// The layout isn't told when the rectangle changes, so whoever needs places of letters must come
// through here to give it the current box first.
TextLayout& Text::Settled() const {
  _layout.SetBox(GetRect().Size());
  return _layout;
}

Vec2 Text::PreferredSize(float width) const {
  return _layout.PreferredSize(width);
}

SizeWish Text::Wish(Axis axis) const {
  if (axis == Axis::Horizontal) return {.preferred = _layout.PreferredSize().x};
  // Widths are settled by now, so a wrapping text answers the height it needs at its width.
  // Without wrapping no width limits the lines.
  return {.preferred = _layout.PreferredSize(_wrap ? GetRect().Width() : INFINITY).y};
}

std::string Text::LinkAt(Vec3 world) {
  // The layout counts from the low corner of the box, the rectangle from its pivot. In a box from
  // -50 to 50, a local x of -20 is 30 for the layout. CaretBox goes the other way.
  const Vec2 point = GetRect().ToLocal(world).Flat() - GetRect().LocalBox().Position();
  return std::string(Settled().LinkAt(point));
}

size_t Text::CaretAt(Vec3 world) {
  return Settled().CaretAt(GetRect().ToLocal(world).Flat() - GetRect().LocalBox().Position());
}

Box Text::CaretBox(size_t position) {
  Box caret = Settled().CaretBox(position);
  const Box box = GetRect().LocalBox();
  return {caret.x + box.x, caret.y + box.y, caret.width, caret.height};
}

std::shared_ptr<const Sprite> Text::FindIcon(const std::string& key) {
  if (auto found = Assets::Find<Sprite>(key)) return found;
  const auto isIt = [&](const AssetHandle<Sprite>& each) { return each.Key() == key; };
  // BuildMesh asks again with each rebuild; one load per picture is enough.
  if (std::none_of(_icons.begin(), _icons.end(), isIt)) {
    _icons.push_back(Assets::Load<Sprite>(key));
    // The text may be gone when the picture arrives, so the callback holds a Ref and checks it.
    // Until then the icon is left out, and ChangeLook brings it in.
    _icons.back().Then([self = Ref<Text>(this)](const auto&) {
      if (self) self->ChangeLook();
    });
  }
  return nullptr;
}

void Text::BuildMesh(Mesh& mesh) {
  // Asked first: when a letter comes between these two, `GlyphPage` sees that there is a newer one.
  _drawnVersion = Settled().Version();
  // A negative count shows all letters.
  const std::span<const TextQuad> quads =
      _layout.Quads(_visibleCharacters < 0 ? std::numeric_limits<int>::max() : _visibleCharacters);
  if (quads.empty()) return;
  const Vec2 corner = GetRect().LocalBox().Position();
  const TextStyle& look = FindTextStyle(_fontMaterial.empty() ? _style : _fontMaterial);
  const Color color = GetColor();
  // An outline colour with no alpha means that the text has none of its own. The outline fades
  // with the text: 0.5 on a text at 0.5 gives 0.25.
  Color outline = _outlineColor.a > 0 ? _outlineColor : look.outlineColor;
  outline.a *= color.a;
  const uint8_t letters = mesh.Use(GlyphPage::Letters());

  const auto addLetter = [&](const TextQuad& quad, Color fill, uint8_t width, Vec2 moved) {
    const Box& box = quad.box;
    const Vec2 low = corner + box.Position() + moved, high = low + box.Size();
    Vertex letter;
    letter.color = fill;
    // With a width, the rim gets the same colour as the fill, which makes one solid, wider letter
    // to lie under the real one.
    letter.outline = width > 0 ? Rgba(fill) : Rgba(0, 0, 0, 0);
    letter.outlineWidth = width;
    letter.fill = Vertex::Glyph;
    letter.texture = letters;
    mesh.AddQuad(
        letter, {low, {low.x + quad.slant, high.y}, {high.x + quad.slant, high.y}, {high.x, low.y}},
        quad.uv);
  };

  // All outlines lie below all letters, so that none cuts into its neighbour.
  const float reach = look.outline * GlyphAtlas::kSize / GlyphAtlas::kRange;
  const uint8_t width = Rgba::Byte(reach);
  // Added first, so that shadows lie lowest. They are as wide as the outlined letters, and their
  // distance grows with the size: 0.1 at size 40 is 4 units.
  if (look.shadowColor.a > 0) {
    const Color shadow = look.shadowColor.WithAlpha(look.shadowColor.a * color.a);
    for (const TextQuad& quad : quads) {
      if (!quad.icon) addLetter(quad, shadow, width, look.shadow * quad.size);
    }
  }
  if (width > 0 && outline.a > 0) {
    for (const TextQuad& quad : quads) {
      if (!quad.icon) addLetter(quad, outline, width, {});
    }
  }
  // Icons come in this last pass alone, without shadow or outline. One that isn't loaded yet
  // leaves its place empty.
  for (const TextQuad& quad : quads) {
    if (!quad.icon) {
      addLetter(quad, quad.Tint(color), 0, {});
    } else if (const std::shared_ptr<const Sprite> sprite = FindIcon(quad.icon->picture)) {
      const Box place{corner.x + quad.box.x, corner.y + quad.box.y, quad.box.width,
                      quad.box.height};
      mesh.AddPicture(sprite->texture, sprite->Shown(place), sprite->uv, quad.Tint(color));
    }
  }
}
