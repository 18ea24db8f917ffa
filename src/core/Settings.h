#pragma once

#include <map>
#include <string>

#include "net/ServerLocation.h"

/// What differs from deployment to deployment: addresses, identifiers and keys. `settings.jsonc` at the
/// top of the repository explains each. Never logged.
struct Settings {
  std::string ProdServerUrl;
  std::string StagingServerUrl;
  std::string DevServerUrl;
  std::string ServerUrlEndpoint;
  std::string ContentPathEndpoint;
  std::map<eServerLocation, std::string> ContentHosts;
  std::map<eServerLocation, std::string> ContentBuckets;
  std::map<eServerLocation, std::string> CrashReportDestinations;
  std::string GoogleWebClientId;
  std::string ProductAnalyticsEndpoint;
  std::string ProductAnalyticsKey;
  std::map<std::string, std::string> AttributionAppTokens;
  std::map<std::string, std::string> AttributionEventTokens;

  /// Read at the first question from the file that TAVO_SETTINGS names, or `settings.jsonc`.
  static Settings& Current();
  /// False, with a line in the log, when the file can't be used.
  bool Read(const std::string& path);
};
