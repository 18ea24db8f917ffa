#pragma once

#include <vector>

#include "engine/scene/Component.h"

class Image;
class Text;

/// Beside a large card: what a term in its text means.
class JargonTooltip : public Component {
 public:
  void Init(std::string_view description);

 private:
  Ref<Text> _text;

  BOOST_DESCRIBE_CLASS(JargonTooltip, (Component), (), (), (_text))
};

/// Beside a large card: a state that it is in, under its icon and name.
class JargonTooltipStatusEffect : public Component {
 public:
  /// `inDescription` is an entry of the glossary, which begins with its term; `inIcon` a style's
  /// tag.
  void Init(std::string_view inDescription, std::string_view inHeader, std::string_view inIcon);

 private:
  Ref<Text> _text, _header, _icon;

  BOOST_DESCRIBE_CLASS(JargonTooltipStatusEffect, (Component), (), (), (_text, _header, _icon))
};

/// A field note on a card or a pro.
class FlavorText : public Component {
 public:
  void UpdateContent(std::string_view text, bool flipBacking);

 private:
  Ref<Text> _text;
  std::vector<Ref<Image>> _backings;

  BOOST_DESCRIBE_CLASS(FlavorText, (Component), (), (), (_text, _backings))
};
