#pragma once

#include <cstdint>
#include <functional>

#include "protocol/tutorial/Cutscene.h"

class Component;

/// Has the story's cutscenes and plays them: a service of the tutorial.
class ICutscenes {
 public:
  virtual ~ICutscenes() = default;
  virtual CutsceneData GetCutscene(uint32_t cutsceneId) const = 0;
  virtual void PlayDiscoveryRoadCutscene(uint32_t cutsceneId, std::function<void()> onFinished) = 0;
  virtual void PlayJourneyCutscene(uint32_t cutsceneId, std::function<void()> onFinished) = 0;
};

/// Has the id 0 when there is none with this one.
CutsceneData FindCutscene(const Component& asker, uint32_t cutsceneId);

// `onFinished` is called when the player has watched or skipped it; never for an id that doesn't
// exist, so look for it before you wait.
void PlayDiscoveryRoadCutscene(const Component& asker, uint32_t cutsceneId,
                               std::function<void()> onFinished);
void PlayJourneyCutscene(const Component& asker, uint32_t cutsceneId,
                         std::function<void()> onFinished = {});
