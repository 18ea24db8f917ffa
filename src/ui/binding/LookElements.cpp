/*
 * Carries out the setters and debug texts of the look elements. Colours and materials pass
 * construction, assignment and changes in place through one setter that raises the version.
 * UpdateWith marks the element as well, so an update raises theirs by two; observers only ask
 * whether the number is newer, so the size of the step doesn't matter.
 */
#include "ui/binding/LookElements.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/draw/Material.h"

namespace {
std::string ToText(Color color) {
  return fmt::format("({}, {}, {}, {})", color.r, color.g, color.b, color.a);
}
}  // namespace

ColorDataElement& ColorDataElement::operator=(const ColorDataElement& other) {
  SetColor(other._color);
  return *this;
}
void ColorDataElement::SetColor(::Color color) {
  _color = color;
  MarkStale();
}
std::string ColorDataElement::DataToString() const {
  return "Color : " + ToText(_color);
}

MaterialDataElement::MaterialDataElement(std::shared_ptr<::Material> material) {
  SetMaterial(std::move(material));
}
MaterialDataElement& MaterialDataElement::operator=(const MaterialDataElement& other) {
  SetMaterial(other._material);
  return *this;
}
void MaterialDataElement::SetMaterial(std::shared_ptr<::Material> material) {
  _material = std::move(material);
  MarkStale();
}
std::string MaterialDataElement::DataToString() const {
  // An element may hold no material, so the shader's name is asked for only when there is one.
  return fmt::format("Material : {}", _material ? _material->ShaderName() : "none");
}

std::string MaterialColorsDataElement::DataToString() const {
  std::vector<std::string> texts;
  for (Color color : _colors) texts.push_back(ToText(color));
  return fmt::format("Colors: {}", fmt::join(texts, ", "));
}
std::string SpriteDataElement::DataToString() const {
  return "Sprite: " + _sprite.key;
}
std::string AssetKeyDataElement::DataToString() const {
  return "AssetKey: " + _assetKey;
}
std::string MainImageDataElement::DataToString() const {
  return fmt::format("AssetKey: {}, IsReflection: {}", _assetKey, _isReflection);
}
