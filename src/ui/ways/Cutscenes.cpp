/*
 * Passes requests from a component on to the ICutscenes on the root of its object tree; if there
 * is none, a warning is logged, a lookup gives a default CutsceneData and nothing is played.
 */
#include "ui/ways/Cutscenes.h"

#include "engine/Log.h"
#include "engine/scene/Object.h"

namespace {
ICutscenes* Cutscenes(const Component& asker) {
  auto* cutscenes = asker.GetObject().Root().Get<ICutscenes>();
  if (!cutscenes) LogWarning("nobody has cutscenes");
  return cutscenes;
}
}  // namespace

CutsceneData FindCutscene(const Component& asker, uint32_t cutsceneId) {
  const ICutscenes* cutscenes = Cutscenes(asker);
  return cutscenes ? cutscenes->GetCutscene(cutsceneId) : CutsceneData();
}

void PlayDiscoveryRoadCutscene(const Component& asker, uint32_t cutsceneId,
                               std::function<void()> onFinished) {
  // The callback is handed over with the request, so without cutscenes it isn't called.
  if (auto* cutscenes = Cutscenes(asker))
    cutscenes->PlayDiscoveryRoadCutscene(cutsceneId, std::move(onFinished));
}

void PlayJourneyCutscene(const Component& asker, uint32_t cutsceneId,
                         std::function<void()> onFinished) {
  if (auto* cutscenes = Cutscenes(asker))
    cutscenes->PlayJourneyCutscene(cutsceneId, std::move(onFinished));
}
