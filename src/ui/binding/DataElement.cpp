/*
 * Keeps a published value's tag, version and debug text: the first tag holds, and each update
 * raises the version.
 */
#include "ui/binding/DataElement.h"

#include <boost/core/demangle.hpp>

#include "engine/Log.h"

void DataElement::SetDataTag(std::string_view tag) {
  if (_dataTag.empty()) {
    _dataTag = tag;
  } else if (_dataTag != tag) {
    LogWarning("Tag already set for this DataElement");
  }
}

// The other element must be of the same class, as UpdateWithInternal casts without a check.
// Passing an element to itself still makes its version newer.
void DataElement::UpdateWith(const DataElement& other) {
  UpdateWithInternal(other);
  MarkStale();
}

std::string DataElement::ClassName() const {
  const std::string name = boost::core::demangle(typeid(*this).name());
  const size_t scope = name.rfind("::");
  return scope == std::string::npos ? name : name.substr(scope + 2);
}

std::string DataElement::ToString() const {
  return fmt::format("{}({}) Version: {} [{}]", _dataTag.empty() ? "" : "\"" + _dataTag + "\" ",
                     ClassName(), _version, DataToString());
}
