/*
 * Holds the cutscenes sent by the server, by id, and opens a dialog screen to play one. The
 * startup request carries the known data version, and OnCutscenes replaces the store when the
 * version differs or nothing is held. The public ways to play meet in Play, which looks up the id.
 * If the store is empty, it goes through FetchAndPlay, which asks the server again and plays once
 * the cutscene is there.
 */
#include "tutorial/CutsceneService.h"

#include "core/scenes/ScreenManager.h"
#include "engine/Log.h"
#include "net/Ask.h"
#include "tutorial/CharacterDialogScreen.h"

REGISTER_DATABASE_SERVICE(CutsceneService);

void CutsceneService::Initialize() {
  Listen(&CutsceneService::OnCutscenes);
}

std::vector<AnyCommand> CutsceneService::GetStartupCommands() {
  GetCutscenesRequest request;
  request.DataVersion = _dataVersion;
  return {request};
}

void CutsceneService::Unload() {
  if (_cutscenes) _cutscenes->clear();
  // Cleared along with the store, so the next request doesn't name a version whose cutscenes are
  // gone.
  _dataVersion.clear();
}

void CutsceneService::OnCutscenes(const GetCutscenesResponse& response) {
  if (response.Result.Result != OperationResultType::OperationResultSuccess) {
    return LogError("onGetCutscenesResponse Error received {}", response.Result.Error);
  }
  const bool hasNone = !_cutscenes || _cutscenes->empty();
  if (hasNone || response.DataVersion != _dataVersion) {
    _cutscenes = response.Cutscenes;
    _dataVersion = response.DataVersion;
  }
  ExecuteLoad();
}

CutsceneData CutsceneService::GetCutscene(uint32_t cutsceneId) const {
  // Play takes an Id of 0 as not found. The result is a copy, so Unload doesn't touch a scene that
  // is already playing.
  if (!_cutscenes) return {};
  const auto found = _cutscenes->find(cutsceneId);
  return found == _cutscenes->end() ? CutsceneData{} : found->second;
}

void CutsceneService::PlayCutscene(uint32_t cutsceneId, std::function<void()> onFinished) {
  Play(cutsceneId, "none", false, std::move(onFinished));
}
void CutsceneService::PlayDiscoveryRoadCutscene(uint32_t cutsceneId,
                                                std::function<void()> onFinished) {
  Play(cutsceneId, ResearchRoadCutsceneAnalyticsTag, false, std::move(onFinished));
}
void CutsceneService::PlayJourneyCutscene(uint32_t cutsceneId, std::function<void()> onFinished) {
  Play(cutsceneId, JourneyCutsceneAnalyticsTag, true, std::move(onFinished));
}

void CutsceneService::FetchAndPlay(uint32_t cutsceneId, const char* tag, bool isJourney,
                                   std::function<void()> onFinished) {
  if (IsAsking(*this, typeid(GetCutscenesRequest))) return;  // a second tap
  // `tag` is captured as a bare pointer and used when the answer comes, so it must point to text
  // that lives that long, such as a literal.
  const auto play = [=, this](const auto&) {
    // The id is checked before Play is called, which would otherwise ask again and again while the
    // store stays empty.
    if (GetCutscene(cutsceneId).Id != 0 && IsStillThere(*this)) {
      Play(cutsceneId, tag, isJourney, onFinished);
    }
  };
  Ask<GetCutscenesResponse>(*this, GetStartupCommands()[0]).Then(*this, play);
}

void CutsceneService::Play(uint32_t cutsceneId, const char* tag, bool isJourney,
                           std::function<void()> onFinished) {
  const CutsceneData cutscene = GetCutscene(cutsceneId);
  if (cutscene.Id == 0 && (!_cutscenes || _cutscenes->empty())) {
    // The start's answer has failed.
    return FetchAndPlay(cutsceneId, tag, isJourney, std::move(onFinished));
  }
  if (cutscene.Id == 0) return LogWarning("there is no cutscene {}", cutsceneId);
  const auto play = [=](CharacterDialogScreen& dialog) {
    dialog.NetworkInjectData(cutscene, tag, onFinished);
    dialog.SetIsJourney(isJourney);
    dialog.Open();
  };
  ScreenOptions options{.Registered = false};
  // Without it a second tap is dropped, instead of telling the story twice.
  if (onFinished) {
    // Without a screen there is no closing to report, so whoever waits for the end is told here
    // and can go on.
    options.OnFailed = [=] {
      LogError("cutscene {} isn't shown: there is no screen for it", cutsceneId);
      onFinished();
    };
  }
  GetService<ScreenManager>()->Get<CharacterDialogScreen>(play, std::move(options));
}
