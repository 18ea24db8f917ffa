/*
 * Starts the device's attribution and product analytics services when their components are
 * created. Each initializer reads the current settings and leaves its service unstarted when the
 * build doesn't qualify or the token or key is empty. Neither depends on the other.
 */
#include "core/analytics/AnalyticsInitializers.h"

#include "core/settings/Settings.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(AttributionInitializer);
REGISTER_COMPONENT(ProductAnalyticsInitializer);
REGISTER_ENUM(Application::InstallMode, Unknown, Store, Developer);

void AttributionInitializer::Created() {
  Device& device = Device::Current();
  const Application& application = device.application;
  const Settings& settings = Settings::Current();
  const BuildKind build = settings.CurrentBuild();
  LogInfo("[AttributionInitializer] application {}, installed by {}", application.identifier,
          EnumName(application.installMode));

  // Comes before the token, so an unknown build is an error while a missing token is only noted.
  if (build == BuildKind::Unrecognised) {
    return LogError("[AttributionInitializer] can't start: {} is none of our builds",
                    application.identifier);
  }
  const std::string token = settings.AttributionAppToken();
  if (token.empty()) {
    return LogInfo("[AttributionInitializer] off: the settings have no token for it");
  }
  // Unknown and Developer installs both go to the sandbox, even in a production build. The log
  // level follows the build instead.
  const bool fromStore = application.installMode == Application::InstallMode::Store;
  device.attribution->Start(
      token, fromStore ? Attribution::Environment::Production : Attribution::Environment::Sandbox,
      build == BuildKind::Production ? Attribution::LogLevel::Info
                                     : Attribution::LogLevel::Verbose);
}

void ProductAnalyticsInitializer::Created() {
  const Settings& settings = Settings::Current();
  // Every other build, Unrecognised included, leaves without a log line.
  if (settings.CurrentBuild() != BuildKind::Development) return;
  if (settings.ProductAnalyticsKey.empty()) {
    return LogInfo("[ProductAnalyticsInitializer] off: the settings have no key for it");
  }
  ProductAnalytics& service = *Device::Current().productAnalytics;
  // Endpoint and session tracking are set before Start, so they already apply when it runs.
  service.SetEndpoint(settings.ProductAnalyticsEndpoint);
  service.TrackSessions(true);
  service.Start(settings.ProductAnalyticsKey);
}
