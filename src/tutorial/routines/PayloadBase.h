#pragma once

#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/motion/Tween.h"
#include "protocol/match/SpeechBubbleCommands.h"
#include "ui/kit/effects/HighlighterRectangle.h"

class GameContainer;
class Image;
class SceneContainer;
class SpeechBubble;
struct DialogLine;
struct TutorialCheckpoint;

/// A script that the server sends along with a scene. It is made of routines, which are started by
/// their names and may be remembered across restarts. They talk to the player in speech bubbles,
/// and steer his eyes and his finger: the screen is dimmed, which also takes all touches, and what
/// he is to look at or tap is raised above that.
///
/// Its template begins with `Tutorial/Payload`. Routines end with the payload.
class PayloadBase : public WidgetOwner {
 public:
  static constexpr float DefaultFade = 0.85f;
  static constexpr float SubtleFade = 0.35f;
  static constexpr std::string_view kLastSpeechBubblePosition = "TutorialLastSpeechBubblePosition";

  enum class HighlightType { Rectangle, RectangleImage, Circle };
  /// Those that are missing are passed over.
  using Elements = std::vector<Ref<Component>>;

  void Created() override;
  void Enabled() override;
  void Destroyed() override;

  // Routines. `inKey` names a list in the player's stored state.

  /// It begins once the scene is seen. With a key, the name joins that list first.
  void RunRoutine(const std::string& inName, std::string_view inKey = {});
  /// The same, unless the list has it.
  void TriggerRoutine(const std::string& inName, std::string_view inKey);
  /// The last of the list that this version still has, from its beginning. False: there is none.
  bool ResumeRoutine(std::string_view inKey);

  /// The keys of the `TutorialCheckpoint`s since a routine last cleared it.
  std::set<std::string, std::less<>> TutorialCheckpoints;

  // Speech. A bubble says one thing at a time: whoever waits for the earlier one goes on.

  TaskHandle Say(const SpeechBubbleCommand& inCommand) { return Say(_narrator, inCommand); }
  TaskHandle SayProLeft(const SpeechBubbleCommand& inCommand) { return Say(_proLeft, inCommand); }
  TaskHandle SayProRight(const SpeechBubbleCommand& inCommand) { return Say(_proRight, inCommand); }
  /// From 0, low, to 1, high. The height is remembered.
  void MoveSpeechBubble(float yAnchorPercent, bool inInstantaneous = true);
  void MoveSpeechBubble(Vec2 anchor, bool inInstantaneous = true);
  /// Zora fills the screen, until the player has read it all.
  Task ShowZoraFullDialog(std::vector<DialogLine> lines);

  // Dimming. It fades even while the game stands still.

  TaskHandle ToggleFadeOn(float inFade, Elements inTargets = {});
  /// The highlights go with it.
  TaskHandle ToggleFadeOff(Elements inTargets = {});
  /// On: it is drawn and touched in this layer. Off: as before.
  static void ToggleOverrideSort(Component* target, bool inState, std::string_view inSortingLayer,
                                 int inSortingOrder);
  /// Above the dimming, and back.
  static void Raise(const Elements& elements);
  static void Lower(const Elements& elements);
  /// Of all that a `TutorialFadeElement` marks.
  Task TransitionGameAlpha(float startValue, float targetValue);

  // A rippling frame around something. That of `RectangleImage` has a hand that taps.

  void ShowHighlight(HighlightType inHighlightType, Component* inTarget,
                     HighlightParams inParams = {});
  void ShowHighlight(HighlightType inHighlightType, Vec3 inPosition, HighlightParams inParams = {});
  void HideHighlights();

  /// They stay unseen and untouchable, whoever switches them on again.
  static void ForciblyDeactivate(bool inDeactivate, const Elements& inComponent);

 protected:
  struct Routine {
    template <class Payload>
    Routine(std::string_view name, Task (Payload::*run)())
        : name(name), run(static_cast<Task (PayloadBase::*)()>(run)) {}

    std::string_view name;
    Task (PayloadBase::*run)();
  };
  /// All that can be started by name.
  virtual std::span<const Routine> Routines() const = 0;

  ::GameContainer* GameContainer() const;
  ::SceneContainer* SceneContainer() const;
  /// The first of the payload's scene; null when there is none.
  template <class T>
  T* View(Search search = Search::All) const {
    const Object* scene = Scene();
    return scene ? scene->Find<T>(search) : nullptr;
  }
  /// All at or below an object, which may be null.
  template <class T>
  static Elements All(const Object* below, Search search = Search::Active) {
    const std::vector<T*> found = below ? below->FindAll<T>(search) : std::vector<T*>();
    return {found.begin(), found.end()};
  }
  Object* Scene() const;

  /// Moves the payload into the scene's first `T`, which it fills. Only then is it seen.
  template <class T>
  void FindParentInHierarchy() {
    MoveInto(View<T>(), ComponentType::Of<T>());
  }

  void Publish(const std::string& analyticsEvent) const;
  SpeechBubble* MainBubble() const { return _speechBubble.Get(); }
  /// What is being said there.
  TaskHandle MainSpeech() const { return _narrator.speech; }
  /// Ends what is being said there, and folds the bubble away.
  void HideSpeechBubble() { Silence(_narrator); }
  void HideProLeft() { Silence(_proLeft); }
  Image& FullscreenFade() const { return *_imageFullscreenFade; }

  /// Sparkles, for what the player is to tap.
  Template<> vfxBurst;

 private:
  struct HighlightRecord {
    Ref<HighlighterRectangle> Highlight;
    Ref<Component> Target;  ///< that it has raised
  };
  struct Speaker {
    const Ref<SpeechBubble>& bubble;
    TaskHandle speech = {};
  };

  Task RunWhenSeen(Routine routine);
  std::vector<std::string> StoredRoutines(std::string_view key) const;
  void OnCheckpoint(const TutorialCheckpoint& checkpoint);
  void MoveInto(Component* parent, const ComponentType& type);

  TaskHandle Say(Speaker& speaker, const SpeechBubbleCommand& command);
  void Silence(Speaker& speaker);
  void MoveSpeechBubble(Vec2 min, Vec2 max, bool instantaneous);
  Task FadeOn(float fade, Elements targets);
  Task FadeOff(Elements targets);

  // Set in the template.
  /// All that is seen of the payload. It is off until there is a sheet to draw it on.
  Ref<Object> _overlay;
  Ref<Image> _imageFullscreenFade;
  Ref<HighlighterRectangle> _templateHighlighterRectangle;
  Ref<HighlighterRectangle> _templateHighlighterRectangleImage = MayBeMissing;
  Ref<SpeechBubble> _speechBubble = MayBeMissing;
  Ref<SpeechBubble> _speechBubbleProLeft = MayBeMissing;
  Ref<SpeechBubble> _speechBubbleProRight = MayBeMissing;

  Speaker _narrator{_speechBubble}, _proLeft{_speechBubbleProLeft},
      _proRight{_speechBubbleProRight};
  Tween _fading;
  std::vector<HighlightRecord> _activeHighlights;

  BOOST_DESCRIBE_CLASS(PayloadBase, (WidgetOwner), (), (vfxBurst),
                       (_overlay, _imageFullscreenFade, _templateHighlighterRectangle,
                        _templateHighlighterRectangleImage, _speechBubble, _speechBubbleProLeft,
                        _speechBubbleProRight))
};
