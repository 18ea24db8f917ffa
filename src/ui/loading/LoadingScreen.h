#pragma once

#include <vector>

#include "core/GameEventDispatcher.h"
#include "protocol/session/LoadingScreenCommands.h"

/// Covers the game while something loads. Whoever needs that says `ShowLoadingScreenCommand` with
/// itself as context, and `HideLoadingScreenCommand` when it is ready; the screen stays until
/// nobody needs it any more. What is gone needs nothing. Whoever asks while one is seen shares that
/// one, whatever style he asked for: the player never sees two.
class LoadingScreen : public Component {
 public:
  /// Whether one is seen, even if only as it leaves.
  static bool IsActive() { return _seen > 0; }

  void Created() override;
  void EachFrame() override;
  void Destroyed() override;

 protected:
  virtual LoadingStyle Style() const = 0;
  /// Even when it is shown already, or on its way out.
  virtual void ShowLoadingScreen() = 0;
  /// Ends with `Vanish`.
  virtual void HideLoadingScreen() = 0;

  /// It isn't seen any more.
  void Vanish();
  bool IsNeeded() const { return !_activeRequests.empty(); }
  /// Runs what was asked to be done behind the screen since the last time.
  void RunLoadActions();

 private:
  bool Serves(LoadingStyle style) const;
  void OnShow(const ShowLoadingScreenCommand& command);
  void OnHide(const HideLoadingScreenCommand& command);
  void CheckForClose();
  void Report() const;

  static inline int _seen = 0;

  std::vector<ShowLoadingScreenCommand> _activeRequests;
  std::vector<ShowLoadingScreenCommand> _moves;  // that wait until nothing can be seen
  bool _isSeen = false;
  bool _isLeaving = false;

  BOOST_DESCRIBE_CLASS(LoadingScreen, (Component), (), (), ())
};
