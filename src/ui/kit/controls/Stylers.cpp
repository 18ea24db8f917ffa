/*
 * Puts a named look on the graphics of a button or a tag. A name goes through `FindStyle` to the
 * styler's own list, and the style found goes on to `SetStyle`, which code may also call directly
 * with a style of its own. `Dress` sets what both kinds of style share; the button then adds its
 * lines.
 */
#include "ui/kit/controls/Stylers.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

BOOST_DESCRIBE_STRUCT(Style, (), (Name))
BOOST_DESCRIBE_STRUCT(ButtonStyle, (Style),
                      (BackingColor, StrokeColor, InnerStrokeColor, BackingMaterial, TextColor,
                       TextMaterial))
BOOST_DESCRIBE_STRUCT(TagStyle, (Style), (BackingColor, BackingMaterial, TextColor, TextMaterial))
REGISTER_RECORD(Style);
REGISTER_RECORD(ButtonStyle);
REGISTER_RECORD(TagStyle);
REGISTER_COMPONENT(ButtonStyler);
REGISTER_COMPONENT(TagStyler);

namespace {
// The result points into the vector, so it holds only until that list changes; the callers use it
// at once.
template <class S>
const S* FindStyle(const std::vector<S>& styles, std::string_view name) {
  const auto found = std::find_if(styles.begin(), styles.end(),
                                  [&](const S& style) { return style.Name == name; });
  return found != styles.end() ? &*found : nullptr;
}

template <class S>
void Dress(const Ref<Image>& backing, const Ref<Text>& text, const S& style) {
  if (backing) {
    backing->SetColor(style.BackingColor);
    // Set even when null, so that the material of the style before doesn't stay under the new
    // colour.
    backing->SetMaterial(style.BackingMaterial);
  }
  if (text) {
    text->SetColor(style.TextColor);
    text->SetFontMaterial(style.TextMaterial);
  }
}
}  // namespace

void ButtonStyler::SetStyle(const ButtonStyle& style) {
  Dress(Backing, Text, style);
  if (Stroke) Stroke->SetColor(style.StrokeColor);
  if (InnerStroke) InnerStroke->SetColor(style.InnerStrokeColor);
}

void ButtonStyler::SetStyleByName(std::string_view nameIn) {
  if (const ButtonStyle* style = FindStyle(_buttonStyles, nameIn)) SetStyle(*style);
}

void TagStyler::SetStyle(const TagStyle& style) {
  Dress(tagBacking, tagTmpText, style);
}

void TagStyler::SetStyleByName(std::string_view nameIn) {
  if (const TagStyle* style = FindStyle(tagStyles, nameIn)) SetStyle(*style);
}
