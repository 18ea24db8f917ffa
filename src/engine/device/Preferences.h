#pragma once

#include <cstdint>
#include <filesystem>
#include <future>
#include <map>
#include <string>
#include <string_view>
#include <variant>

/// The small settings that outlive the application: whole numbers, floats and texts by key. Changes
/// are seen at once and reach the disk with the next flush, all or none: a kill at any moment loses
/// nothing that was flushed. The client flushes once a second.
class Preferences {
 public:
  /// Reads the file when there is one. Damaged lines are skipped with a warning.
  explicit Preferences(std::filesystem::path file);
  /// Flushes.
  ~Preferences();
  Preferences(const Preferences&) = delete;

  bool Has(std::string_view key) const { return _values.contains(key); }
  /// What is missing, or was set as another kind, gives `otherwise`.
  int32_t GetInt(std::string_view key, int32_t otherwise = 0) const { return Get(key, otherwise); }
  float GetFloat(std::string_view key, float otherwise = 0) const { return Get(key, otherwise); }
  std::string GetString(std::string_view key, std::string otherwise = {}) const {
    return Get(key, std::move(otherwise));
  }

  void SetInt(std::string key, int32_t value) { Set(std::move(key), value); }
  void SetFloat(std::string key, float value) { Set(std::move(key), value); }
  void SetString(std::string key, std::string value) { Set(std::move(key), std::move(value)); }
  void Remove(std::string_view key);
  void RemoveAll();

  /// False, with a line in the log, when the disk is full or can't be written; a later one tries
  /// again.
  bool Flush();
  /// The same without waiting for the disk. While that is busy nothing begins.
  void BeginFlush();

 private:
  using Value = std::variant<int32_t, float, std::string>;

  template <class T>
  T Get(std::string_view key, T otherwise) const {
    auto found = _values.find(key);
    const T* value = found == _values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : otherwise;
  }
  void Set(std::string key, Value value);
  bool EndFlush();

  std::filesystem::path _file;
  std::map<std::string, Value, std::less<>> _values;
  bool _changed = false;
  std::future<std::string> _flushing;  ///< gives what went wrong
  std::string _error;                  ///< of the last flush
};
