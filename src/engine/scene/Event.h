#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/Log.h"
#include "engine/reflect/Call.h"
#include "engine/scene/Component.h"

void LogListenerFailure(const Lease& lease, const std::exception& error);

/// Something that others can listen to, a field of the component that raises it:
/// `_button->clicked.Add(this, &Shop::Buy)`. A listener lasts as long as its owner, or until that
/// is disabled when it was added inside `Enabled`. Listeners that a template wired stay when the
/// run-time ones are removed. What a listener throws is logged, and the others are called.
template <class... Args>
class Event {
 public:
  using Listener = std::function<void(Args...)>;

  Event() = default;
  Event(const Event&) = delete;
  Event& operator=(const Event&) = delete;

  void Add(Component* owner, Listener listener) {
    // An event that is seldom raised would else keep all who ever listened.
    if (_entries.size() == _entries.capacity()) {
      Drop([](const Entry& entry) { return !entry.lease.Valid(); });
    }
    _entries.push_back(std::make_unique<Entry>(Lease(*owner), std::move(listener)));
  }
  template <class C, class B, class... Taken>
  requires std::is_base_of_v<B, C>
  void Add(C* owner, void (B::*handler)(Taken...)) {
    Add(owner, Listener([owner, handler](Args... args) {
          if constexpr (sizeof...(Taken) == 0) {
            (owner->*handler)();
          } else {
            (owner->*handler)(args...);
          }
        }));
  }
  /// What the template wired: called before all listeners, and copied with the component.
  std::vector<Call>& WiredCalls() { return _wired; }

  void Remove(const Component& owner) {
    Drop([&](const Entry& entry) { return entry.lease.Owner().Get() == &owner; });
  }
  void RemoveAll() {
    Drop([](const Entry&) { return true; });
  }

  /// Calls those who listen now, in the order in which they were added.
  void Raise(Args... args) {
    ++_raising;
    for (size_t i = 0, count = _wired.size(); i < count; ++i) {
      // By value: the call may destroy or refill what is wired here.
      const Call call = _wired[i];
      if constexpr (sizeof...(Args) == 0) {
        call.Invoke();
      } else {
        InvokeWithFirst(call, args...);
      }
    }
    for (size_t i = 0, count = _entries.size(); i < count; ++i) {
      Entry& entry = *_entries[i];
      if (entry.dropped) continue;
      if (!entry.lease.Valid()) {
        entry.dropped = _gaps = true;
        continue;
      }
      try {
        entry.listener(args...);
      } catch (const std::exception& error) {
        LogListenerFailure(entry.lease, error);
      }
    }
    --_raising;
    Tidy();
  }

 private:
  struct Entry {
    Entry(Lease lease, Listener listener)
        : lease(std::move(lease)), listener(std::move(listener)) {}
    Lease lease;
    Listener listener;
    bool dropped = false;
  };

  template <class Condition>
  void Drop(Condition condition) {
    for (const auto& entry : _entries) {
      if (condition(*entry)) entry->dropped = _gaps = true;
    }
    Tidy();
  }
  // A listener that removes itself must not be freed while it runs.
  void Tidy() {
    if (_raising || !_gaps) return;
    std::erase_if(_entries, [](const auto& entry) { return entry->dropped; });
    _gaps = false;
  }

  template <class First, class... Others>
  static void InvokeWithFirst(const Call& call, const First& first, const Others&...) {
    call.Invoke(&typeid(First), &first);
  }

  std::vector<Call> _wired;
  std::vector<std::unique_ptr<Entry>> _entries;
  int _raising = 0;
  bool _gaps = false;
};
