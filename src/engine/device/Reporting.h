#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

/// How players use the game: named events with typed parameters.
class AppAnalytics {
 public:
  using Value = std::variant<bool, int64_t, double, std::string>;
  using Parameters = std::vector<std::pair<std::string, Value>>;

  virtual ~AppAnalytics() = default;
  /// Nothing is collected before it is switched on.
  virtual void SetCollection(bool on) = 0;
  virtual void Track(std::string_view event, const Parameters& parameters) = 0;
};

/// The same for the developers' own eyes, with `--dev`.
class ProductAnalytics {
 public:
  using Parameters = AppAnalytics::Parameters;

  virtual ~ProductAnalytics() = default;
  virtual void SetEndpoint(std::string address) = 0;
  virtual void TrackSessions(bool on) = 0;
  /// Events from before are dropped. The key is never logged.
  virtual void Start(std::string key) = 0;
  virtual void Track(std::string_view event, const Parameters& parameters) = 0;
};

/// Tells which advertisement brought a player, by events that have tokens of their own.
class Attribution {
 public:
  enum class Environment { Sandbox, Production };
  enum class LogLevel { Verbose, Info };
  struct Event {
    std::string token;
    std::vector<std::pair<std::string, std::string>> callbackParameters;
    std::vector<std::pair<std::string, std::string>> partnerParameters;
  };

  virtual ~Attribution() = default;
  /// Events from before are dropped. Tokens are never logged.
  virtual void Start(std::string appToken, Environment environment, LogLevel level) = 0;
  virtual void Track(const Event& event) = 0;
};

/// Keeps what is needed to fix a crash.
class CrashReports {
 public:
  virtual ~CrashReports() = default;
  /// Where reports go: an address with a key in it, never logged. Empty: nowhere.
  virtual void SetDestination(std::string address) = 0;
  /// Whether errors and crashes are caught.
  virtual void SetCapture(bool on) = 0;
  virtual void Report(std::string_view error) = 0;
};
