#pragma once

#include <string>

namespace harness {
/// What a text in the selected language was before its translation; itself, if it isn't one. Flows
/// are written in English, and with this they find their targets in any language.
const std::string& InEnglish(const std::string& text);
}  // namespace harness
