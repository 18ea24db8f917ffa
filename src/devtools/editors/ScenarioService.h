#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/ServiceLocator.h"
#include "protocol/devtools/Scenarios.h"

struct AllScenarioMetadataUpdated {};
struct ScenarioOptionsUpdated {};
struct ScenarioDataReceived {
  ScenarioData Data;
};
struct ScenarioSaved {
  ScenarioData Data;
};
struct ScenarioSavedError {
  std::string Error;
};
struct ScenarioDeleted {};
struct ScenarioDeletedError {
  std::string Error;
};

/// Lists, fetches, saves and deletes the server's scenarios for the editor. Each answer becomes one
/// of the events above; a request that gets none has no event.
class ScenarioService : public Component, public IContainerService {
 public:
  using ScenarioOptions = GetScenarioOptionsResponse;

  void Initialize() override;

  void RequestAllScenarioMetadata();
  void RequestScenarioOptions();
  void RequestScenarioData(int32_t scenarioId);
  /// With the id 0 it is a new one.
  void SaveScenario(const ScenarioData& scenario);
  void DeleteScenario(int32_t scenarioId);

  // None until the server has sent them.
  std::optional<std::vector<ScenarioMetadata>> AllMetadata;
  std::optional<ScenarioOptions> Options;

 private:
  void Send(const AnyCommand& request);
  void OnMetadata(const GetAllScenarioMetadataResponse& answer);
  void OnOptions(const GetScenarioOptionsResponse& answer);
  void OnScenario(const GetScenarioDataResponse& answer);
  void OnSaved(const SaveScenarioDataResponse& answer);
  void OnDeleted(const DeleteScenarioResponse& answer);
};
