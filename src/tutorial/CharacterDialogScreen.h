#pragma once

#include <functional>
#include <map>
#include <string>

#include "data/game/NewsFeedService.h"
#include "data/progression/DiscoveryRoad.h"
#include "engine/scene/Template.h"
#include "protocol/tutorial/Cutscene.h"

class Animator;
class DataSubject;
class GroupFade;
class Image;
class Text;

/// Plays a cutscene over the whole screen. Whoever speaks slides to the middle, and the line is
/// typed out; a tap completes it, the next tap goes on. A player who skips is told what would have
/// happened. Each screen plays one cutscene and is gone afterwards.
class CharacterDialogScreen : public Component, public IArticleScreen, public ICoversRoad {
 public:
  /// Before `Open`. `analyticsContext` names the player's counter of watched scenes.
  void NetworkInjectData(const CutsceneData& data, const std::string& analyticsContext,
                         std::function<void()> onCloseComplete);
  /// A dialogue of the news or of a tutorial; it counts as read when it closes.
  void NetworkInjectData(const Dialog& dialog, const std::string& analyticsContext,
                         std::function<void()> onCloseComplete);
  /// On the journey the last speaker stays while the screen fades.
  void SetIsJourney(bool isJourney) { _isJourney = isJourney; }
  void Open();
  void ShowArticle(std::shared_ptr<ArticleBase> article) override;

  // For the template's buttons and animations.
  void OnIntroComplete();
  void NextLine();
  void Skip();
  void Close();
  /// Both of the following, which a closing animation may also call at moments of their own.
  void DestroySelf();
  void OnClose();
  void DestroySelfNoOnClose();

  void Disabled() override;
  void Destroyed() override;
  void RectChanged() override;

 private:
  void BuildStage();
  /// Beside the picture, where those who don't speak wait.
  void PlaceOffStage(DataSubject& character);
  void ShowLine();
  void ShowBackground(const std::string& assetKey);
  void PlayMusic(const CutsceneMusic& music);
  void ShowSpeaker(const CutsceneFrame& frame);
  void ShowWords();
  void Slide(DataSubject& character, const Rect& marker, Seconds length);
  Task TypeLine();
  bool HasBackground() const;

  // Set in the template.
  Ref<Animator> _animator;
  Ref<GroupFade> _group;
  Ref<DataSubject> _subject;  // has the text as "Body"
  Ref<Image> _background;
  Ref<Text> _nameText, _bodyText;
  Ref<Object> _continuePrompt, _skipButton;
  Template<DataSubject> _speakerTemplate;
  Ref<Object> _speakerRoot;
  Ref<Rect> _speakerCenter, _offScreenLeft, _offScreenRight;
  Seconds _timeBtwnChars = 0.02;
  Seconds _characterSlideSpeed = 0.5;
  Seconds _firstSlideSpeed = 0.3;  // where no background has to be looked at first

  CutsceneData _cutsceneData;
  std::string _analyticsTag;
  std::function<void()> _onCloseComplete;
  bool _trackNewsArticle = false;
  bool _isQueuedArticle = false;
  bool _isJourney = false;

  size_t _dialogIndex = 0;
  bool _transitioningScreen = false;
  bool _isClosing = false;
  bool _skipRequested = false;
  TaskHandle _typing;
  std::map<std::string, Ref<DataSubject>> _stageCharacters;
  Ref<DataSubject> _currentSpeaker;
  std::string _currentMusicAssetKey = "MainMenuLoop";

  BOOST_DESCRIBE_CLASS(
      CharacterDialogScreen, (Component),
      (OnIntroComplete, NextLine, Skip, Close, DestroySelf, OnClose, DestroySelfNoOnClose), (),
      (_animator, _group, _subject, _background, _nameText, _bodyText, _continuePrompt, _skipButton,
       _speakerTemplate, _speakerRoot, _speakerCenter, _offScreenLeft, _offScreenRight,
       _timeBtwnChars, _characterSlideSpeed, _firstSlideSpeed))
};
