#pragma once

#include <string>
#include <vector>

#include "engine/assets/Assets.h"
#include "engine/device/Format.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutItem.h"

/// A text in the rectangle of its object, with markup: `<b>`, `<style=Coin>3</style>`,
/// `<sprite name=CoinIcon>` and the rest. Size, font, colour and outline come from a named style;
/// what is set beside it wins.
///
/// It is given English words, and shows the player's where the language's labels have them,
/// smaller if they need to be. A plain text, such as what players write, is translated only when it
/// comes by `Say`.
class Text : public Graphic, public LayoutItem {
 public:
  Text();

  /// As it was given.
  const std::string& GetText() const { return _text; }
  std::string ShownText() const;
  void SetText(std::string_view text);
  /// The values stand for "{0}" and "{1}", in the translation too.
  void Say(std::string_view label, std::vector<FormatValue> values);
  const std::string& Style() const { return _style; }
  void SetStyle(std::string_view name);
  /// The outline and shadow of another style; empty goes back to those of its own.
  void SetFontMaterial(std::string_view styleName);
  /// Instead of the style's; 0 goes back to that.
  void SetSize(float size);
  void SetOutlineColor(Color color);

  void SetAlign(TextAlign align);
  void SetOverflow(TextOverflow overflow);
  void SetWrap(bool wrap);
  /// Shows markup as it was typed: for names and whatever else players wrote.
  void SetPlain(bool plain);
  /// The text shrinks down to this size to fit; 0: it never does.
  void SetSmallestSize(float size);
  /// As it is seen, shrunk or not.
  float FontSize() const { return Settled().FontSize(); }
  void SetStrikethrough(bool strikethrough);
  /// Shows only the first `count` characters; -1 shows all.
  void SetVisibleCharacters(int count);

  int CharacterCount() { return Settled().CharacterCount(); }
  int LineCount() { return Settled().LineCount(); }
  Vec2 PreferredSize(float width = std::numeric_limits<float>::infinity()) const;
  /// The id of the link at a point of the world, or nothing.
  std::string LinkAt(Vec3 world);
  /// For input fields: carets are byte positions of the text, boxes are in the rectangle's space.
  size_t CaretAt(Vec3 world);
  Box CaretBox(size_t position);

  SizeWish Wish(Axis axis) const override;

 protected:
  void BuildMesh(Mesh& mesh) override;
  Color MeshTint() const override { return {}; }
  void ColorChanged() override { ChangeLook(); }

 private:
  friend class GlyphPage;
  friend class LabelTranslator;

  const std::string* Translation() const;
  void ShowText();
  TextLayout& Settled() const;
  void ApplyStyle();
  void ChangeOptions();
  void ChangeText();
  std::shared_ptr<const Sprite> FindIcon(const std::string& key);

  std::string _text;
  std::string _style = "body";
  std::string _fontMaterial;
  float _size = 0;
  Color _outlineColor{0, 0, 0, 0};
  TextAlign _align = TextAlign::Center;
  TextOverflow _overflow = TextOverflow::Show;
  bool _wrap = true;
  bool _plain = false;
  float _smallestSize = 0;
  bool _strikethrough = false;
  int _visibleCharacters = -1;

  std::string _label;  // with its places, while there are values for them
  std::vector<FormatValue> _values;
  bool _isTranslated = false;
  mutable TextLayout _layout;
  uint32_t _drawnVersion = 0;
  std::vector<AssetHandle<Sprite>> _icons;

  BOOST_DESCRIBE_CLASS(Text, (Graphic),
                       (SetText, SetStyle, SetFontMaterial, SetSize, SetOutlineColor, SetAlign,
                        SetOverflow, SetWrap, SetPlain, SetSmallestSize, SetStrikethrough,
                        SetVisibleCharacters),
                       (),
                       (_text, _style, _fontMaterial, _size, _outlineColor, _align, _overflow,
                        _wrap, _plain, _smallestSize, _strikethrough, _visibleCharacters))
};
