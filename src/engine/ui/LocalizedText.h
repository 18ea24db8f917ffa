#pragma once

#include <string>

#include "engine/scene/Component.h"

/// Writes a text in the player's language into the `Text` beside it, again when they choose
/// another:
/// `"LocalizedText": "game.loading"`.
class LocalizedText : public Component {
 public:
  void SetKey(std::string_view key) { SetEntry(key, _table); }
  void SetEntry(std::string_view key, std::string_view table);

  void Enabled() override;

 private:
  void Refresh();

  std::string _key;
  std::string _table = "GameText";

  BOOST_DESCRIBE_CLASS(LocalizedText, (Component), (SetKey), (), (_key, _table))
};
