/*
 * Fills the text boxes of cards and pros: each setter writes what it is given into the nodes of
 * its template.
 */
#include "cards/card/CardTextBoxes.h"

#include "core/StringExtensions.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(JargonTooltip);
REGISTER_COMPONENT(JargonTooltipStatusEffect);
REGISTER_COMPONENT(FlavorText);

void JargonTooltip::Init(std::string_view description) {
  _text->SetText(description);
}

void JargonTooltipStatusEffect::Init(std::string_view inDescription, std::string_view inHeader,
                                     std::string_view inIcon) {
  // The header already names the term, so the entry is cut up to its closing style tag and then
  // trimmed.
  _text->SetText(String_Extensions::Trim(
      String_Extensions::RemoveUpToAndIncluding(inDescription, "</style>")));
  _header->SetText(inHeader);
  _icon->SetText(inIcon);
}

void FlavorText::UpdateContent(std::string_view text, bool flipBacking) {
  _text->SetText(text);
  for (const Ref<Image>& backing : _backings) {
    Vec3 scale = backing->GetRect().Scale();
    // Set outright, not multiplied, so repeated calls with the same flag don't flip it back.
    scale.x = flipBacking ? -1 : 1;
    backing->GetRect().SetScale(scale);
  }
}
