#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/ServiceLocator.h"

/// The typed event bus of one game: services tell views that something happened, and received
/// commands reach their handlers. Any record can be an event. Listeners are called at once, in the
/// order in which they subscribed; one that fails is logged, and the others are called.
///
/// Components say `Listen(&Shop::OnBalance)` and `DispatchEvent(PlayerBalanceUpdated{...})`.
class GameEventDispatcher : public Component, public IContainerService {
 public:
  /// Tells one subscription from all others. 0 is none.
  using ListenerId = uint64_t;

  /// Subscribes for exactly this type. The context, mostly the owner, ends it with its life, and
  /// can end all of its subscriptions at once.
  template <class E>
  ListenerId AddListener(std::function<void(const E&)> listener, Component* context = nullptr) {
    return Add(typeid(E), Wrap<E>(std::move(listener)), context, {});
  }
  /// A member function subscribes once: a second time fails.
  template <class C, class B, class E>
  requires std::is_base_of_v<B, C> ListenerId AddListener(C& owner, void (B::*handler)(const E&)) {
    return AddMember(typeid(E), owner, HandlerOf(handler), &CallMember<C, B, E>);
  }

  enum class Turn { First, Last };
  /// For a type known only at run time, or to hear an event before all who listen so far.
  ListenerId AddListenerUntyped(const std::type_info& type, std::function<void(const void*)> call,
                                Component* context, Turn turn = Turn::Last);

  /// True when somebody listens. The event's own type counts, never a base.
  template <class E>
  bool Dispatch(const E& event) {
    return DispatchUntyped(typeid(E), &event);
  }
  /// For code that holds an event without knowing its type.
  bool DispatchUntyped(const std::type_info& type, const void* event);

  void RemoveListener(ListenerId listener);
  template <class C, class B, class E>
  requires std::is_base_of_v<B, C>
  void RemoveListener(C& owner, void (B::*handler)(const E&)) {
    RemoveListener(Find(typeid(E), owner, HandlerOf(handler)));
  }
  void RemoveListenersWithContext(const Component& context);

 private:
  using Handler = std::array<uintptr_t, 2>;
  struct Listener {
    ListenerId id;
    std::function<void(const void*)> call;
    Lease lease;
    bool hasContext;
    Handler handler;
  };
  using Listeners = std::vector<std::shared_ptr<const Listener>>;
  /// The listeners of one type. A dispatch keeps the list that it began with.
  struct Chain {
    std::shared_ptr<Listeners> listeners = std::make_shared<Listeners>();

    Listeners& ToChange();
    /// Those whose context is gone.
    void DropEnded();
  };

  template <class E>
  static std::function<void(const void*)> Wrap(std::function<void(const E&)> listener) {
    return [listener = std::move(listener)](const void* event) {
      listener(*static_cast<const E*>(event));
    };
  }
  template <class M>
  static Handler HandlerOf(M method) {
    static_assert(sizeof(M) == sizeof(Handler));
    return __builtin_bit_cast(Handler, method);
  }
  /// A plain function: a `std::function` for every handler would be a tenth of the build's time.
  template <class C, class B, class E>
  static void CallMember(Component& owner, Handler handler, const void* event) {
    const auto method = __builtin_bit_cast(void(B::*)(const E&), handler);
    (static_cast<C&>(owner).*method)(*static_cast<const E*>(event));
  }

  ListenerId AddMember(const std::type_info& type, Component& owner, Handler handler,
                       void (*call)(Component&, Handler, const void*));
  ListenerId Add(const std::type_info& type, std::function<void(const void*)> call,
                 Component* context, Handler handler);
  ListenerId Find(const std::type_info& type, const Component& owner, Handler handler) const;
  static void LogFailure(const std::type_info& type, const void* event, const Listener& listener,
                         const std::exception& error);

  std::unordered_map<const std::type_info*, Chain> _chains;
  ListenerId _lastId = 0;
};

template <class C, class E>
void Component::Listen(void (C::*handler)(const E&)) {
  if (auto* bus = GetService<GameEventDispatcher>()) {
    bus->AddListener(static_cast<C&>(*this), handler);
  }
}

template <class E>
bool Component::DispatchEvent(const E& event) const {
  auto* bus = GetService<GameEventDispatcher>();
  return bus && bus->Dispatch(event);
}
