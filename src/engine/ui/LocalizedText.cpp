/*
 * Writes the translation for a stored key into the Text beside it: when the entry is set, when
 * enabled, and when the texts change. An empty key clears the Text once.
 */
#include "engine/ui/LocalizedText.h"

#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(LocalizedText);

void LocalizedText::SetEntry(std::string_view key, std::string_view table) {
  _key = key;
  _table = table;
  if (Text* text = Get<Text>(); text && key.empty()) text->SetText({});
  Refresh();
}

void LocalizedText::Enabled() {
  Texts::Changed().Add(this, &LocalizedText::Refresh);
  Refresh();
}

void LocalizedText::Refresh() {
  if (Text* text = Get<Text>(); text && !_key.empty()) text->SetText(Texts::Get(_key, {}, _table));
}
