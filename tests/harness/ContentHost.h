#pragma once

#include <deque>
#include <map>
#include <string>

#include "engine/Future.h"
#include "engine/Math.h"
#include "engine/net/Http.h"
#include "tests/harness/Line.h"

namespace harness {

/// The web's content, with a newer version of each picture that the application has itself, and
/// whatever else the studio changes. It gives its bytes in the game's time.
class ContentHost {
 public:
  static constexpr const char* kAddress = "http://content";

  explicit ContentHost(Line& line);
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
    Http::Question question;
    std::string bytes;
    double left = 0;
    Seconds waited = 0;
    std::shared_ptr<Promise<std::string>> answer = std::make_shared<Promise<std::string>>();
  };
  std::string Read(const std::string& file) const;
  void Publish(const std::string& catalogue);
  Future<std::string> Ask(const Http::Question& question);

  Line& _line;
  std::map<std::string, std::string> _changed;  // files by path
  std::deque<Errand> _errands;
};

}  // namespace harness
