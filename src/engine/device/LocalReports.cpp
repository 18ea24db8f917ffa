#include "engine/device/LocalReports.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <boost/json.hpp>
#include <csignal>
#include <cstring>

#include "engine/Log.h"
#include "engine/device/DateTime.h"

namespace fs = std::filesystem;

namespace {
constexpr std::array kCrashes = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

// Opened beforehand: a crashing process can do little more than write.
int crashFile = -1;

void OnCrash(int signal) {
  const char* name = strsignal(signal);
  std::array<void*, 64> stack{};
  if (write(crashFile, "crash: ", 7) + write(crashFile, name, strlen(name)) +
          write(crashFile, "\n", 1) >
      0) {
    backtrace_symbols_fd(stack.data(), backtrace(stack.data(), int(stack.size())), crashFile);
  }
  // Back from here, the process ends as it would have.
  std::signal(signal, SIG_DFL);
  raise(signal);
}
}  // namespace

void ReportLog::Write(std::string_view service, std::string_view event,
                      const AppAnalytics::Parameters& fields) {
  std::error_code none;
  if (fs::file_size(File(), none) > 1'000'000 && !none) {
    fs::rename(File(), _folder / "reports.old.log", none);
  }
  boost::json::object line{
      {"time", DateTime::UtcNow().ToText()}, {"service", service}, {"event", event}};
  for (const auto& [name, value] : fields) {
    std::visit([&, &name = name](const auto& plain) { line[name] = plain; }, value);
  }
  // What players write into a bug report is theirs alone.
  const int file = open(File().c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  const std::string text = boost::json::serialize(line) + "\n";
  if (write(file, text.data(), text.size()) != ssize_t(text.size()) &&
      !std::exchange(_failed, true)) {
    LogWarning("reports: can't write {}: {}", File().string(), std::strerror(errno));
  }
  if (file >= 0) close(file);
}

void LocalAppAnalytics::Track(std::string_view event, const Parameters& parameters) {
  if (_collects) _log->Write("app analytics", event, parameters);
}

void LocalProductAnalytics::Start(std::string) {
  _started = true;
  if (_sessions) _log->Write("product analytics", "session started", {});
}

void LocalProductAnalytics::Track(std::string_view event, const Parameters& parameters) {
  if (_started) _log->Write("product analytics", event, parameters);
}

void LocalAttribution::Start(std::string, Environment environment, LogLevel) {
  _started = true;
  _log->Write("attribution", "started",
              {{"environment", environment == Environment::Production ? "production" : "sandbox"}});
}

void LocalAttribution::Track(const Event& event) {
  if (!_started) return;
  _log->Write("attribution", "event",
              {event.callbackParameters.begin(), event.callbackParameters.end()});
}

void LocalCrashReports::SetCapture(bool on) {
  if (on == _captures) return;
  _captures = on;
  if (on) {
    crashFile =
        open((_folder / "crash.log").c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  }
  if (crashFile < 0) return;
  for (int signal : kCrashes) {
    // Sanitizers and debuggers have handlers of their own, which tell more.
    struct sigaction present {};
    sigaction(signal, nullptr, &present);
    if (present.sa_handler == (on ? SIG_DFL : OnCrash)) std::signal(signal, on ? OnCrash : SIG_DFL);
  }
  if (!on) close(std::exchange(crashFile, -1));
}

void LocalCrashReports::Report(std::string_view error) {
  if (_captures) _log->Write("crash reports", "error", {{"text", std::string(error)}});
}
