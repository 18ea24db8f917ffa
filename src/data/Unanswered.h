#pragma once

#include <algorithm>
#include <vector>

#include "net/RPCService.h"

/// What the player has asked the server to do and hears nothing of yet: a second tap must not ask
/// again.
///
///     _claims.Ask<ClaimMissionResponse>(*this, id, ClaimMissionRequest{.MissionId = id});
class Unanswered {
 public:
  /// Sends the request; false: the same is under way. The answer comes to the service's listener
  /// first, which calls `End` when all is well. If it hasn't, or the server refuses, is silent or
  /// can't be reached, `fail` is called.
  ///
  /// `idOf` tells answers apart when several can be under way. An answer without an id is an error
  /// that doesn't say what it is about: it means the oldest.
  template <Command Answer, Command Request>
  bool Ask(Component& service, uint32_t id, Request request, std::function<void()> fail = {},
           std::function<uint32_t(const Answer&)> idOf = {}) {
    if (!Begin(id)) return false;
    // By its number: meanwhile somebody else may have logged in and asked the same.
    const auto end = [this, number = _lastNumber, fail = std::move(fail)] {
      const auto isIt = [number](const Asked& each) { return each.number == number; };
      if (std::erase_if(_asked, isIt) > 0 && fail) fail();
    };
    std::function<bool(const Answer&)> isItsAnswer;
    if (idOf) {
      isItsAnswer = [this, id, idOf = std::move(idOf)](const Answer& answer) {
        const uint32_t answered = idOf(answer);
        return answered == id || (answered == 0 && Oldest() == id);
      };
    }
    service.GetService<RPCService>()->Request<Request, Answer>(
        std::move(request), [end](const Answer&) { end(); }, &service, std::move(isItsAnswer), end,
        end);
    return true;
  }

  /// False: it is under way.
  bool Begin(uint32_t id) {
    if (std::ranges::count(_asked, id, &Asked::id) > 0) return false;
    _asked.push_back({id, ++_lastNumber});
    return true;
  }
  /// False: it has ended already, so there is nothing more to tell.
  bool End(uint32_t id) {
    return std::erase_if(_asked, [id](const Asked& each) { return each.id == id; }) > 0;
  }
  void Clear() { _asked.clear(); }
  /// An error that doesn't say what it is about means this one. 0: there is none.
  uint32_t Oldest() const { return _asked.empty() ? 0 : _asked.front().id; }

 private:
  struct Asked {
    uint32_t id;
    int number;
  };
  std::vector<Asked> _asked;
  int _lastNumber = 0;
};
