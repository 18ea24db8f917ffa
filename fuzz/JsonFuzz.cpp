/*
 * Reads arbitrary bytes as JSON into a record with fields of many kinds, from numbers and enums to
 * maps and nested records. Input that the reader refuses ends the round quietly. What it accepts
 * is written out and must be accepted a second time, or the process traps.
 */
#include "engine/Log.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"

/// Whatever comes over the wire: a record is read as far as it goes, and what was read can be
/// written and read again.
enum class FuzzKind : int8_t { None, One, Two };
struct FuzzPart {
  FuzzKind Kind = FuzzKind::One;
  std::string Name;
  float Share = 0;
};
struct FuzzRecord {
  int Id = 0;
  uint8_t Small = 0;
  uint64_t Large = 0;
  double Exact = 0;
  bool On = false;
  FuzzPart Part;
  std::vector<FuzzPart> Parts;
  std::map<uint32_t, FuzzPart> ById;
  // JSON knows only strings as keys, so enum and number keys have to be turned into text and back.
  std::unordered_map<FuzzKind, int> ByKind;
  std::optional<std::string> Note;
  // A record within a record: the input decides how deep it goes.
  std::shared_ptr<FuzzRecord> Next;
  std::vector<bool> Flags;
  Vec3 Place;
  Color Tint;
};
REGISTER_ENUM(FuzzKind, None, One, Two);
BOOST_DESCRIBE_STRUCT(FuzzPart, (), (Kind, Name, Share))
BOOST_DESCRIBE_STRUCT(FuzzRecord, (),
                      (Id, Small, Large, Exact, On, Part, Parts, ById, ByKind, Note, Next, Flags,
                       Place, Tint))
REGISTER_RECORD(FuzzPart);
REGISTER_RECORD(FuzzRecord);

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Most inputs are refused, and a log line for each would only slow the fuzzer down.
  SetLogSink([](LogLevel, std::string_view) {});
  FuzzRecord record;
  if (!FromJson({reinterpret_cast<const char*>(data), size}, record)) return 0;
  const std::string written = ToJson(record);
  FuzzRecord again;
  if (!FromJson(written, again)) __builtin_trap();
  return 0;
}
