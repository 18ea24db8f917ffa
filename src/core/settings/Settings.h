#pragma once

#include <map>
#include <string>

#include "core/settings/ServerLocation.h"

/// What the game runs as, by the application's identifier: with `--dev`, `Development`.
enum class BuildKind { Unrecognised, Development, Staging, Production };

/// What differs from deployment to deployment: addresses, identifiers and keys. `settings.jsonc` at
/// the top of the repository explains each. Never logged.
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
  std::string CommunityUrl;
  std::string ProductAnalyticsEndpoint;
  std::string ProductAnalyticsKey;
  std::map<BuildKind, std::string> BuildIdentifiers;
  std::map<BuildKind, std::string> AttributionAppTokens;
  std::map<BuildKind, std::map<std::string, std::string>> AttributionEventTokens;

  /// Which one is running on this device.
  BuildKind CurrentBuild() const;
  /// This build's; empty when attribution is off.
  std::string AttributionAppToken() const;

  /// Read when first asked for, from the file that TAVO_SETTINGS names, or `settings.jsonc`.
  static Settings& Current();
  /// False, with a line in the log, when the file can't be used.
  bool Read(const std::string& path);
};
