/*
 * Fills one process-wide record of deployment values from a JSON file and matches the running
 * application's identifier against it to tell which build this is. The first call of Current reads
 * the file; CurrentBuild and the token lookup then search the maps that it filled. If the file
 * can't be opened or parsed, a fresh record keeps its empty defaults, so the build is Unrecognised
 * and the token empty.
 */
#include "core/settings/Settings.h"

#include <cstdlib>
#include <fstream>
#include <sstream>

#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(eServerLocation, None, RemoteProd, RemoteStaging, RemoteDev, Local, Custom, Branch);
REGISTER_ENUM(BuildKind, Unrecognised, Development, Staging, Production);
BOOST_DESCRIBE_STRUCT(Settings, (),
                      (ProdServerUrl, StagingServerUrl, DevServerUrl, ServerUrlEndpoint,
                       ContentPathEndpoint, ContentHosts, ContentBuckets, CrashReportDestinations,
                       GoogleWebClientId, CommunityUrl, ProductAnalyticsEndpoint,
                       ProductAnalyticsKey, BuildIdentifiers, AttributionAppTokens,
                       AttributionEventTokens))
REGISTER_RECORD(Settings);

Settings& Settings::Current() {
  // The initialiser runs once, even when several threads ask at the same time. Read's result is
  // dropped, so a failed read isn't repeated later.
  static Settings settings = [] {
    const char* named = std::getenv("TAVO_SETTINGS");
    Settings read;
    read.Read(named ? named : "settings.jsonc");
    return read;
  }();
  return settings;
}

BuildKind Settings::CurrentBuild() const {
  // The map is sorted by BuildKind: if two builds shared an identifier, Development would win over
  // Production.
  for (const auto& [build, identifier] : BuildIdentifiers) {
    if (identifier == Device::Current().application.identifier) return build;
  }
  return BuildKind::Unrecognised;
}

std::string Settings::AttributionAppToken() const {
  auto found = AttributionAppTokens.find(CurrentBuild());
  return found == AttributionAppTokens.end() ? "" : found->second;
}

bool Settings::Read(const std::string& path) {
  std::ifstream file(path);
  if (!file) {
    LogWarning("{} can't be read: all services with settings of their own are off", path);
    return false;
  }
  std::stringstream text;
  text << file.rdbuf();
  const std::string content = text.str();
  const JsonDocument document(content, handWrittenJson);
  if (!document) {
    LogError("{}:{}: {}", path, document.ErrorLine(), document.Error());
    return false;
  }
  return FromJson(document.Root(), *this);
}
