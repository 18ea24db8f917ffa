#pragma once

#include "ui/loading/LoadingScreen.h"

class Animator;

/// Sweeps over the screen for a move from place to place, such as into the Byte Zone or a match,
/// and sweeps away again. The move is the request's load action: it happens while nothing can be
/// seen.
class LoadingScreenTransition : public LoadingScreen {
 public:
  // Called by the clips "In" and "Out" when they have finished.
  void OnShowComplete() { RunLoadActions(); }
  void OnHideComplete() { Vanish(); }

 private:
  LoadingStyle Style() const override { return LoadingStyle::Transition; }
  void ShowLoadingScreen() override;
  void HideLoadingScreen() override;

  Ref<Animator> _anim;

  BOOST_DESCRIBE_CLASS(LoadingScreenTransition, (LoadingScreen), (OnShowComplete, OnHideComplete),
                       (), (_anim))
};
