#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

class Component;
struct TypeInfo;

/// The per-frame hooks that a component's class overrides; the frame calls no others.
enum class FrameHook : uint8_t { EachFrame, MotionFrame, AfterFrame, Count };

/// A component's class at run time: how templates find it by name, make one, and set its fields.
class ComponentType {
 public:
  std::string name;
  const std::type_info* cppType = nullptr;
  Component* (*make)() = nullptr;
  std::array<bool, size_t(FrameHook::Count)> hooks{};
  /// Fields and operations; none for classes that only code adds.
  const TypeInfo& (*info)() = nullptr;

  /// By the name that templates use, or null.
  static const ComponentType* Find(std::string_view name);
  static std::vector<const ComponentType*> All();
  /// Keeps it for good. A name that is taken already is a fault of the build: it throws.
  static const ComponentType& Register(ComponentType type);

  template <class T>
  static const ComponentType& Of() {
    static const ComponentType& type = OfClass(typeid(T), [] { return Describe<T>(); });
    return type;
  }

  template <class T>
  static ComponentType Describe();

  /// Where the T is inside a component of this class, or `none`. The first question of each kind
  /// costs a dynamic cast, the rest a look into a small table.
  static constexpr std::ptrdiff_t none = PTRDIFF_MIN;
  struct Cast {
    const void* tag = nullptr;
    std::ptrdiff_t offset = none;
  };
  mutable std::array<Cast, 32> casts{};

 private:
  static const ComponentType& OfClass(const std::type_info& type, ComponentType (*describe)());
};

/// One address for each type, in all libraries.
template <class T>
inline char typeTag = 0;
