#pragma once

#include "core/assets/AssetLoader.h"
#include "engine/motion/Tween.h"
#include "ui/loading/LoadingScreen.h"

class DataSubject;
class GroupFade;
class Text;

/// Covers everything while the game starts, signs in or changes its scene. While something is being
/// downloaded it shows how far that is. It says so when nothing comes, when there is no network, or
/// when the server is silent.
class LoadingScreenSplash : public LoadingScreen {
 public:
  /// The game shows through it, and answers.
  bool IsFading() const;
  void Created() override;
  void Enabled() override;
  void EachFrame() override;

 private:
  LoadingStyle Style() const override { return LoadingStyle::Splash; }
  void ShowLoadingScreen() override;
  void HideLoadingScreen() override;
  void OnProgress(const AssetLoader::AssetLoadingProgressed& progress);
  std::string VersionLine(const std::string& label) const;

  // Set in the template.
  Ref<GroupFade> _loginGroup;
  Ref<Text> _versionText;
  Ref<DataSubject> _assetProgress;
  Ref<Object> _progressBar;
  Ref<Object> _excuse;
  Ref<Object> _offline;
  Ref<Object> _unheard;

  Tween _fading;
  int64_t _downloaded = 0;
  Seconds _lastProgress = 0;
  Seconds _waitsSince = 0;  // for a session with its data

  BOOST_DESCRIBE_CLASS(LoadingScreenSplash, (LoadingScreen), (), (),
                       (_loginGroup, _versionText, _assetProgress, _progressBar, _excuse, _offline,
                        _unheard))
};
