#pragma once

#include <set>

#include "net/RPCService.h"

/// What the player has asked the server to do and hears nothing of yet: a second tap must not ask
/// again, and a failure is told once. Where nobody is told, `RPCService::RequestOnce` will do.
class Unanswered {
 public:
  /// Sends the request; false: the same is under way. The answer comes to the service's listener
  /// first, which calls `End` when all is well. If it hasn't, or the server refuses, is silent or
  /// can't be reached, `fail` is called.
  ///
  /// `idOf` tells answers apart when several can be under way. One without an id is an error that
  /// doesn't say what it is about: none of them is certain any more.
  template <Command Answer, Command Request>
  bool Ask(Component& service, uint32_t id, const Request& request, std::function<void()> fail,
           std::function<uint32_t(const Answer&)> idOf = {}) {
    if (!_ids.insert(id).second) return false;
    const auto end = [this, id, fail = std::move(fail)] {
      if (End(id)) fail();
    };
    const auto isItsAnswer = [id, idOf = std::move(idOf)](const Answer& answer) {
      const uint32_t answered = idOf ? idOf(answer) : id;
      return answered == id || answered == 0;
    };
    service.GetService<RPCService>()->Request<Request, Answer>(
        request, [end](const Answer&) { end(); }, &service, isItsAnswer, end, end);
    return true;
  }

  /// False: it has ended already, so there is nothing more to tell.
  bool End(uint32_t id) { return _ids.erase(id) > 0; }
  void Clear() { _ids.clear(); }

 private:
  std::set<uint32_t> _ids;
};
