/*
 * Leaves the timing to an animator: the clips report back through OnShowComplete and
 * OnHideComplete, which run the load actions and Vanish.
 */
#include "ui/loading/LoadingScreenTransition.h"

#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(LoadingScreenTransition);

void LoadingScreenTransition::Created() {
  Listen(&LoadingScreenTransition::OnProgress);
  LoadingScreen::Created();
}

void LoadingScreenTransition::ShowLoadingScreen() {
  _anim->Set("Needed", true);
  // Already covered, so no clip will finish and call for the actions.
  if (_anim->IsIn("There")) return RunLoadActions();
  if (!_anim->IsIn("In")) _anim->Play("In");
}

void LoadingScreenTransition::HideLoadingScreen() {
  _anim->Set("Needed", false);
  _tube->SetActive(false);
}

void LoadingScreenTransition::OnProgress(const AssetLoader::AssetLoadingProgressed& progress) {
  if (!progress.Synchronous || !IsNeeded()) return;
  _tube->SetActive(progress.DownloadedBytes < progress.TotalBytes);
  if (!_tube->IsActive()) return;
  // The tube is active only while fewer bytes are there than the total, so this doesn't divide by
  // zero: 300 of 1200 gives 0.25 and "25%".
  const float share = float(progress.DownloadedBytes) / float(progress.TotalBytes);
  _juice->SetAnchorMax({share, 1});
  _percent->SetText(fmt::format("{:.0f}%", share * 100));
}
