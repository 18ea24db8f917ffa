#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

/// What the player has asked the server to do and hears nothing of yet: a second tap must not ask
/// again.
class Unanswered {
 public:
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
