#pragma once

#include <functional>
#include <optional>

#include "data/DatabaseService.h"
#include "ui/ways/Cutscenes.h"

/// The story's cutscenes, and the way to play one. The server only sends them again when there are
/// others than the client has.
class CutsceneService : public DatabaseService, public ICutscenes {
 public:
  // Where a dialogue comes from.
  static constexpr const char* JourneyCutsceneAnalyticsTag = "journey";
  static constexpr const char* ResearchRoadCutsceneAnalyticsTag = "rr";
  static constexpr const char* TutorialCutsceneAnalyticsTag = "ftue";
  static constexpr const char* NewsFeedCutsceneAnalyticsTag = "news";

  /// Has the id 0 when there is none with this one.
  CutsceneData GetCutscene(uint32_t cutsceneId) const override;

  // `onFinished` is called when the player has watched or skipped it; never for an id that doesn't
  // exist, so ask before you wait.
  void PlayCutscene(uint32_t cutsceneId, std::function<void()> onFinished);
  void PlayDiscoveryRoadCutscene(uint32_t cutsceneId, std::function<void()> onFinished) override;
  void PlayJourneyCutscene(uint32_t cutsceneId, std::function<void()> onFinished) override;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override;
  /// Stays true after a log-out: they are the same for everybody, and the next start reads them.
  bool IsLoaded() const override { return _cutscenes.has_value(); }
  void Unload() override;

 private:
  void OnCutscenes(const GetCutscenesResponse& response);
  void Play(uint32_t cutsceneId, const char* tag, bool isJourney, std::function<void()> onFinished);
  void FetchAndPlay(uint32_t cutsceneId, const char* tag, bool isJourney,
                    std::function<void()> onFinished);

  std::optional<std::map<uint32_t, CutsceneData>> _cutscenes;
  std::string _dataVersion;
};
