/*
 * Keeps one list of listeners for each event type and calls them synchronously. Lists are copied
 * on write: a dispatch holds on to the list it began with, and whatever changes a list goes
 * through `ToChange`, so handlers may subscribe and unsubscribe while an event is being delivered.
 * A listener with a context holds a lease on it; once the context is gone, the listener is passed
 * over and later swept out. Ids only grow, and `RemoveListener` relies on that to skip whole
 * lists.
 */
#include "core/GameEventDispatcher.h"

#include <dlfcn.h>

#include <boost/core/demangle.hpp>

#include "engine/Log.h"
#include "engine/reflect/Json.h"
#include "protocol/Command.h"

namespace {
/// The name of a member function, as its library's symbols give it; a virtual one has no address.
std::string MethodName(uintptr_t address) {
  Dl_info info;
  if (address & 1 || !dladdr(reinterpret_cast<void*>(address), &info) || !info.dli_sname)
    return "?";
  const std::string full = boost::core::demangle(info.dli_sname);
  // "Shop::OnBalance(int)" becomes "Shop::OnBalance", then "OnBalance". Without a colon `rfind`
  // gives `npos`, which wraps to 0 when 1 is added, so the whole name stays.
  const std::string name = full.substr(0, full.find('('));
  return name.substr(name.rfind(':') + 1);
}
}  // namespace

GameEventDispatcher::Listeners& GameEventDispatcher::Chain::ToChange() {
  // More than one user means that a dispatch is still walking this list. Only the pointers are
  // copied; the listeners themselves are shared by both lists.
  if (listeners.use_count() > 1) listeners = std::make_shared<Listeners>(*listeners);
  return *listeners;
}

void GameEventDispatcher::Chain::DropEnded() {
  // `hasContext` keeps listeners that never had a context from being taken for ended ones.
  const auto ended = [](const auto& each) { return each->hasContext && !each->lease.Valid(); };
  // Looks first, because `ToChange` might copy the list for nothing.
  if (std::ranges::any_of(*listeners, ended)) std::erase_if(ToChange(), ended);
}

GameEventDispatcher::ListenerId GameEventDispatcher::Find(const std::type_info& type,
                                                          const Component& owner,
                                                          Handler handler) const {
  auto chain = _chains.find(&type);
  // An all-zero handler marks a callable that isn't a member function. Those can't be compared, so
  // they are never found and may be added repeatedly.
  if (chain == _chains.end() || handler == Handler()) return 0;
  for (const auto& listener : *chain->second.listeners) {
    if (listener->handler == handler && listener->lease.Valid() &&
        listener->lease.Owner().Get() == &owner) {
      return listener->id;
    }
  }
  return 0;
}

GameEventDispatcher::ListenerId GameEventDispatcher::Add(const std::type_info& type,
                                                         std::function<void(const void*)> call,
                                                         Component* context, Handler handler) {
  if (context && Find(type, *context, handler)) {
    throw std::logic_error(fmt::format("{} listens to {} already, with the same handler",
                                       TypeName(typeid(*context)), TypeName(type)));
  }
  Chain& chain = _chains[&type];
  // Dead listeners are dropped before the list grows: an event that is never dispatched would
  // collect them for ever.
  if (chain.listeners->size() == chain.listeners->capacity()) chain.DropEnded();
  // Ids start at 1, which leaves 0 free to mean "none".
  chain.ToChange().push_back(std::make_shared<const Listener>(
      Listener{++_lastId, std::move(call), context ? Lease(*context) : Lease(), context != nullptr,
               handler}));
  return _lastId;
}

GameEventDispatcher::ListenerId GameEventDispatcher::AddMember(const std::type_info& type,
                                                               Component& owner, Handler handler,
                                                               void (*call)(Component&, Handler,
                                                                            const void*)) {
  // The owner is captured by reference. This relies on the lease that `Add` takes on the same
  // owner: a dispatch checks it before each call.
  return Add(
      type, [&owner, handler, call](const void* event) { call(owner, handler, event); }, &owner,
      handler);
}

GameEventDispatcher::ListenerId GameEventDispatcher::AddListenerUntyped(
    const std::type_info& type, std::function<void(const void*)> call, Component* context,
    Turn turn) {
  const ListenerId id = Add(type, std::move(call), context, {});
  if (turn == Turn::First) {
    // `Add` has put the listener last, so [a, b, new] becomes [new, a, b]. The newest thus stands
    // at an end of the list, as `RemoveListener` needs.
    Listeners& listeners = _chains[&type].ToChange();
    std::rotate(listeners.begin(), listeners.end() - 1, listeners.end());
  }
  return id;
}

bool GameEventDispatcher::DispatchUntyped(const std::type_info& type, const void* event) {
  auto found = _chains.find(&type);
  if (found == _chains.end()) return false;
  Chain& chain = found->second;
  // Swept before the list is tested, so that an event whose listeners have all ended reports
  // false.
  chain.DropEnded();
  if (chain.listeners->empty()) return false;

  // A listener that is removed during this dispatch still hears the event, unless its owner is
  // destroyed.
  const std::shared_ptr<const Listeners> listeners = chain.listeners;
  for (const auto& listener : *listeners) {
    // The sweep above isn't enough: a listener called earlier in this loop may have destroyed this
    // one's context.
    if (listener->hasContext && !listener->lease.Owner()) continue;
    try {
      listener->call(event);
    } catch (const std::exception& error) {
      LogFailure(type, event, *listener, error);
    }
  }
  return true;
}

void GameEventDispatcher::RemoveListener(ListenerId id) {
  // `Find` gives 0 for a handler that isn't subscribed, so removing one does nothing.
  if (id == 0) return;
  const auto isIt = [id](const auto& listener) { return listener->id == id; };
  for (auto& [type, chain] : _chains) {
    const Listeners& all = *chain.listeners;
    // The newest of a chain stands at one of its ends. Mostly it is a new listener that goes, so
    // thousands of older ones needn't be looked at.
    if (all.empty() || std::max(all.front()->id, all.back()->id) < id) continue;
    // Ids are unique across all types, so the search ends with the first list that holds it.
    if (std::ranges::any_of(all, isIt)) {
      std::erase_if(chain.ToChange(), isIt);
      return;
    }
  }
}

void GameEventDispatcher::RemoveListenersWithContext(const Component& context) {
  constexpr size_t kSuspicious = 100;
  size_t removed = 0;
  for (auto& [type, chain] : _chains) {
    const auto isIts = [&](const auto& listener) {
      return listener->lease.Owner().Get() == &context;
    };
    // Lists without a listener of this context are left alone, which spares a copy while they are
    // being dispatched.
    if (std::none_of(chain.listeners->begin(), chain.listeners->end(), isIts)) continue;
    removed += std::erase_if(chain.ToChange(), isIts);
  }
  if (removed > kSuspicious) {
    LogError("Context {} had more than {} events registered; this seems suspicious!",
             context.GetObject().Name(), kSuspicious);
  }
}

void GameEventDispatcher::LogFailure(const std::type_info& type, const void* event,
                                     const Listener& listener, const std::exception& error) {
  const Component* owner = listener.lease.Owner().Get();
  JsonWriter json;
  // The content is logged only for a type that is described and not marked as having secrets.
  // Otherwise nothing is written to `json`, and the line names just the type.
  const TypeInfo* described = FindType(type);
  if (described && !(described->flags & HasSecrets)) WriteJson(json, *described, event);
  LogError("Exception caught invoking {}: {}; delegate info: {}.{}; exception: {}", TypeName(type),
           json.TakeText(), owner ? TypeName(typeid(*owner)) : "null",
           listener.handler == Handler() ? TypeName(listener.call.target_type())
                                         : MethodName(listener.handler[0]),
           error.what());
}
