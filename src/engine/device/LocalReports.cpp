#include "engine/device/LocalReports.h"

#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <fmt/ranges.h>
#include <link.h>
#include <unistd.h>

#include <boost/json.hpp>
#include <chrono>
#include <csignal>
#include <cstring>
#include <span>

#include "engine/Log.h"
#include "engine/device/DateTime.h"

namespace fs = std::filesystem;

namespace {
constexpr std::array kCrashes = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

// Made beforehand: a crashing process can do little more than write.
int crashFile = -1;
std::string crashVersion;

template <class... Values>
void WriteCrash(fmt::format_string<Values...> format, Values&&... values) {
  std::array<char, 1000> line{};
  const auto end =
      fmt::format_to_n(line.data(), line.size(), format, std::forward<Values>(values)...).out;
  if (write(crashFile, line.data(), size_t(end - line.data())) < 0) return;
}

/// What the linker has named this build of a program or library, as far as it has.
std::span<const uint8_t> BuildId(const void* loadedAt) {
  const auto* base = static_cast<const uint8_t*>(loadedAt);
  const auto* header = reinterpret_cast<const ElfW(Ehdr)*>(base);
  const std::span segments(reinterpret_cast<const ElfW(Phdr)*>(base + header->e_phoff),
                           header->e_phnum);
  for (const ElfW(Phdr) & segment : segments) {
    if (segment.p_type != PT_NOTE) continue;
    const uint8_t* at = base + segment.p_vaddr;
    for (const uint8_t* end = at + segment.p_memsz; at < end;) {
      const auto* note = reinterpret_cast<const ElfW(Nhdr)*>(at);
      const uint8_t* text = at + sizeof(*note) + (note->n_namesz + 3) / 4 * 4;
      if (note->n_type == NT_GNU_BUILD_ID) return {text, note->n_descsz};
      at = text + (note->n_descsz + 3) / 4 * 4;
    }
  }
  return {};
}

/// `scripts/crashes` makes a line of the source out of this.
void WriteCaller(const void* address) {
  Dl_info found{};
  if (!dladdr(address, &found) || !found.dli_fname) return WriteCrash("{}\n", address);
  const std::string_view file = found.dli_fname;
  const auto offset =
      static_cast<const uint8_t*>(address) - static_cast<const uint8_t*>(found.dli_fbase);
  WriteCrash("{}+{:#x} {:02x} {}\n", file.substr(file.rfind('/') + 1), offset,
             fmt::join(BuildId(found.dli_fbase), ""), found.dli_sname ? found.dli_sname : "");
}

void OnCrash(int signal) {
  using namespace std::chrono;
  const auto now = floor<seconds>(system_clock::now());
  const year_month_day date(floor<days>(now));
  const hh_mm_ss time(now - floor<days>(now));
  WriteCrash("crash: {}\nversion {}, {}-{:02}-{:02} {:02}:{:02}:{:02} UTC\n", strsignal(signal),
             crashVersion, int(date.year()), unsigned(date.month()), unsigned(date.day()),
             time.hours().count(), time.minutes().count(), time.seconds().count());
  std::array<void*, 64> stack{};
  const int depth = backtrace(stack.data(), int(stack.size()));
  for (int i = 0; i < depth; ++i) WriteCaller(stack[size_t(i)]);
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
  boost::json::object line{{"time", DateTime::UtcNow().ToText()},
                           {"version", _version},
                           {"service", service},
                           {"event", event}};
  for (const auto& [name, value] : fields) {
    std::visit([&](const auto& plain) { line[name] = plain; }, value);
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
    crashVersion = _version;
    // The first call loads a library, which a crashed process may be unable to.
    std::array<void*, 1> none{};
    backtrace(none.data(), 1);
    crashFile =
        open((_folder / "crash.log").c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  }
  if (crashFile < 0) return;
  for (int signal : kCrashes) {
    // Sanitizers and debuggers have handlers of their own, which say more.
    struct sigaction present {};
    sigaction(signal, nullptr, &present);
    if (present.sa_handler == (on ? SIG_DFL : OnCrash)) std::signal(signal, on ? OnCrash : SIG_DFL);
  }
  if (!on) close(std::exchange(crashFile, -1));
}

void LocalCrashReports::Report(std::string_view error) {
  if (_captures) _log->Write("crash reports", "error", {{"text", std::string(error)}});
}
