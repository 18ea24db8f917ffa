/*
 * Turns each value element into a short labelled line of text, and builds the name element for a
 * player's record. The values are fixed by the constructors, and nothing here changes them
 * afterwards.
 */
#include "ui/binding/ValueElements.h"

#include <fmt/format.h>

#include "engine/device/Texts.h"

std::string BoolDataElement::DataToString() const {
  return fmt::format("Value : {}", _value);
}
std::string IntDataElement::DataToString() const {
  return fmt::format("Value: {}", _value);
}
std::string StringDataElement::DataToString() const {
  return "Value: " + _value;
}
std::string TitleDataElement::DataToString() const {
  return "Title: " + _title;
}
PlayerNameDataElement::PlayerNameDataElement(const PlayerInfoAndStats& player)
    : _nameAndHash(player.NameAndHash) {
  // Works on this element's own copy, once, at construction: the number stays as it came, and an
  // element that already exists keeps its words when the language changes.
  if (player.Anonymous) _nameAndHash.Name = Texts::Say(_nameAndHash.Name);
}
std::string PlayerNameDataElement::DataToString() const {
  return "NameAndHash : " + _nameAndHash.ToString();
}
std::string TimeDataElement::DataToString() const {
  return "Time: " + _time.ToText();
}
std::string ProgressDataElement::DataToString() const {
  return fmt::format("Progress: {}, Max: {}", _progress, _max);
}
std::string Vector3DataElement::DataToString() const {
  return fmt::format("Value: ({}, {}, {})", _value.x, _value.y, _value.z);
}
// Prints the three angles in degrees, since no fourth component is stored.
std::string QuaternionDataElement::DataToString() const {
  return fmt::format("Value: ({}, {}, {})", _value.x, _value.y, _value.z);
}
