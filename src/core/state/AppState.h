#pragma once

#include <any>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>

#include "core/ServiceLocator.h"

struct PlayerLogOut;
class Preferences;

/// Switches that are kept as the whole numbers 1 and 0.
class PrefsExtended {
 public:
  static bool GetBool(std::string_view prefKey, bool defaultValue);
  static void SetBool(std::string_view prefKey, bool newValue);
};

/// The small settings and flags that the client remembers: each under its name and the signed-in
/// player's id, so that two accounts on one device don't mix. Beside them, values that live only as
/// long as the game does.
///
/// Names are written once, in `StateKeys.h`.
class AppState : public Component, public IContainerService {
 public:
  void Initialize() override;
  void Quitting() override;

  /// Whole numbers, floats, texts, switches and enumerations.
  template <class T>
  T GetStateVariable(std::string_view inKey, const T& inDefault) const {
    return Read(GetKeyForInstance(inKey), inDefault);
  }
  template <class T>
  void SetStateVariable(std::string_view key, const T& value) {
    Write(GetKeyForInstance(key), value);
  }
  std::string GetStateVariable(std::string_view inKey, const char* inDefault) const {
    return GetStateVariable(inKey, std::string(inDefault));
  }
  void SetStateVariable(std::string_view key, const char* value) {
    SetStateVariable(key, std::string(value));
  }

  /// The same for every player of the device, and while nobody is signed in.
  template <class T>
  static T GetGlobalStateVariable(std::string_view inKey, const T& inDefault) {
    return Read(std::string(inKey), inDefault);
  }
  template <class T>
  static void SetGlobalStateVariable(std::string_view key, const T& value) {
    Write(std::string(key), value);
  }

  /// With nobody signed in it ends in "_": what is written at log-out is read at the next sign-in.
  static std::string GetKeyForInstance(std::string_view key);

  /// Asking for a value as another type than it has fails.
  template <class T>
  T GetMemoryCacheVariable(std::string_view key, const T& defaultValue) const {
    auto found = _memoryCache.find(key);
    return found == _memoryCache.end() ? defaultValue : std::any_cast<T>(found->second);
  }
  template <class T>
  void SetMemoryCacheVariable(std::string_view key, T value) {
    _memoryCache.insert_or_assign(std::string(key), std::any(std::move(value)));
  }
  bool RemoveMemoryCacheVariable(std::string_view key);

  /// Shows the first-time hints again, and the dashboard's tutorial.
  void ResetTutorials();

  /// Which of several games in one process this is.
  int InstanceIndex() const { return _instanceIndex; }
  void SetInstanceIndex(int index) { _instanceIndex = index; }

 private:
  void OnPlayerLogOut(const PlayerLogOut& event);

  static int32_t ReadInt(const std::string& key, int32_t otherwise);
  static float ReadFloat(const std::string& key, float otherwise);
  static std::string ReadText(const std::string& key, const std::string& otherwise);
  static void WriteInt(const std::string& key, int32_t value);
  static void WriteFloat(const std::string& key, float value);
  static void WriteText(const std::string& key, const std::string& value);

  template <class T>
  static T Read(const std::string& key, const T& otherwise) {
    if constexpr (std::is_same_v<T, bool>) {
      return PrefsExtended::GetBool(key, otherwise);
    } else if constexpr (std::is_same_v<T, float>) {
      return ReadFloat(key, otherwise);
    } else if constexpr (std::is_same_v<T, std::string>) {
      return ReadText(key, otherwise);
    } else {
      static_assert(std::is_same_v<T, int> || std::is_enum_v<T>, "such a value can't be kept");
      return T(ReadInt(key, int32_t(otherwise)));
    }
  }
  template <class T>
  static void Write(const std::string& key, const T& value) {
    if constexpr (std::is_same_v<T, bool>) {
      PrefsExtended::SetBool(key, value);
    } else if constexpr (std::is_same_v<T, float>) {
      WriteFloat(key, value);
    } else if constexpr (std::is_same_v<T, std::string>) {
      WriteText(key, value);
    } else {
      static_assert(std::is_same_v<T, int> || std::is_enum_v<T>, "such a value can't be kept");
      WriteInt(key, int32_t(value));
    }
  }

  int _instanceIndex = 0;
  std::map<std::string, std::any, std::less<>> _memoryCache;
};
