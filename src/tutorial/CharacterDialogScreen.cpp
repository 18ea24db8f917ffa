/*
 * Plays one cutscene line by line. NetworkInjectData stores the data, loads the sound banks and
 * puts the speakers off stage; after Open, taps do nothing until the intro calls OnIntroComplete.
 * From there ShowLine sets picture, music, speaker and words and starts TypeLine, while NextLine
 * either hurries that task or moves `_dialogIndex` on. The last line and a skip both end in Close,
 * which starts the closing animation. Disabled and Destroyed give back the music, the banks and
 * the article.
 */
#include "tutorial/CharacterDialogScreen.h"

#include <boost/algorithm/string/replace.hpp>

#include "core/ServiceLocator.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/StateKeys.h"
#include "data/game/ArticleScreens.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "protocol/menu/Articles.h"
#include "tutorial/CutsceneService.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/effects/Iris.h"

REGISTER_COMPONENT(CharacterDialogScreen);

namespace {
const ShowsArticles<CharacterDialogScreen, Dialog> dialogsOfTheNews;

bool SpeaksForPlayer(const std::string& frameSpeaker) {
  // The whole name has to match, in any case: "[PLAYER NAME]" does, "Player 2" doesn't.
  const std::string speaker = InLowerCase(frameSpeaker);
  return speaker == "player" || speaker == "player name" || speaker == "[player name]";
}
}  // namespace

void CharacterDialogScreen::NetworkInjectData(const CutsceneData& data,
                                              const std::string& analyticsContext,
                                              std::function<void()> onCloseComplete) {
  // Stored first, because HasBackground and BuildStage read it.
  _cutsceneData = data;
  _analyticsTag = analyticsContext;
  _onCloseComplete = std::move(onCloseComplete);
  _transitioningScreen = true;
  _dialogIndex = 0;
  _bodyText->SetVisibleCharacters(0);
  _continuePrompt->SetActive(false);

  auto* audio = GetService<AudioManagerService>();
  if (data.Metadata.OverrideMusic) audio->LoadBanks({AudioManagerService::MusicCutsceneBank});
  audio->LoadBanks(data.Metadata.AudioBanks);
  ShowBackground(HasBackground() ? data.Frames[0].BackgroundAssetKey : "");
  // What only dims the game may fade; a place of its own would be seen through it.
  if (HasBackground()) GetObject().GetOrAdd<Iris>();
  BuildStage();
  _skipButton->SetActive(data.Skippable);
}

void CharacterDialogScreen::NetworkInjectData(const Dialog& dialog,
                                              const std::string& analyticsContext,
                                              std::function<void()> onCloseComplete) {
  NetworkInjectData(CutsceneExtensionMethods::ParseCutsceneData(dialog), analyticsContext,
                    std::move(onCloseComplete));
  _trackNewsArticle = true;
}

void CharacterDialogScreen::ShowArticle(std::shared_ptr<ArticleBase> article) {
  _isQueuedArticle = true;
  // The reference cast throws std::bad_cast for an article that isn't a Dialog.
  NetworkInjectData(dynamic_cast<const Dialog&>(*article),
                    CutsceneService::NewsFeedCutsceneAnalyticsTag, {});
  Open();
}

bool CharacterDialogScreen::HasBackground() const {
  return !_cutsceneData.Frames.empty() && !_cutsceneData.Frames[0].BackgroundAssetKey.empty();
}

void CharacterDialogScreen::BuildStage() {
  // One figure for each different speaker name, over all frames, because ShowSpeaker's `at` throws
  // for a name that is missing here. Later frames of the same speaker change the picture in
  // ShowSpeaker.
  for (const CutsceneFrame& frame : _cutsceneData.Frames) {
    if (_stageCharacters.contains(frame.DialogueSpeaker)) continue;
    DataSubject& character = Instantiate(_speakerTemplate, _speakerRoot);
    PlaceOffStage(character);
    if (!frame.CharacterAssetKey.empty())
      character.Set(AssetKeyDataElement(frame.CharacterAssetKey));
    _stageCharacters[frame.DialogueSpeaker] = character;
  }
}

void CharacterDialogScreen::PlaceOffStage(DataSubject& character) {
  Rect& place = character.GetRect();
  place.SetLocalPosition({_offScreenRight->LocalPosition().x, place.LocalPosition().y, 0});
}

void CharacterDialogScreen::RectChanged() {
  // Slides under way jump to their ends, as their targets were taken from the old layout. The
  // figures that wait then go to the new right edge, including those who had left to the left.
  CompleteTweens(this);
  for (const auto& [name, character] : _stageCharacters) {
    if (character != _currentSpeaker) PlaceOffStage(*character);
  }
}

void CharacterDialogScreen::Open() {
  // Set before activation, so that the screen isn't seen at full strength before its animation
  // begins.
  _group->SetAlpha(0);
  _group->SetInteractable(false);
  GetObject().SetActive(true);
}

void CharacterDialogScreen::OnIntroComplete() {
  _transitioningScreen = false;
  _group->SetInteractable(true);
  ShowLine();
  Texts::Changed().Add(this, &CharacterDialogScreen::ShowWords);  // a slow line brings them late
}

void CharacterDialogScreen::ShowLine() {
  // Also the way out for a cutscene without frames.
  if (_dialogIndex >= _cutsceneData.Frames.size()) {
    LogWarning("attempting to show out of bounds dialog line");
    return Close();
  }
  const CutsceneFrame& frame = _cutsceneData.Frames[_dialogIndex];
  ShowBackground(frame.BackgroundAssetKey);
  if (_cutsceneData.Metadata.OverrideMusic) PlayMusic(frame.MusicData);
  ShowSpeaker(frame);
  ShowWords();
  if (!frame.AudioKey.empty()) GetService<AudioManagerService>()->Play(frame.AudioKey);
  _typing = Run(TypeLine());
}

void CharacterDialogScreen::ShowBackground(const std::string& assetKey) {
  if (assetKey.empty()) return AssetLoaderExtensionMethods::ShowWhenLoaded(*_background, {});
  // The last picture stays until this one is there.
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
      *_background, assetKey, {}, [this](const Sprite&) { _background->SetEnabled(true); });
}

void CharacterDialogScreen::PlayMusic(const CutsceneMusic& music) {
  auto* audio = GetService<AudioManagerService>();
  // Lines with the same key let the track play on, and an empty key fades it to silence. As the
  // key starts as "MainMenuLoop", a first line naming that track doesn't restart it.
  if (std::exchange(_currentMusicAssetKey, music.AssetKey) != music.AssetKey) {
    audio->FadeOutAllMusic();
    if (!music.AssetKey.empty()) audio->PlayMusic(music.AssetKey);
  }
  // Set even when the track stays, so that lines can change the parameter within one piece.
  if (!music.ParameterName.empty())
    audio->SetMusicParameter(music.AssetKey, music.ParameterName, float(music.ParameterValue));
}

void CharacterDialogScreen::ShowSpeaker(const CutsceneFrame& frame) {
  DataSubject& speaker = *_stageCharacters.at(frame.DialogueSpeaker);
  speaker.Set(AssetKeyDataElement(frame.CharacterAssetKey));  // without a key he is only heard
  if (_currentSpeaker == &speaker) return;
  // Comes first, so that the positions compared below are resting places, even when the line
  // changes in mid-slide.
  CompleteTweens(this);
  const Seconds length =
      _dialogIndex == 0 && !HasBackground() ? _firstSlideSpeed : _characterSlideSpeed;
  // With B waiting at x 800 and A in the middle at 0, A leaves to the left. When A speaks again,
  // coming from -800, B leaves to the right.
  if (_currentSpeaker) {
    // The one who has spoken makes way to the other side.
    const bool comesFromLeft =
        speaker.GetRect().LocalPosition().x <= _currentSpeaker->GetRect().LocalPosition().x;
    Slide(*_currentSpeaker, comesFromLeft ? *_offScreenRight : *_offScreenLeft, length);
  }
  Slide(speaker, *_speakerCenter, length);
  _currentSpeaker = speaker;
}

void CharacterDialogScreen::Slide(DataSubject& character, const Rect& marker, Seconds length) {
  MoveLocalTo(character, marker.LocalPosition(), length)
      .Along(Axis::Horizontal)
      .Unscaled()
      .By(this);
}

void CharacterDialogScreen::ShowWords() {
  if (_dialogIndex >= _cutsceneData.Frames.size()) return;  // it closes
  const CutsceneFrame& frame = _cutsceneData.Frames[_dialogIndex];
  // Escaped, so that markup characters in a name are shown and not obeyed.
  const std::string player =
      EscapeMarkup(GetService<PlayerInfoService>()->LocalPlayerInfo().NameAndHash.GetDisplayName());
  if (!SpeaksForPlayer(frame.DialogueSpeaker)) {
    _nameText->SetText(frame.DialogueSpeaker);
  } else if (!player.empty()) {
    _nameText->SetText(player);
  }
  _nameText->GetObject().Parent()->SetActive(!_nameText->GetText().empty());
  // A localized frame holds a key for Texts. Otherwise the text is taken as it is, and the
  // placeholder is replaced in exactly these capitals.
  _subject->Set(
      StringDataElement(frame.Localize
                            ? Texts::Get(frame.DialogueText)
                            : boost::replace_all_copy(frame.DialogueText, "[PLAYER NAME]", player)),
      "Body");
}

Task CharacterDialogScreen::TypeLine() {
  // Hidden before the new words arrive, or they would flash up whole for a moment.
  _bodyText->SetVisibleCharacters(0);
  co_await NextFrame();  // the observer writes the text at the frame's end
  const int total = _bodyText->CharacterCount();
  // Counts unscaled time: 50 characters at 0.02 take 1 s, and 25 of them are shown after 0.5 s. A
  // long frame reveals several at once, and a tap ends the loop at the next check.
  for (Seconds typed = 0; typed < total * _timeBtwnChars && !_skipRequested;
       typed += GetWorld().Time().unscaledDelta) {
    _bodyText->SetVisibleCharacters(int(typed / _timeBtwnChars));
    co_await NextFrame();
  }
  // Lifts the limit, which also covers a text that has grown since `total` was counted.
  _bodyText->SetVisibleCharacters(-1);
  // Cleared here, or the same tap would complete the next line too.
  _skipRequested = false;
  _continuePrompt->SetActive(true);
}

void CharacterDialogScreen::NextLine() {
  if (_transitioningScreen) return;
  if (_typing.Running()) {
    _skipRequested = true;
    return;
  }
  _continuePrompt->SetActive(false);
  if (++_dialogIndex < _cutsceneData.Frames.size()) return ShowLine();
  // Reached by going past the last line; a skipped scene doesn't count as watched to the end.
  AnalyticsWrapper::PublishNextCount(
      *this, _analyticsTag + AnalyticsWrapper::CutsceneWatchedToEnd,
      _analyticsTag + std::string(StateKeys::kCutscenesWatchedToCompletion));
  Close();
}

void CharacterDialogScreen::Skip() {
  if (_transitioningScreen) return;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::CutsceneSkipped);
  // As the queue's own article, it would keep its summary waiting for ever.
  if (_isQueuedArticle) return Close();
  ShowPopup(*this, "Summary",
            {.BodyText = _cutsceneData.Metadata.SkipText,
             .ButtonTexts = {"Skip"},
             .CloseButton = true,
             .ButtonActions = {[self = Ref(*this)](PopUp&) {
               // The popup may outlast the screen, so the reference is checked before use.
               if (self) self->Close();
             }}});
}

void CharacterDialogScreen::Close() {
  // A second call does nothing, such as the popup's button pressed when the last line has already
  // closed the screen.
  if (std::exchange(_isClosing, true)) return;
  _transitioningScreen = true;
  if (_trackNewsArticle) GetService<NewsFeedService>()->TrackArticle(_cutsceneData.Id);
  if (_currentSpeaker && !_isJourney)
    Slide(*_currentSpeaker, *_offScreenLeft, _characterSlideSpeed);
  _animator->Trigger("Close");
}

void CharacterDialogScreen::DestroySelf() {
  // Gone first: whoever is told may ask for the next dialogue, and must get a new screen.
  DestroySelfNoOnClose();
  OnClose();
}

void CharacterDialogScreen::OnClose() {
  // Emptied before the call, so the callback runs once even if the animation calls both OnClose
  // and DestroySelf.
  if (_onCloseComplete) std::exchange(_onCloseComplete, nullptr)();
}

void CharacterDialogScreen::DestroySelfNoOnClose() {
  GetObject().Destroy();
}

// Before the next scene begins: its music is the last word.
void CharacterDialogScreen::Disabled() {
  if (auto* audio = GetService<AudioManagerService>()) {
    // Matches the bank loaded in NetworkInjectData and the tracks of PlayMusic. Without the
    // override the menu's music was left alone, so nothing is restarted.
    if (_cutsceneData.Metadata.OverrideMusic) {
      audio->FadeOutAllMusic();
      audio->PlayMusic(AudioManagerService::MusicMainMenuLoop);
      if (auto* menu = GetObject().Root().Find<MainMenuNavigation>()) menu->MixMusic();
      audio->UnloadBank(AudioManagerService::MusicCutsceneBank);
    }
    audio->UnloadBanks(_cutsceneData.Metadata.AudioBanks);
  }
}

void CharacterDialogScreen::Destroyed() {
  // Done at destruction, so that the news service is told however the screen came to its end.
  if (auto* news = _isQueuedArticle ? GetService<NewsFeedService>() : nullptr) news->CloseArticle();
}
