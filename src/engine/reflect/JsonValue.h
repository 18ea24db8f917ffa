#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// One value of a parsed JSON text, to look at. Conversions read their type from it. It lives in
/// its `JsonDocument`, with its children right behind it.
class JsonValue {
 public:
  enum class Kind : uint8_t { Null, Bool, Int, Unsigned, Float, Text, List, Object };

  Kind GetKind() const { return _kind; }
  bool IsNull() const { return _kind == Kind::Null; }
  bool IsText() const { return _kind == Kind::Text; }
  bool IsList() const { return _kind == Kind::List; }
  bool IsObject() const { return _kind == Kind::Object; }
  bool IsNumber() const { return _kind >= Kind::Int && _kind <= Kind::Float; }

  // Each answers 0, false or nothing for other kinds.
  bool AsBool() const { return _kind == Kind::Bool && _integer != 0; }
  double AsNumber() const;
  std::string_view AsText() const {
    return IsText() ? std::string_view(_text, _size) : std::string_view();
  }
  /// False when it isn't a whole number, or too large.
  bool GetInteger(int64_t& number) const;
  bool GetInteger(uint64_t& number) const;

  /// The name of an object's member.
  std::string_view Name() const { return {_name, _nameSize}; }
  /// In which line it begins, when the document was asked for lines; else 0.
  int Line() const { return int(_line); }

  // Of lists and objects.
  int Count() const { return IsList() || IsObject() ? int(_size) : 0; }
  class Iterator {
   public:
    explicit Iterator(const JsonValue* at) : _at(at) {}
    const JsonValue& operator*() const { return *_at; }
    Iterator& operator++() {
      _at += _at->_span;
      return *this;
    }
    bool operator==(const Iterator&) const = default;

   private:
    const JsonValue* _at;
  };
  Iterator begin() const { return Iterator(this + 1); }
  Iterator end() const { return Iterator(this + _span); }
  const JsonValue& operator[](int index) const;
  /// The member with exactly this name, the last if there are several, or null.
  const JsonValue* Find(std::string_view name) const;

 private:
  friend class JsonBuilder;

  const char* _name = nullptr;
  union {
    int64_t _integer = 0;
    uint64_t _unsigned;
    double _number;
    const char* _text;
  };
  uint32_t _nameSize = 0;
  uint32_t _size = 0;  // of the text, or how many children
  uint32_t _span = 1;  // values up to the next sibling
  uint32_t _line : 28 = 0;
  Kind _kind : 4 = Kind::Null;
};

/// How a text is read. Messages are strict JSON, our own files have comments and trailing commas.
struct JsonSyntax {
  bool comments = false;
  bool lines = false;
  int maxDepth = 64;
};
inline constexpr JsonSyntax handWrittenJson{.comments = true, .lines = true, .maxDepth = 200};

/// A parsed text. Its values point into the text, which must live as long.
class JsonDocument {
 public:
  JsonDocument() = default;
  /// Fresh memory costs more than the parsing: whoever reads often passes on the last one's.
  explicit JsonDocument(std::string_view text, const JsonSyntax& syntax = {},
                        std::vector<JsonValue> memory = {});
  JsonDocument(JsonDocument&&) = default;
  JsonDocument& operator=(JsonDocument&&) = default;

  explicit operator bool() const { return _error.empty() && !_values.empty(); }
  const JsonValue& Root() const { return _values.front(); }
  /// What is wrong with the text, and in which line.
  const std::string& Error() const { return _error; }
  int ErrorLine() const { return _errorLine; }
  std::vector<JsonValue> TakeMemory() { return std::move(_values); }

 private:
  friend class JsonBuilder;
  bool Read(std::string_view text, const JsonSyntax& syntax);
  char* Copy(std::string_view text);

  std::vector<JsonValue> _values;
  // Texts with escapes, and the whole text when something had to be changed in it.
  std::vector<std::unique_ptr<char[]>> _texts;
  std::string _error;
  int _errorLine = 0;
};

/// Writes JSON without blanks. Commas and quotes come by themselves.
class JsonWriter {
 public:
  void Null() { Raw("null"); }
  void Bool(bool value) { Raw(value ? "true" : "false"); }
  void Int(int64_t number);
  void Unsigned(uint64_t number);
  void Float(float number);
  void Double(double number);
  void Text(std::string_view text);
  void BeginList() { Open('['); }
  void EndList() { Close(']'); }
  void BeginObject() { Open('{'); }
  void Name(std::string_view name);
  void EndObject() { Close('}'); }

  std::string TakeText() { return std::move(_text); }

 private:
  void Raw(std::string_view text);
  void Open(char bracket);
  void Close(char bracket);
  void Quoted(std::string_view text);

  std::string _text;
  bool _comma = false;
};
