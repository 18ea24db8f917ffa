#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Graphic.h"

class Image;
class Text;

// Looks with names: the template lists them, and code asks for one, such as "Interactable".

struct Style {
  std::string Name;
};

struct ButtonStyle : Style {
  Color BackingColor, StrokeColor, InnerStrokeColor;
  std::shared_ptr<Material> BackingMaterial;
  Color TextColor;
  std::string TextMaterial;  ///< a text style, whose outline and shadow the label takes
};

struct TagStyle : Style {
  Color BackingColor;
  std::shared_ptr<Material> BackingMaterial;
  Color TextColor;
  std::string TextMaterial;
};

/// Dresses a button's plate, its lines and its label, as far as the template has them.
class ButtonStyler : public Component {
 public:
  void SetStyle(const ButtonStyle& style);
  /// The first of exactly this name; without one nothing changes.
  void SetStyleByName(std::string_view nameIn);

 private:
  Ref<Image> Backing = MayBeMissing;
  Ref<Image> Stroke = MayBeMissing;
  Ref<Image> InnerStroke = MayBeMissing;
  Ref<::Text> Text = MayBeMissing;
  std::vector<ButtonStyle> _buttonStyles;

  BOOST_DESCRIBE_CLASS(ButtonStyler, (Component), (SetStyleByName), (),
                       (Backing, Stroke, InnerStroke, Text, _buttonStyles))
};

/// The same for a tag: a plate with a word on it.
class TagStyler : public Component {
 public:
  void SetStyle(const TagStyle& style);
  void SetStyleByName(std::string_view nameIn);

 private:
  Ref<Image> tagBacking = MayBeMissing;
  Ref<Text> tagTmpText = MayBeMissing;
  std::vector<TagStyle> tagStyles;

  BOOST_DESCRIBE_CLASS(TagStyler, (Component), (SetStyleByName), (),
                       (tagBacking, tagTmpText, tagStyles))
};
