/*
 * Runs state machines whose states each play a clip of keyed fields. Setting a parameter marks its
 * machine as due; in its step AnimatorSystem lets the machines decide, and each takes one
 * transition at most. Entering a state drops the old clip and gives the TweenSystem a new
 * sequence, with one track for each field that was found and has keys. The clip's time, or its
 * being gone, in turn tells the machine when it has ended. Prepare must come before parameters or
 * cached fields are used, so the ways in from outside call it first.
 */
#include "engine/motion/Animator.h"

#include "engine/Log.h"
#include "engine/motion/TrackTarget.h"
#include "engine/motion/TweenCore.h"
#include "engine/reflect/Register.h"
#include "engine/ui/HiddenPage.h"

REGISTER_COMPONENT(Animator);

/// Lets all machines decide before anything moves, so that a new clip begins in the same frame.
class AnimatorSystem : public System {
 public:
  void Add(Animator& animator) {
    // Off and on again within a frame: it is still there.
    const Ref<Animator> ref = animator;
    if (std::find(_animators.begin(), _animators.end(), ref) == _animators.end()) {
      _animators.push_back(ref);
    }
  }

  void Step(World& world) override {
    // Those switched off leave the list here; Enabled adds them again.
    std::erase_if(_animators, [](const auto& animator) {
      return !animator || !animator->IsActiveAndEnabled();
    });
    const bool pagesMayHaveChanged =
        std::exchange(_seenOrder, world.OrderRevision()) != world.OrderRevision();
    // Deciding sets fields and may thereby switch other animators on, which adds to the list. An
    // index survives its growth, and with the count taken beforehand the newcomers wait for the
    // next step.
    for (size_t i = 0, count = _animators.size(); i < count; ++i) {
      Animator* animator = _animators[i].Get();
      // One that decided earlier in this loop may have switched this one off.
      if (!animator || !animator->IsActiveAndEnabled()) continue;
      if (pagesMayHaveChanged) RestIfHidden(*animator);
      // While the time stands still nothing is lost: triggers and the due mark stay until the
      // machine decides again.
      if (animator->_unscaled || world.Time().scale > 0) animator->Decide();
    }
  }

  /// Only a loop that calls nobody and leads nowhere: somebody may be waiting for the others.
  static void RestIfHidden(Animator& animator) {
    // A clip's first key may have switched its own object off.
    if (!animator._clip || animator._state < 0) return;
    const AnimatorState& state = animator._states.at(size_t(animator._state)).second;
    if (!state.loop || !state.calls.empty() || !state.then.ways.empty()) return;
    animator._clip->paused = IsOnHiddenPage(animator.GetObject());
  }

 private:
  std::vector<Ref<Animator>> _animators;
  uint32_t _seenOrder = 0;
};
REGISTER_SYSTEM(AnimatorSystem, Phase::Motion, -10);

namespace {
/// One field along its keys.
class TrackCore : public TweenCore {
 public:
  TrackCore(Property field, const std::vector<ClipKey>& keys) : _field(std::move(field)) {
    // Needs at least one key; StartClip leaves out tracks without any.
    length = keys.back().time;
    // What is either on or off has nothing in between.
    const TypeInfo::Kind kind = _field.Type().kind;
    const bool jumps = kind == TypeInfo::Kind::Bool || kind == TypeInfo::Kind::Enum;
    for (const ClipKey& key : keys) {
      _keys.push_back({key.time, _field.FromTemplate(key.value), jumps ? ::Ease::Hold : key.ease});
    }
  }

 protected:
  void Begin() override { _start = _field.Get(); }
  void PutBack() override { _start = _field.Get(); }
  bool SkipsAhead() const override { return true; }

  void Play(Seconds, Seconds to) override {
    // Finds the first key later than this time. With keys at 0.15 and 0.3, a time of 0.225 lies
    // between them, with a share of 0.5 before easing. Of two keys at the same time the later in
    // the list counts, and the division below can't be by zero, as the next key is later than the
    // one before it.
    const auto next =
        std::upper_bound(_keys.begin(), _keys.end(), to,
                         [](Seconds time, const Key& key) { return time < key.time; });
    if (next == _keys.end()) return _field.Set(_keys.back().value);
    if (next == _keys.begin() && next->ease == ::Ease::Hold) return;  // not its own yet
    const Seconds begin = next == _keys.begin() ? 0 : next[-1].time;
    const Vec4 from = next == _keys.begin() ? _start : next[-1].value;
    // Hold gives a share of 0 until the key is reached, so a bool or enum keeps the earlier value
    // without being mixed.
    const float share = Eased(next->ease, float((to - begin) / (next->time - begin)));
    _field.Set(Vec4{Lerp(from.x, next->value.x, share), Lerp(from.y, next->value.y, share),
                    Lerp(from.z, next->value.z, share), Lerp(from.w, next->value.w, share)});
  }

 private:
  struct Key {
    Seconds time;
    Vec4 value;
    ::Ease ease;
  };
  Property _field;
  std::vector<Key> _keys;
  Vec4 _start;
};

bool Compare(Condition::Is is, int value, int with) {
  switch (is) {
    case Condition::Is::On:
      return value != 0;
    case Condition::Is::Off:
      return value == 0;
    case Condition::Is::Equal:
      return value == with;
    case Condition::Is::Unequal:
      return value != with;
    case Condition::Is::Less:
      return value < with;
    case Condition::Is::AtMost:
      return value <= with;
    case Condition::Is::Greater:
      return value > with;
    case Condition::Is::AtLeast:
      return value >= with;
  }
  return false;
}
}  // namespace

void Animator::Prepare() {
  if (std::exchange(_prepared, true)) return;
  // A parameter exists because some condition names it. Its name is a view into that condition's
  // term, so the states must stay unchanged from here on.
  const auto add = [this](const Condition& condition) {
    for (const auto& terms : condition.anyOf) {
      for (const Condition::Term& term : terms) {
        const auto known = std::find_if(_parameters.begin(), _parameters.end(),
                                        [&](const Parameter& p) { return p.name == term.name; });
        if (known == _parameters.end()) _parameters.push_back({term.name});
      }
    }
  };
  for (const auto& [name, state] : _states) {
    add(state.on);
    for (const auto& [target, condition] : state.to.ways) add(condition);
    for (const auto& [target, condition] : state.then.ways) add(condition);
  }
  // One empty list for each state; Fields fills it when the state's clip first starts.
  _fields.resize(_states.size());
}

// The pointer stays good because the list doesn't grow after Prepare. An unknown name gives a
// warning and null.
Animator::Parameter* Animator::Find(std::string_view name) {
  Prepare();
  for (Parameter& parameter : _parameters) {
    if (parameter.name == name) return &parameter;
  }
  LogWarning("the animator of {} knows no \"{}\"", GetObject().Name(), name);
  return nullptr;
}

void Animator::Trigger(std::string_view name) {
  if (Parameter* parameter = Find(name)) parameter->triggered = _due = true;
}

void Animator::Set(std::string_view name, int value) {
  Parameter* parameter = Find(name);
  if (!parameter) return;
  parameter->value = value;
  _due = true;
}

std::string_view Animator::State() const {
  return _state < 0 ? std::string_view() : std::string_view(_states.at(size_t(_state)).first);
}

void Animator::SetSpeed(float speed) {
  _speed = speed;
  if (_clip) _clip->speed = speed;
}

void Animator::SetUnscaled(bool unscaled) {
  _unscaled = unscaled;
  if (_clip) _clip->unscaled = unscaled;
}

void Animator::Play(std::string_view name) {
  // Play may come before the object was ever on, and Enter needs the lists that this sets up.
  Prepare();
  for (size_t i = 0; i < _states.size(); ++i) {
    if (_states.at(i).first == name) return Enter(int(i));
  }
  LogWarning("the animator of {} has no state \"{}\"", GetObject().Name(), name);
}

void Animator::Enabled() {
  Prepare();
  GetWorld().GetSystem<AnimatorSystem>().Add(*this);
  // A clip that is still there was paused when only the component went off, so it goes on where it
  // was, unless its page is hidden.
  if (_clip) {
    _clip->paused = false;
    AnimatorSystem::RestIfHidden(*this);
  } else if (_state >= 0) {
    StartClip();  // asked for while it was off
  } else if (!_states.empty()) {
    Enter(0);
  }
}

void Animator::Disabled() {
  if (GetObject().IsActiveInHierarchy()) {
    // Only this component is off: it goes on from here.
    if (_clip) _clip->paused = true;
    return;
  }
  // The whole object went off: the machine forgets its state, values and triggers, and Enabled
  // will begin with the first state again.
  StopClip();
  _state = -1;
  for (Parameter& parameter : _parameters) parameter = {parameter.name};
}

// One list of terms is enough, but within it every term must hold. A condition without lists
// doesn't hold, so a state without "on" isn't entered by itself. The triggers named in the list
// that held are used up; those of other lists stay set.
bool Animator::Holds(const Condition& condition, bool onlyByTrigger) {
  for (const auto& terms : condition.anyOf) {
    bool all = true, byTrigger = false;
    for (const Condition::Term& term : terms) {
      // Can't be null, since Prepare has gathered the names from the conditions of all states.
      const Parameter& parameter = *Find(term.name);
      const bool triggered = term.is == Condition::Is::On && parameter.triggered;
      byTrigger |= triggered;
      all &= triggered || Compare(term.is, parameter.value, term.value);
    }
    if (!all || (onlyByTrigger && !byTrigger)) continue;
    Spend(terms);
    return true;
  }
  return false;
}

void Animator::Spend(const std::vector<Condition::Term>& terms) {
  for (const Condition::Term& term : terms) Find(term.name)->triggered = false;
}

// Tries the ways in their order, and the first that fits wins. Unlike in Holds, an empty condition
// here means that the way is free.
bool Animator::Take(const Ways& ways) {
  for (const auto& [target, condition] : ways.ways) {
    if (!condition.anyOf.empty() && !Holds(condition)) continue;
    Play(target);
    return true;
  }
  return false;
}

bool Animator::ClipHasEnded() {
  if (!_clip) return true;
  // An endless one may be left whenever it begins anew.
  const int rounds = _clip->length > 0 ? int(_clip->Time() / _clip->length) : 0;
  return std::exchange(_rounds, rounds) != rounds;
}

void Animator::Decide() {
  // Asked before the checks below, because it also notes the round; skipping it would report an
  // end late.
  const bool ended = ClipHasEnded();
  if ((!_due && !ended) || _state < 0) return;
  // Taken back before the transitions, because Enter sets it again.
  _due = false;
  const AnimatorState& now = _states.at(size_t(_state)).second;
  // The state's own ways come first, then any state whose "on" holds, and "then" last, at the
  // clip's end.
  if (Take(now.to)) return;
  for (size_t i = 0; i < _states.size(); ++i) {
    // The current state needs a trigger to be entered again. A bool that stays set would otherwise
    // restart its clip at every step, since Enter leaves the machine due.
    if (Holds(_states.at(i).second.on, int(i) == _state)) return Enter(int(i));
  }
  if (ended) Take(now.then);
}

void Animator::Enter(int state) {
  StopClip();
  _state = state;
  // More may be due, but there is only one new state a step.
  _due = true;
  // While it is off the state is just noted, and Enabled starts the clip.
  if (IsActiveAndEnabled()) StartClip();
}

Property FindTrackTarget(Object& animated, std::string_view path, std::string& error) {
  Object* object = &animated;
  if (path.starts_with('@')) {
    // In "@Icon.Image.color" the dot is at 5, so the node is "Icon" and "Image.color" remains.
    // Without a dot the rest is the name, and the path ends up empty.
    const size_t dot = std::min(path.find('.'), path.size());
    object = object->FindByName(path.substr(1, dot - 1));
    path.remove_prefix(std::min(dot + 1, path.size()));
  }
  if (object) return Property::Find(*object, path, &error);
  error = "there is no such node";
  return {};
}

std::vector<Property>& Animator::Fields(int state) {
  std::vector<Property>& fields = _fields[size_t(state)];
  const auto& [name, data] = _states.at(size_t(state));
  const auto& tracks = data.tracks;
  // Fields that weren't found stay in the list as empty properties. That keeps the indices equal
  // to those of the tracks, and the error is logged once instead of at each start.
  if (fields.size() == tracks.size()) return fields;
  for (const auto& [path, keys] : tracks) {
    std::string error;
    fields.push_back(FindTrackTarget(GetObject(), path, error));
    if (!fields.back()) {
      LogError("the state {} of {} can't animate {}: {}", name, GetObject().Name(), path, error);
    }
  }
  return fields;
}

void Animator::StartClip() {
  const AnimatorState& state = _states.at(size_t(_state)).second;
  const std::vector<Property>& fields = Fields(_state);
  auto clip = std::make_unique<SequenceCore>();
  clip->length = state.length;
  for (size_t i = 0; i < fields.size(); ++i) {
    const std::vector<ClipKey>& keys = state.tracks.at(i).second;
    if (!fields[i] || keys.empty()) continue;
    // What stands at the start is seen at once, even if the frame has no step left.
    if (keys[0].time <= 0) fields[i].Set(fields[i].FromTemplate(keys[0].value));
    auto track = std::make_unique<TrackCore>(fields[i], keys);
    track->owner = this;
    clip->Insert(0, std::move(track));
  }
  for (const ClipCall& call : state.calls) {
    clip->Insert(call.time, {this, [call = call.call] { call.Invoke(); }});
  }
  clip->owner = this;
  clip->isPrivate = true;
  clip->loops = state.loop ? Forever : 1;
  clip->speed = _speed;
  clip->unscaled = _unscaled;
  // The new clip counts its rounds from 0; an old count would look like an end.
  _rounds = 0;
  _clip = TweenSystem::Of(*this).Add(std::move(clip));
  AnimatorSystem::RestIfHidden(*this);
}

void Animator::StopClip() {
  if (_clip) _clip->Drop();
}
