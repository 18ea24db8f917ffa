#pragma once

#include <deque>
#include <map>
#include <string>

#include "engine/Future.h"
#include "engine/Math.h"

namespace harness {

/// The web's content, with a newer version of each picture that the application has itself, and
/// whatever else the studio changes. It gives its bytes in the game's time.
class ContentHost {
 public:
  static constexpr const char* kAddress = "http://content";

  ContentHost();
  ~ContentHost();
  ContentHost(const ContentHost&) = delete;

  /// At 0 it takes every question and says nothing.
  double bytesPerSecond = 0;

  /// Sets members of the page or the table of texts with this key. Without it there is one more
  /// page.
  void Change(const std::string& key, const std::string& members);
  void Drop(const std::string& key);

  void Step(Seconds length);

 private:
  struct Errand {
    std::string bytes;
    double left = 0;
    Seconds patience = 0, waited = 0;
    Promise<std::string> answer;
  };
  std::string Read(const std::string& file) const;
  void Publish(const std::string& catalogue);
  Future<std::string> Ask(const std::string& url, Seconds patience);

  std::map<std::string, std::string> _changed;  // files by path
  std::deque<Errand> _errands;
};

}  // namespace harness
