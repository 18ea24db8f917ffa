#pragma once

#include <functional>
#include <string>
#include <vector>

#include "cards/character/LayerRoots.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/match/ProfessionalMoments.h"
#include "ui/binding/PictureLoad.h"

class Animator;
class Image;
class SpineCharacter;
class Text;
class UiRoot;
struct AnimateApplyDamageAbilityCommand;
struct EmotePanelClosed;
struct EmotePanelOpened;
struct GameOverCommandV2;
struct PlayCardActivationAnimationCommandV3;
struct PlayProTapEmote;
struct SetMatchPhaseCommand;
struct SetPlayerProfessionalsAndColor;

/// A side's pro in his round frame, before a ground in his colours. He thinks in his turn, cheers
/// when his friends score, winces when they are hit, and stays glad or sad when it is over. Where
/// the match has no animated portraits, or his figure can't be loaded, his icon stands still.
class PlayerInfoProfessionalView : public Component {
 public:
  void Created() override;
  void Enabled() override;

  /// A tap on the player's own pro asks the server for his trick, if that is unlocked.
  void ProClicked();
  /// Nothing when he shows it already.
  void ChangeEmote(ProfessionalEmoteType emote);
  void ChangeEmote(const ProfessionalEmoteCommand& command);

 private:
  enum class Mood { Neutral, Positive, Negative };

  void OnPros(const SetPlayerProfessionalsAndColor& pros);
  void OnDamage(const AnimateApplyDamageAbilityCommand& command);
  void OnActivation(const PlayCardActivationAnimationCommandV3& command);
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnGameOver(const GameOverCommandV2& command);
  void OnEmote(const ScheduledCommand<ProfessionalEmoteCommand>& command);
  void OnProTapEmote(const PlayProTapEmote& event);
  void OnEmotePanelOpened(const EmotePanelOpened& event);
  void OnEmotePanelClosed(const EmotePanelClosed& event);

  bool CanBeTapped() const;
  void EndTapEmote();
  void ShowMood(Mood mood);
  void ShowSuperpower(const ProfessionalEmoteCommand& command);
  void LoadAnimatedPro(const std::string& name, Color shadow, bool home);
  void PlayNextIdle();
  /// False: he doesn't know that one, and idles.
  bool AnimateCharacter(const std::string& name, bool loop, std::function<void()> onComplete = {});

  // Set in the template.
  Ref<UiRoot> _canvas;
  Ref<SpineCharacter> _character;
  LayerRoots _layerRoots;
  Ref<Object> _still;
  Ref<Image> _imageBG;
  Ref<Image> _imageBGPattern;
  std::vector<Sprite> _bgPatterns;  // by `Mood`
  Ref<Image> _imageBGHighlight;
  Ref<Animator> _portraitAnim;
  Ref<Animator> _superPowerAnim;
  Ref<Rect> _superBanner;
  Ref<Image> _imageSuperPortrait;
  Ref<Image> _imageSuperCard;
  Ref<Object> _superText;
  Ref<Text> _textSuperTitle;
  Ref<Text> _textSuperDescription;

  int32_t _proId = 0;
  std::string _professionalName;
  Color _color;
  ProfessionalEmoteType _currentEmote = ProfessionalEmoteType::None;
  int _idlesUntilVar = 5;
  bool _isGameOver = false;
  PictureLoad _superPortrait;
  PictureLoad _superCard;

  BOOST_DESCRIBE_CLASS(PlayerInfoProfessionalView, (Component), (ProClicked), (),
                       (_canvas, _character, _layerRoots, _still, _imageBG, _imageBGPattern,
                        _bgPatterns, _imageBGHighlight, _portraitAnim, _superPowerAnim,
                        _superBanner, _imageSuperPortrait, _imageSuperCard, _superText,
                        _textSuperTitle, _textSuperDescription))
};
