#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/reflect/TypeInfo.h"
#include "protocol/devtools/CardMetadata.h"

/// Any described record as the fields that the card editor shows, and back. Enumerations are
/// choices among their names. A record that may be missing isn't shown, and stays as it is.
namespace server::forms {

/// What new items of the lists in a form begin with, by their type's name.
using Defaults = std::map<std::string, std::vector<FieldMetadata>>;
std::vector<FieldMetadata> Show(const TypeInfo& type, const void* record, Defaults& defaults);

/// Says which field doesn't fit, and why.
struct Refusal : std::runtime_error {
  using runtime_error::runtime_error;
};
/// Fields that aren't in the form keep their values. Throws a `Refusal`.
void Take(const std::vector<FieldMetadata>& form, const TypeInfo& type, void* record);

}  // namespace server::forms
