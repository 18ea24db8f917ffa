/*
 * Answers a low memory warning with a log line and an analytics event.
 */
#include "core/assets/LowMemoryService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "engine/Log.h"

void LowMemoryService::LowMemory() {
  LogWarning("[MEMORY] Low memory warning!");
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "low_memory_warning");
}
