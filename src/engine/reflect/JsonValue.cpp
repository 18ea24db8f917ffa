/*
 * Parses JSON into one flat row of values and, separately, writes JSON text. A `JsonDocument` runs
 * the Boost parser, whose events reach `JsonBuilder`; that appends each value to the row in
 * reading order, so a container stands directly before its children. `Close` then fills in the
 * container's count and span, and iteration, indexing and `Find` depend on those spans. Texts are
 * pointers into the input or into blocks the document owns. `JsonWriter` shares nothing with this:
 * it appends to a string and keeps one flag for whether a comma is due.
 */
#include "engine/reflect/JsonValue.h"

#include <boost/json/basic_parser_impl.hpp>
#include <cmath>
#include <cstring>
#include <limits>

/// Receives the parser's events and lays the values out in a row.
class JsonBuilder {
 public:
  // The parser requires these four limits of its handler; the largest size turns them off.
  static constexpr size_t max_object_size = SIZE_MAX;
  static constexpr size_t max_array_size = SIZE_MAX;
  static constexpr size_t max_key_size = SIZE_MAX;
  static constexpr size_t max_string_size = SIZE_MAX;

  using error_code = boost::json::error_code;
  using string_view = boost::json::string_view;

  JsonBuilder(JsonDocument& document, std::string_view text) : _document(document), _text(text) {}

  int line = 0;

  bool on_document_begin(error_code&) { return true; }
  bool on_document_end(error_code&) { return true; }
  bool on_array_begin(error_code&) { return Open(JsonValue::Kind::List); }
  bool on_array_end(size_t count, error_code&) { return Close(count); }
  bool on_object_begin(error_code&) { return Open(JsonValue::Kind::Object); }
  bool on_object_end(size_t count, error_code&) { return Close(count); }

  bool on_key_part(string_view part, size_t, error_code&) { return Append(part); }
  // The name waits in `_name` until the member's value begins and `Add` takes it.
  bool on_key(string_view last, size_t, error_code&) {
    _name = Whole(last);
    return true;
  }
  bool on_string_part(string_view part, size_t, error_code&) { return Append(part); }
  bool on_string(string_view last, size_t, error_code&) {
    const std::string_view text = Whole(last);
    JsonValue& value = Add(JsonValue::Kind::Text);
    value._text = text.data();
    value._size = uint32_t(text.size());
    return true;
  }
  bool on_number_part(string_view, error_code&) { return true; }
  bool on_int64(int64_t number, string_view, error_code&) {
    Add(JsonValue::Kind::Int)._integer = number;
    return true;
  }
  // Comes only for numbers above the `int64_t` range, such as 9223372036854775808; smaller whole
  // numbers arrive through `on_int64`.
  bool on_uint64(uint64_t number, string_view, error_code&) {
    Add(JsonValue::Kind::Unsigned)._unsigned = number;
    return true;
  }
  bool on_double(double number, string_view, error_code&) {
    Add(JsonValue::Kind::Float)._number = number;
    return true;
  }
  bool on_bool(bool on, error_code&) {
    Add(JsonValue::Kind::Bool)._integer = on;
    return true;
  }
  bool on_null(error_code&) {
    Add(JsonValue::Kind::Null);
    return true;
  }
  bool on_comment_part(string_view, error_code&) { return true; }
  bool on_comment(string_view, error_code&) { return true; }

 private:
  // The reference holds only until the next `Add`, which may move the row. Clearing `_name` keeps
  // a member's name off the elements of a list that is its value.
  JsonValue& Add(JsonValue::Kind kind) {
    JsonValue& value = _document._values.emplace_back();
    value._kind = kind;
    value._line = uint32_t(line);
    value._name = _name.data();
    value._nameSize = uint32_t(_name.size());
    _name = {};
    return value;
  }
  bool Open(JsonValue::Kind kind) {
    Add(kind);
    // An index, not a pointer, because the row may move while the container is open.
    _open.push_back(_document._values.size() - 1);
    return true;
  }
  bool Close(size_t count) {
    JsonValue& value = _document._values[_open.back()];
    value._size = uint32_t(count);
    // Counts the container itself and everything nested in it. In `[1,[2,3]]` the inner list
    // stands at 2 and closes with 5 values in the row: span 3. The outer one gets 5, so stepping
    // from the inner list lands exactly on the outer end.
    value._span = uint32_t(_document._values.size() - _open.back());
    _open.pop_back();
    return true;
  }

  bool Append(string_view part) {
    _parts.append(part.data(), part.size());
    return true;
  }
  /// Texts without escapes stay where they are.
  std::string_view Whole(string_view last) {
    // The parser may pass a view of its own buffer, which it will overwrite. Only a view into the
    // text itself can be kept without copying.
    const bool inPlace = last.data() >= _text.data() && last.data() <= _text.data() + _text.size();
    if (_parts.empty() && inPlace) return {last.data(), last.size()};
    Append(last);
    // What is left of the old block is given up, but the block stays, since earlier values point
    // into it. A text of 5000 bytes gets a block of just that size.
    if (_free < _parts.size()) {
      _free = std::max<size_t>(_parts.size(), 4096);
      _next = _document._texts.emplace_back(new char[_free]).get();
    }
    char* kept = _next;
    std::memcpy(kept, _parts.data(), _parts.size());
    const std::string_view whole(kept, _parts.size());
    _next += whole.size();
    _free -= whole.size();
    _parts.clear();
    return whole;
  }

  JsonDocument& _document;
  std::string_view _text;
  std::string_view _name;
  std::string _parts;
  std::vector<size_t> _open;
  char* _next = nullptr;
  size_t _free = 0;
};

namespace {
// Reads four hex digits: "00e9" gives 233. A wrong digit or the end of the text gives -1.
int HexAt(std::string_view text, size_t at) {
  int number = 0;
  for (size_t i = at; i < at + 4; ++i) {
    const char c = i < text.size() ? text[i] : 'x';
    const int digit = c >= '0' && c <= '9'   ? c - '0'
                      : c >= 'a' && c <= 'f' ? c - 'a' + 10
                      : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                             : -1;
    if (digit < 0) return -1;
    number = number * 16 + digit;
  }
  return number;
}

/// A name that was cut inside an emoji ends in half a surrogate pair, which no parser takes. Writes
/// the replacement character over such halves; false when there are none.
bool ReplaceLoneHalves(char* text, size_t size) {
  const std::string_view view(text, size);
  bool replaced = false;
  for (size_t i = 0; i + 1 < size; ++i) {
    if (text[i] != '\\') continue;
    // Stepping onto the escaped character keeps the second backslash of an escaped pair from being
    // taken for the start of a new escape.
    if (text[++i] != 'u') continue;
    const int half = HexAt(view, i + 1);
    if (half < 0xD800 || half > 0xDFFF) continue;
    // Only D800 to DBFF can begin a pair. With `i` on the 'u', its digits end at i + 4, so the
    // second escape must start at i + 5 and its digits at i + 7.
    const int other = half < 0xDC00 && view.substr(i + 5, 2) == "\\u" ? HexAt(view, i + 7) : -1;
    if (other >= 0xDC00 && other <= 0xDFFF) {
      // Moves to the last digit of the second half, so that it isn't judged again as a lone one.
      i += 10;
    } else {
      // Four characters replace four, so the text keeps its length and can be changed in place.
      std::memcpy(text + i + 1, "FFFD", 4);
      replaced = true;
    }
  }
  return replaced;
}

/// The parser loses its way when a comment of several lines comes in pieces before a value. Blanks
/// don't trouble it, and lines keep their numbers.
void BlankComments(char* text, size_t size) {
  const std::string_view view(text, size);
  for (size_t i = 0; i < size; ++i) {
    // Strings are passed over whole, so the slashes in `"a//b"` stay. An escaped quote doesn't end
    // one; a line break does, which confines an unclosed string to its line.
    if (text[i] == '"') {
      for (++i; i < size && text[i] != '"' && text[i] != '\n'; ++i) i += text[i] == '\\';
      continue;
    }
    const std::string_view mark = view.substr(i, 2);
    if (mark != "//" && mark != "/*") continue;
    size_t end = mark == "//" ? view.find('\n', i) : view.find("*/", i + 2);
    if (end == view.npos) {
      if (mark == "/*") return;  // never closed: the parser says where it began
      end = size;
    } else if (mark == "/*") {
      end += 2;
    }
    for (; i < end; ++i) {
      if (text[i] != '\n') text[i] = ' ';
    }
    --i;
  }
}
}  // namespace

JsonDocument::JsonDocument(std::string_view text, const JsonSyntax& syntax,
                           std::vector<JsonValue> memory)
    : _values(std::move(memory)) {
  if (syntax.comments) {
    char* copy = Copy(text);
    BlankComments(copy, text.size());
    text = {copy, text.size()};
  }
  // The copy and the search for halves are paid for only when the text fails as it stands. If
  // there are none, the first error remains.
  if (Read(text, syntax)) return;
  char* copy = Copy(text);
  if (!ReplaceLoneHalves(copy, text.size())) return;
  // The second `Read` sets an error but never clears one, and a leftover would make the document
  // test false.
  _error.clear();
  Read({copy, text.size()}, syntax);
}

char* JsonDocument::Copy(std::string_view text) {
  char* copy = _texts.emplace_back(new char[text.size() + 1]).get();
  std::copy(text.begin(), text.end(), copy);
  return copy;
}

bool JsonDocument::Read(std::string_view text, const JsonSyntax& syntax) {
  boost::json::parse_options options;
  options.allow_trailing_commas = syntax.comments;
  options.max_depth = size_t(syntax.maxDepth);
  boost::json::basic_parser<JsonBuilder> parser(options, *this, text);
  // Clearing keeps the capacity, which is how memory passed on from an earlier document is used
  // again.
  _values.clear();
  _values.reserve(text.size() / 16 + 1);
  boost::json::error_code error;
  size_t done = 0;
  while (!error) {
    // Values carry no positions: the parser gets one line at a time, and each value notes the
    // present one.
    const size_t end =
        syntax.lines ? std::min(text.find('\n', done), text.size() - 1) + 1 : text.size();
    ++parser.handler().line;
    const bool more = end < text.size();
    done += parser.write_some(more, text.data() + done, end - done, error);
    // The parser stops without an error once the root value is complete; in `{} x` it leaves the x
    // unread.
    if (!error && done < end) error = boost::json::error::extra_data;
    if (!more) break;
  }
  if (!error && !parser.done()) error = boost::json::error::incomplete;
  if (!error) return true;
  _error = error.message();
  _errorLine = 1 + int(std::count(text.begin(),
                                  text.begin() + ptrdiff_t(std::min(done, text.size())), '\n'));
  // Drops the values read before the error, among which containers may still lack their count and
  // span.
  _values.clear();
  return false;
}

double JsonValue::AsNumber() const {
  switch (_kind) {
    case Kind::Int:
      return double(_integer);
    case Kind::Unsigned:
      return double(_unsigned);
    case Kind::Float:
      return _number;
    default:
      return 0;
  }
}

// Takes 3.0 as 3 but refuses 2.5. The bound of 9e18 lies below the largest `int64_t`, about
// 9.22e18, so the cast can't overflow. `number` is untouched on failure.
bool JsonValue::GetInteger(int64_t& number) const {
  if (_kind == Kind::Int) {
    number = _integer;
  } else if (_kind == Kind::Float && std::trunc(_number) == _number && std::abs(_number) < 9e18) {
    number = int64_t(_number);
  } else {
    return false;
  }
  return true;
}

bool JsonValue::GetInteger(uint64_t& number) const {
  int64_t positive;
  if (_kind == Kind::Unsigned) {
    number = _unsigned;
  } else if (GetInteger(positive) && positive >= 0) {
    number = uint64_t(positive);
  } else {
    return false;
  }
  return true;
}

// Walks from sibling to sibling, so the cost grows with the index; iterate to visit all children.
// `index` must be below `Count()`.
const JsonValue& JsonValue::operator[](int index) const {
  Iterator at = begin();
  while (index-- > 0) ++at;
  return *at;
}

const JsonValue* JsonValue::Find(std::string_view name) const {
  const JsonValue* found = nullptr;
  if (!IsObject()) return found;
  for (const JsonValue& member : *this) {
    // No early exit: in `{"a":1,"a":2}` the later member replaces the earlier one.
    if (member.Name() == name) found = &member;
  }
  return found;
}

void JsonWriter::Raw(std::string_view text) {
  if (_comma) _text += ',';
  _text += text;
  _comma = true;
}

void JsonWriter::Int(int64_t number) {
  Raw(fmt::format_int(number).c_str());
}
void JsonWriter::Unsigned(uint64_t number) {
  Raw(fmt::format_int(number).c_str());
}
void JsonWriter::Float(float number) {
  // JSON has no word for what isn't a number.
  if (!std::isfinite(number)) return Null();
  Raw(fmt::format("{}", number));
}
void JsonWriter::Double(double number) {
  if (!std::isfinite(number)) return Null();
  Raw(fmt::format("{}", number));
}

void JsonWriter::Text(std::string_view text) {
  if (_comma) _text += ',';
  Quoted(text);
  _comma = true;
}

// Clearing the flag lets the value follow the colon directly; writing that value sets it again for
// the next member.
void JsonWriter::Name(std::string_view name) {
  if (_comma) _text += ',';
  Quoted(name);
  _text += ':';
  _comma = false;
}

void JsonWriter::Open(char bracket) {
  if (_comma) _text += ',';
  _text += bracket;
  _comma = false;
}

void JsonWriter::Close(char bracket) {
  _text += bracket;
  _comma = true;
}

void JsonWriter::Quoted(std::string_view text) {
  _text += '"';
  size_t kept = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    // Unsigned, since bytes of UTF-8 beyond ASCII could be negative as `char` and pass for control
    // characters.
    const unsigned char c = static_cast<unsigned char>(text[i]);
    if (c >= 0x20 && c != '"' && c != '\\') continue;
    // Copies the run of plain characters before this one. For `a"b` that is `a`, then the escaped
    // quote; `b` follows after the loop.
    _text.append(text, kept, i - kept);
    kept = i + 1;
    if (c == '"' || c == '\\') {
      _text += '\\';
      _text += char(c);
    } else if (c == '\n') {
      _text += "\\n";
    } else {
      _text += fmt::format("\\u{:04x}", c);
    }
  }
  _text.append(text, kept);
  _text += '"';
}
