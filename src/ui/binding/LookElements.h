/*
 * Wraps colours, materials, sprites and asset keys as elements that a data subject can store. The
 * base template copies them by their copy constructors and updates them by assignment, so a class
 * needs little more than copyable fields. Those without a setter change only by being assigned to,
 * as happens when a new value is published under their tag.
 */
#pragma once

#include <memory>
#include <vector>

#include "engine/draw/Sprite.h"
#include "ui/binding/DataElement.h"

class Material;

// Pictures and colours.

/// Changing it in place counts as a version of its own.
class ColorDataElement : public DataElementOf<ColorDataElement> {
 public:
  // Goes through the setter, so a new element starts at version 2 rather than 1; either is newer
  // than an observer's initial 0.
  explicit ColorDataElement(::Color color) { SetColor(color); }
  ColorDataElement(const ColorDataElement&) = default;
  ColorDataElement& operator=(const ColorDataElement& other);
  ::Color Color() const { return _color; }
  void SetColor(::Color color);

 private:
  std::string DataToString() const override;
  ::Color _color;
};

/// Changing it in place counts as a version of its own.
class MaterialDataElement : public DataElementOf<MaterialDataElement> {
 public:
  explicit MaterialDataElement(std::shared_ptr<::Material> material);
  MaterialDataElement(const MaterialDataElement&) = default;
  MaterialDataElement& operator=(const MaterialDataElement& other);
  const std::shared_ptr<::Material>& Material() const { return _material; }
  void SetMaterial(std::shared_ptr<::Material> material);

 private:
  std::string DataToString() const override;
  // Shared, not cloned: a change inside the material reaches every element that holds it, and
  // raises no version.
  std::shared_ptr<::Material> _material;
};

class MaterialColorsDataElement : public DataElementOf<MaterialColorsDataElement> {
 public:
  explicit MaterialColorsDataElement(std::vector<Color> colors = {}) : _colors(std::move(colors)) {}
  const std::vector<Color>& Colors() const { return _colors; }

 private:
  std::string DataToString() const override;
  std::vector<Color> _colors;
};

class SpriteDataElement : public DataElementOf<SpriteDataElement> {
 public:
  explicit SpriteDataElement(::Sprite sprite) : _sprite(std::move(sprite)) {}
  // The getter's name hides the type inside the class, hence the leading colons.
  const ::Sprite& Sprite() const { return _sprite; }

 private:
  std::string DataToString() const override;
  ::Sprite _sprite;
};

/// A picture that is loaded when it is shown.
class AssetKeyDataElement : public DataElementOf<AssetKeyDataElement> {
 public:
  explicit AssetKeyDataElement(std::string assetKey) : _assetKey(std::move(assetKey)) {}
  const std::string& AssetKey() const { return _assetKey; }

 private:
  std::string DataToString() const override;
  std::string _assetKey;
};

/// A card's picture, or its reflection.
class MainImageDataElement : public DataElementOf<MainImageDataElement> {
 public:
  MainImageDataElement(std::string assetKey, bool isReflection)
      : _assetKey(std::move(assetKey)), _isReflection(isReflection) {}
  const std::string& AssetKey() const { return _assetKey; }
  bool IsReflection() const { return _isReflection; }

 private:
  std::string DataToString() const override;
  std::string _assetKey;
  // Kept in the same element as the key, so that one redraw sees both change together.
  bool _isReflection;
};
