/*
 * Turns the editor's calls into server commands and the server's answers into events. The request
 * methods go through Send and return without a result; the answer arrives later in one of the
 * handlers that Initialize registers. Metadata and options are also kept here for listeners to
 * read, while a fetched or saved scenario travels inside its event.
 */
#include "devtools/editors/ScenarioService.h"

#include "core/GameEventDispatcher.h"
#include "net/NetworkedConnection.h"

void ScenarioService::Initialize() {
  Listen(&ScenarioService::OnMetadata);
  Listen(&ScenarioService::OnOptions);
  Listen(&ScenarioService::OnScenario);
  Listen(&ScenarioService::OnSaved);
  Listen(&ScenarioService::OnDeleted);
}

void ScenarioService::Send(const AnyCommand& request) {
  GetService<NetworkedConnection>()->SendCommand(request);
}

void ScenarioService::RequestAllScenarioMetadata() {
  Send(GetAllScenarioMetadataRequest{.IncludeInactive = true});
}

void ScenarioService::RequestScenarioOptions() {
  Send(GetScenarioOptionsRequest{});
}

void ScenarioService::RequestScenarioData(int32_t scenarioId) {
  Send(GetScenarioDataRequest{.ScenarioID = scenarioId});
}

void ScenarioService::SaveScenario(const ScenarioData& scenario) {
  Send(SaveScenarioDataRequest{.ScenarioData = scenario});
}

void ScenarioService::DeleteScenario(int32_t scenarioId) {
  Send(DeleteScenarioRequest{.ScenarioID = scenarioId});
}

void ScenarioService::OnMetadata(const GetAllScenarioMetadataResponse& answer) {
  // An answer without a list keeps the earlier one and raises no event.
  if (!answer.AllMetadata) return;
  // Stored before the event goes out, because the event is empty and its listeners have to read
  // the list from here.
  AllMetadata = answer.AllMetadata;
  DispatchEvent(AllScenarioMetadataUpdated{});
}

void ScenarioService::OnOptions(const GetScenarioOptionsResponse& answer) {
  Options = answer;
  DispatchEvent(ScenarioOptionsUpdated{});
}

void ScenarioService::OnScenario(const GetScenarioDataResponse& answer) {
  DispatchEvent(ScenarioDataReceived{answer.ScenarioData});
}

void ScenarioService::OnSaved(const SaveScenarioDataResponse& answer) {
  // An empty Error is what marks success.
  answer.Error.empty() ? DispatchEvent(ScenarioSaved{answer.ScenarioData})
                       : DispatchEvent(ScenarioSavedError{answer.Error});
}

void ScenarioService::OnDeleted(const DeleteScenarioResponse& answer) {
  answer.Error.empty() ? DispatchEvent(ScenarioDeleted{})
                       : DispatchEvent(ScenarioDeletedError{answer.Error});
}
