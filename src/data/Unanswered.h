#pragma once

#include <algorithm>
#include <vector>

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
  /// doesn't say what it is about: it means the oldest.
  template <Command Answer, Command Request>
  bool Ask(Component& service, uint32_t id, const Request& request, std::function<void()> fail,
           std::function<uint32_t(const Answer&)> idOf = {}) {
    if (!Begin(id)) return false;
    const auto end = [this, id, fail = std::move(fail)] {
      if (End(id)) fail();
    };
    const auto isItsAnswer = [this, id, idOf = std::move(idOf)](const Answer& answer) {
      const uint32_t answered = idOf ? idOf(answer) : id;
      return answered == id || (answered == 0 && Oldest() == id);
    };
    service.GetService<RPCService>()->Request<Request, Answer>(
        request, [end](const Answer&) { end(); }, &service, isItsAnswer, end, end);
    return true;
  }

  /// False: it is under way.
  bool Begin(uint32_t id) {
    if (std::ranges::find(_ids, id) != _ids.end()) return false;
    _ids.push_back(id);
    return true;
  }
  /// False: it has ended already, so there is nothing more to tell.
  bool End(uint32_t id) { return std::erase(_ids, id) > 0; }
  void Clear() { _ids.clear(); }
  /// An error that doesn't say what it is about means this one. 0: there is none.
  uint32_t Oldest() const { return _ids.empty() ? 0 : _ids.front(); }

 private:
  std::vector<uint32_t> _ids;
};
