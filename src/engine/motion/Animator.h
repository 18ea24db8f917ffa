#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/motion/Clip.h"
#include "engine/motion/Tween.h"

/// Plays the named animations that a template describes, and goes from one to the next when
/// something is set. The first state is the start; it plays when the object is switched on.
///
///     "Animator": { "Rest": {},
///                   "Pulse": { "on": "Pulse", "then": "Rest", "scale": [[0.15, 1.7], [0.3, 1]] } }
///
/// A clip holds a field from its first key to its last and then lets go of it. Without a key at 0
/// it starts from the value that it finds. Where two hold the same field, the one started later is
/// seen. Its calls all come, in order, however fast it plays.
class Animator : public Component {
 public:
  /// Stays set until a transition takes it.
  void Trigger(std::string_view name);
  /// A bool or a whole number.
  void Set(std::string_view name, int value);

  /// The state that plays now; empty before the object was ever on.
  std::string_view State() const;
  bool IsIn(std::string_view state) const { return State() == state; }
  /// Goes there now, whatever leads there.
  void Play(std::string_view state);

  /// 1 is as drawn.
  float Speed() const { return _speed; }
  void SetSpeed(float speed);
  /// Whether it goes on while the game's time stands still.
  void SetUnscaled(bool unscaled);

  void Enabled() override;
  void Disabled() override;

 private:
  friend class AnimatorSystem;
  struct Parameter {
    std::string_view name;
    int value = 0;
    bool triggered = false;
  };

  void Prepare();
  Parameter* Find(std::string_view name);
  bool Holds(const Condition& condition, bool onlyByTrigger = false);
  void Spend(const std::vector<Condition::Term>& terms);
  /// The machine's own step: takes one transition, if one is due.
  void Decide();
  bool Take(const Ways& ways);
  bool ClipHasEnded();
  void Enter(int state);
  void StartClip();
  void StopClip();
  std::vector<Property>& Fields(int state);

  Rest<AnimatorState> _states;
  float _speed = 1;
  bool _unscaled = false;

  std::vector<Parameter> _parameters;
  std::vector<std::vector<Property>> _fields;  // of each state, once it was entered
  int _state = -1;
  Ref<TweenCore> _clip;
  int _rounds = 0;
  bool _prepared = false;
  bool _due = false;

  BOOST_DESCRIBE_CLASS(Animator, (Component), (Trigger, Play, SetSpeed, SetUnscaled), (),
                       (_states, _speed, _unscaled))
};
