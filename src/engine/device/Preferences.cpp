#include "engine/device/Preferences.h"

#include <charconv>
#include <chrono>

#include "engine/Background.h"
#include "engine/Log.h"
#include "engine/device/Files.h"

// One line for each value: its kind, key and value with tabs between. "int	Volume	7"
namespace {
std::string Escape(std::string_view text) {
  std::string escaped;
  for (char c : text) {
    switch (c) {
      case '\\':
        escaped += "\\\\";
        break;
      case '\n':
        escaped += "\\n";
        break;
      case '\t':
        escaped += "\\t";
        break;
      default:
        escaped += c;
    }
  }
  return escaped;
}

std::string Unescape(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\\' || i + 1 == text.size()) {
      plain += text[i];
      continue;
    }
    char c = text[++i];
    plain += c == 'n' ? '\n' : c == 't' ? '\t' : c;
  }
  return plain;
}

std::string Line(const std::string& key, int32_t value) {
  return fmt::format("int\t{}\t{}\n", Escape(key), value);
}
std::string Line(const std::string& key, float value) {
  return fmt::format("float\t{}\t{}\n", Escape(key), value);
}
std::string Line(const std::string& key, const std::string& value) {
  return fmt::format("string\t{}\t{}\n", Escape(key), Escape(value));
}

template <class T>
std::optional<T> Number(std::string_view text) {
  T value{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return value;
}
}  // namespace

Preferences::Preferences(std::filesystem::path file) : _file(std::move(file)) {
  const std::string text = ReadWholeFileIfThere(_file).value_or("");
  int number = 0;
  for (std::string_view rest = text; !rest.empty();) {
    std::string_view line = rest.substr(0, rest.find('\n'));
    rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    ++number;
    size_t first = line.find('\t'), second = line.find('\t', first + 1);
    if (second != std::string_view::npos) {
      std::string_view kind = line.substr(0, first), value = line.substr(second + 1);
      std::string key = Unescape(line.substr(first + 1, second - first - 1));
      if (kind == "string") {
        _values[key] = Unescape(value);
        continue;
      }
      if (auto whole = Number<int32_t>(value); kind == "int" && whole) {
        _values[key] = *whole;
        continue;
      }
      if (auto part = Number<float>(value); kind == "float" && part) {
        _values[key] = *part;
        continue;
      }
    }
    LogWarning("preferences: line {} of {} is damaged and skipped", number, _file.string());
  }
}

Preferences::~Preferences() {
  Flush();
}

void Preferences::Set(std::string key, Value value) {
  auto [place, added] = _values.try_emplace(std::move(key));
  if (!added && place->second == value) return;
  place->second = std::move(value);
  _changed = true;
}

void Preferences::Remove(std::string_view key) {
  auto found = _values.find(key);
  if (found == _values.end()) return;
  _values.erase(found);
  _changed = true;
}

void Preferences::RemoveAll() {
  _changed = _changed || !_values.empty();
  _values.clear();
}

bool Preferences::Flush() {
  // What is being written may be older.
  if (_flushing.valid()) _flushing.wait();
  BeginFlush();
  return EndFlush();
}

void Preferences::BeginFlush() {
  using namespace std::chrono_literals;
  if (_flushing.valid() && _flushing.wait_for(0s) != std::future_status::ready) return;
  EndFlush();
  if (!std::exchange(_changed, false)) return;
  std::string text;
  for (const auto& [key, value] : _values) {
    text += std::visit([&](const auto& plain) { return Line(key, plain); }, value);
  }
  Background::JobBegins();
  _flushing = std::async(std::launch::async, [file = _file, text = std::move(text)] {
    std::string error;
    ReplaceFile(file, text, error);
    Background::JobEnds();
    return error;
  });
}

bool Preferences::EndFlush() {
  if (!_flushing.valid()) return true;
  const std::string before = std::exchange(_error, _flushing.get());
  if (_error.empty()) return true;
  _changed = true;
  // A full disk is tried every second.
  if (_error != before) LogError("preferences: {}", _error);
  return false;
}
