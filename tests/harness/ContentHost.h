#pragma once

#include <deque>
#include <string>

#include "engine/Future.h"
#include "engine/Math.h"

namespace harness {

/// The web's content, with a newer version of each picture that the application has itself. It
/// gives its bytes in the game's time.
class ContentHost {
 public:
  static constexpr const char* kAddress = "http://content";

  ContentHost();
  ~ContentHost();
  ContentHost(const ContentHost&) = delete;

  /// At 0 it takes every question and says nothing.
  double bytesPerSecond = 0;

  void Step(Seconds length);

 private:
  struct Errand {
    std::string bytes;
    double left = 0;
    Seconds patience = 0, waited = 0;
    Promise<std::string> answer;
  };
  Future<std::string> Ask(const std::string& url, Seconds patience);

  std::string _catalogue, _version;
  std::deque<Errand> _errands;
};

}  // namespace harness
