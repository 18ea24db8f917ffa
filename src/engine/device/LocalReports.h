#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "engine/device/Reporting.h"

/// The log file that stands in for the services on the net: one JSON object per line, the newest
/// last. At 1 MB it becomes `reports.old.log` and a new one begins.
class ReportLog {
 public:
  ReportLog(std::filesystem::path folder, std::string version)
      : _folder(std::move(folder)), _version(std::move(version)) {}
  std::filesystem::path File() const { return _folder / "reports.log"; }
  void Write(std::string_view service, std::string_view event,
             const AppAnalytics::Parameters& fields);

 private:
  std::filesystem::path _folder;
  std::string _version;  // of the game
  bool _failed = false;
};

class LocalAppAnalytics : public AppAnalytics {
 public:
  explicit LocalAppAnalytics(std::shared_ptr<ReportLog> log) : _log(std::move(log)) {}
  void SetCollection(bool on) override { _collects = on; }
  void Track(std::string_view event, const Parameters& parameters) override;

 private:
  std::shared_ptr<ReportLog> _log;
  bool _collects = false;
};

class LocalProductAnalytics : public ProductAnalytics {
 public:
  explicit LocalProductAnalytics(std::shared_ptr<ReportLog> log) : _log(std::move(log)) {}
  void SetEndpoint(std::string) override {}
  void TrackSessions(bool on) override { _sessions = on; }
  void Start(std::string key) override;
  void Track(std::string_view event, const Parameters& parameters) override;

 private:
  std::shared_ptr<ReportLog> _log;
  bool _sessions = false;
  bool _started = false;
};

class LocalAttribution : public Attribution {
 public:
  explicit LocalAttribution(std::shared_ptr<ReportLog> log) : _log(std::move(log)) {}
  void Start(std::string appToken, Environment environment, LogLevel level) override;
  void Track(const Event& event) override;

 private:
  std::shared_ptr<ReportLog> _log;
  bool _started = false;
};

/// Crashes go to `crash.log` beside the other reports, with version, time and stack.
class LocalCrashReports : public CrashReports {
 public:
  LocalCrashReports(std::filesystem::path folder, std::string version,
                    std::shared_ptr<ReportLog> log)
      : _folder(std::move(folder)), _version(std::move(version)), _log(std::move(log)) {}
  ~LocalCrashReports() override { SetCapture(false); }
  void SetDestination(std::string) override {}
  void SetCapture(bool on) override;
  void Report(std::string_view error) override;

 private:
  std::filesystem::path _folder;
  std::string _version;
  std::shared_ptr<ReportLog> _log;
  bool _captures = false;
};
