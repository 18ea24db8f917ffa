#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Object.h"

struct ArticleBase;
struct PlayerInfoAndStats;
struct RewardClaim;
struct SceneInfo;
enum class GameType : int32_t;

/// What the connection, the match's command queue and the UI kit ask of services that are
/// themselves built on them. Such a service derives from its part here and is found beside the one
/// that asks: like every service, it is a component of the container's root.
template <class T>
T* FindBeside(const Component& service) {
  return service.GetObject().Root().Get<T>();
}

/// The scene that the player is in.
class ISceneState {
 public:
  virtual ~ISceneState() = default;
  /// "MainMenuMapScene", "GameSceneContainer", "ConnectionLandingScene".
  virtual std::string CurrentScene() const = 0;
  virtual bool IsLoading() const = 0;
};

/// Moves the player from scene to scene.
class ISceneTransitions {
 public:
  virtual ~ISceneTransitions() = default;
  virtual void Transition(const SceneInfo& inSceneInfo, std::function<void()> inPostSceneLoad) = 0;
  virtual bool IsTransitioning() const = 0;
};

/// Loads what the data services need, in one batch.
class IStartupData {
 public:
  virtual ~IStartupData() = default;
  virtual void RequestDatabases() = 0;
  virtual bool DatabasesLoading() const = 0;
};

/// Shows pop-ups and articles one at a time, in the order of the calls. Whoever waits for a
/// pop-up's end also goes on when the pop-up is dropped.
class IArticleQueue {
 public:
  virtual ~IArticleQueue() = default;
  /// `localized`: the texts are keys.
  virtual void ShowArticle(std::shared_ptr<ArticleBase> article, bool localized) = 0;
};

/// What the player has been taught.
class ITutorialState {
 public:
  virtual ~ITutorialState() = default;
  virtual bool TutorialsCompleted() const = 0;
};

/// Explains things when the player first meets them.
class IFirstTimeHints {
 public:
  virtual ~IFirstTimeHints() = default;
  /// Calls back when the hint has gone, or at once when there is nothing left to explain, and then
  /// answers false. The caller may be gone by then: hold `Ref`s.
  virtual bool ShowFtue(const std::string& key, bool forceShow, std::function<void()> onFinish) = 0;
};

class ICutscenes {
 public:
  virtual ~ICutscenes() = default;
  virtual void PlayCutscene(uint32_t cutsceneId, std::function<void()> onFinished) = 0;
};

/// Features that the server switches on and off.
class IFeatureLevers {
 public:
  virtual ~IFeatureLevers() = default;
  virtual bool FeatureEnabled(const std::string& leverName) const = 0;
};

/// The player's own profile, as the server knows it.
class ILocalPlayer {
 public:
  virtual ~ILocalPlayer() = default;
  virtual const PlayerInfoAndStats& LocalPlayerInfo() const = 0;
};
/// The profile has been replaced.
struct LocalPlayerInfoUpdated {};

/// The road of the account's level. Levels count from 1; -1: none of them brings it.
class IResearchRoad {
 public:
  virtual ~IResearchRoad() = default;
  virtual int GetLevelForGameTypeUnlock(GameType type) const = 0;
  virtual int GetLevelForProUnlock(int32_t proId) const = 0;
};

/// The pros that the player has.
class IOwnedPros {
 public:
  virtual ~IOwnedPros() = default;
  virtual bool IsPurchased(int32_t proId) const = 0;
};

/// Takes what the player was granted to the services that own it, and shows it.
class IRewardClaims {
 public:
  virtual ~IRewardClaims() = default;
  virtual void ProcessRewardClaims(const std::vector<RewardClaim>& claims) = 0;
};

/// The player's decks.
class IDeckValidation {
 public:
  virtual ~IDeckValidation() = default;
  /// Whether a match can be played with the selected deck; if not, a pop-up tells why.
  virtual bool PreMatchDeckValidation() = 0;
};

/// The frame counter on the screen.
class IFrameCounter {
 public:
  virtual ~IFrameCounter() = default;
  virtual float FramesPerSecond() const = 0;
};
