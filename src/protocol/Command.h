#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <string_view>

#include "engine/reflect/TypeInfo.h"

/// Everything that is said to the server, by it, or over the event bus is a command: a plain record
/// with defaults, derived from this. In the .cpp it is described and registered with its markers:
///
///     struct HeartbeatResponse : IImmediateCommand { ... };
///
///     BOOST_DESCRIBE_STRUCT(HeartbeatResponse, (IImmediateCommand), (Time))
///     REGISTER_RECORD(HeartbeatResponse, DoNotLog, IgnoredByCommandSession);
struct ICommand {};

/// Dispatched the moment it is received; all others take their turn in the match's command queue.
struct IImmediateCommand : ICommand {};

/// What else is special about a command; derived ones inherit it.
enum CommandMarker : uint32_t {
  /// Every command has it.
  IsCommand = 1 << 0,
  /// See `IImmediateCommand`.
  IsImmediate = 1 << 1,
  /// Kept until it was sent, and sent again after a reconnect.
  QueuedForInGameReconnect = 1 << 2,
  /// When it can't be sent because of a connection alert, the player isn't bothered.
  DoesNotTriggerConnectionWarning = 1 << 3,
  DoNotLog = 1 << 4,
  /// The developers' recorder leaves it out.
  IgnoredByCommandSession = 1 << 5,
  /// Starts a match: the match scene is loaded before it is sent.
  PreloadMatchScene = 1 << 6,
  /// No log line shows its fields.
  HasSecrets = 1 << 7,
};

template <class T>
concept Command = std::derived_from<T, ICommand>;

/// A command whose type is known only at run time: just received, queued or recorded. Copies share
/// the record, which never changes.
class AnyCommand {
 public:
  AnyCommand() = default;
  template <Command T>
  AnyCommand(T record)  // NOLINT: a command is one
      : AnyCommand(std::make_shared<T>(std::move(record)), *FindType(typeid(T))) {}
  AnyCommand(std::shared_ptr<const void> record, const TypeInfo& type)
      : _record(std::move(record)), _type(&type) {}

  explicit operator bool() const { return _record != nullptr; }
  /// "HeartbeatResponse"; empty for none.
  std::string_view Name() const { return _type ? _type->name : std::string_view(); }
  bool Has(CommandMarker marker) const { return _type && (_type->flags & marker) != 0; }

  template <Command T>
  const T* As() const {
    return _type && *_type->cppType == typeid(T) ? static_cast<const T*>(_record.get()) : nullptr;
  }
  /// To the listeners of its own type on the event bus.
  template <class Bus>
  bool Dispatch(Bus& bus) const {
    return bus.DispatchUntyped(*_type->cppType, _record.get());
  }
  /// Its fields as a JSON object.
  std::string ToJson() const;

  const void* Record() const { return _record.get(); }
  const TypeInfo* Type() const { return _type; }

 private:
  std::shared_ptr<const void> _record;
  const TypeInfo* _type = nullptr;
};
