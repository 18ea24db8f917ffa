#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

class Animator;
class Text;
struct SetMatchPhaseCommand;
struct SetPlayerHasPassedTheirTurnCommand;

/// The band that sweeps across the house to say that a round, the player's turn or the night
/// begins. It leaves by itself, or with the match, and never takes a touch.
class YourTurnIndicator : public Component {
 public:
  void Enabled() override;

  bool IsShowing() const;

 private:
  void OnPhase(const SetMatchPhaseCommand& command);
  void OnPass(const SetPlayerHasPassedTheirTurnCommand& command);
  /// The player uses his turn already: he has to see the rooms.
  void MakeWay();
  /// `look` is a state of the band's animator. The note is a small line beside the words.
  void Show(std::string_view look, const std::string& words, const std::string& note = {});
  Task Close(Seconds after);
  void Hide();

  Ref<Animator> _animator;
  Ref<Animator> _shade = MayBeMissing;
  Ref<Animator> _look;
  Ref<Text> _tmpText;
  Ref<Object> _note;
  Ref<Text> _noteText;

  TaskHandle _closing;

  BOOST_DESCRIBE_CLASS(YourTurnIndicator, (Component), (), (),
                       (_animator, _shade, _look, _tmpText, _note, _noteText))
};
