#pragma once

#include <optional>
#include <string>

#include "engine/Math.h"

/// How well the server can be reached. It is told how each attempt to begin a session ends, and
/// says when the next is due, how long to wait for an answer, and whether something is wrong that
/// the player has to know.
///
/// A broken line is tried again after a second, and the player hears of it when it breaks time
/// after time; one who has nothing to look at yet also hears of it when he has waited for long. A
/// server that refuses or is silent gets a longer rest after each try.
class ConnectionAttempts {
 public:
  /// Nobody answers at the server's address, which took this long to find out. `Broken` follows,
  /// and counts it.
  void Unreachable(Seconds after);
  /// The socket has closed before there was a session.
  void Broken();
  /// The server is there, but says no, or nothing at all.
  void Refused(const std::string& serversReason);
  /// The server knows the player by now.
  void Accepted() { SetTrouble({}); }
  void Succeeded();
  /// What went wrong says nothing about the next attempt. `atOnce`: it needn't wait, either.
  void BeginAnew(bool atOnce);

  /// What is wrong, in the server's words if it had any.
  const std::optional<std::string>& Trouble() const { return _trouble; }
  /// In a row.
  int Failed() const { return _failed; }
  /// Whether there is trouble that doesn't pass by itself. `atStart`: all that the player sees is
  /// the logo.
  bool IsLasting(bool atStart) const;
  /// Before the next attempt.
  Seconds Rest() const;
  /// True once after each `BeginAnew` at once.
  bool SkipsRest();
  /// How long the server may be silent.
  Seconds Patience() const;

 private:
  static constexpr int kFailuresBeforeAlert = 5;
  static constexpr Seconds kWaitBeforeAlert = 15;  ///< longer than one silent try lasts

  void SetTrouble(std::optional<std::string> trouble);

  std::optional<std::string> _trouble;
  int _failed = 0;  // of all kinds
  int _refused = 0;
  Seconds _waited = 0;  // to find out that nobody answers
  bool _skipsRest = false;
};
