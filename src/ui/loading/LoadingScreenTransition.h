#pragma once

#include "core/assets/AssetLoader.h"
#include "ui/loading/LoadingScreen.h"

class Animator;
class Text;

/// Sweeps over the screen for a move from place to place, such as into the Byte Zone or a match,
/// and sweeps away again. The move is the request's load action: it happens while nothing can be
/// seen. If the new place has to wait for a download, it shows how far that is.
class LoadingScreenTransition : public LoadingScreen {
 public:
  void Created() override;
  // Called by the clips "In" and "Out" when they have finished.
  void OnShowComplete() { RunLoadActions(); }
  void OnHideComplete() { Vanish(); }

 private:
  LoadingStyle Style() const override { return LoadingStyle::Transition; }
  void ShowLoadingScreen() override;
  void HideLoadingScreen() override;
  void OnProgress(const AssetLoader::AssetLoadingProgressed& progress);

  // Set in the template.
  Ref<Animator> _anim;
  Ref<Object> _tube;
  Ref<Rect> _juice;
  Ref<Text> _percent;

  BOOST_DESCRIBE_CLASS(LoadingScreenTransition, (LoadingScreen), (OnShowComplete, OnHideComplete),
                       (), (_anim, _tube, _juice, _percent))
};
