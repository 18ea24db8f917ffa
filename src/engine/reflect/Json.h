#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/reflect/JsonValue.h"
#include "engine/reflect/TypeOf.h"

/// The JSON codec of everything that is described. Reading: a member goes to the field of exactly
/// its name, or else of its name in another case; unknown members are skipped; absent fields keep
/// what the constructor gave them, and so does a field whose value is of a wrong kind or doesn't
/// fit: that gives one log line. Null empties texts, lists, maps and optionals and leaves the rest
/// as it is. Enumerations come as numbers or names. Writing: bases first, enumerations as numbers.

/// Fills a record. False, with a log line, when the text isn't JSON.
template <class T>
bool FromJson(std::string_view text, T& record);
/// The same from a part of a parsed text. False when something in it was of a wrong kind.
template <class T>
bool FromJson(const JsonValue& json, T& record);
template <class T>
std::string ToJson(const T& value);

/// For types known only at run time.
bool ReadJson(std::string_view text, const TypeInfo& type, void* value);
bool ReadJson(const JsonValue& json, const TypeInfo& type, void* value);
void WriteJson(JsonWriter& json, const TypeInfo& type, const void* value);

/// Reads described values; the templates derive from it to add references and calls, and to say
/// where a fault stands.
class JsonReader {
 public:
  virtual ~JsonReader() = default;
  /// False when something didn't fit; the rest is read all the same.
  bool Read(const JsonValue& json, const TypeInfo& type, void* value);

 protected:
  /// In files written by hand, an object's field may be given without its name: a list gives them
  /// in order, a plain value is for the main one. Unknown names are faults.
  bool _handWritten = false;
  /// Only the latter.
  bool _refusesUnknown = false;

  /// `where` is the path within the value: "Cards[3].Cost".
  virtual void Fault(const JsonValue& json, const std::string& where, const std::string& what) = 0;
  /// References, events, calls and templates.
  virtual bool ReadLink(const JsonValue& json, const TypeInfo& type, void* value);
  virtual bool ReadAsset(const JsonValue& json, const TypeInfo& type, void* value);

  bool ReadUnnamed(const JsonValue& member, const TypeInfo& type, void* value);
  std::string Path() const;
  bool Wrong(const JsonValue& json, std::string_view expected);

 private:
  bool ReadRecord(const JsonValue& json, const TypeInfo& type, void* value);
  bool ReadFieldsInOrder(const JsonValue& json, const TypeInfo& type, void* value);
  bool ReadList(const JsonValue& json, const TypeInfo& type, void* value);
  bool ReadMap(const JsonValue& json, const TypeInfo& type, void* value);

  // The way to the present value: member names and list indices.
  struct Step {
    std::string_view name;
    int index;
  };
  std::vector<Step> _path;
};

template <class T>
bool FromJson(std::string_view text, T& record) {
  return ReadJson(text, TypeOf<T>(), &record);
}
template <class T>
bool FromJson(const JsonValue& json, T& record) {
  return ReadJson(json, TypeOf<T>(), &record);
}
template <class T>
std::string ToJson(const T& value) {
  JsonWriter json;
  WriteJson(json, TypeOf<T>(), &value);
  return json.TakeText();
}
