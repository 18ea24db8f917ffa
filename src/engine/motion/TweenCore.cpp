/*
 * Moves all tweens. Once a step TweenSystem advances each core that stands alone: Run guards
 * against calls from within, GoTo takes off the delay and tells the callbacks, Travel splits the
 * way into rounds, and Play does one piece of a round. A ValueCore then writes its value, while a
 * SequenceCore sends its parts on through their own GoTo. Drop ends a core silently, Break also
 * tells OnEnd.
 */
#include "engine/motion/TweenCore.h"

#include "engine/scene/Guard.h"

REGISTER_SYSTEM(TweenSystem, Phase::Motion, 0);

namespace {
// Frames add up to a little less than their sum: ten tenths are due after a second.
constexpr Seconds kTiny = 1e-9;
}  // namespace

Seconds TweenCore::Total() const {
  // No time ever reaches this, so an endless tween never completes.
  if (loops == Forever) return INFINITY;
  return length * loops;
}

bool TweenCore::Moves(const Object& branch) const {
  const auto isBelow = [&branch](const Ref<Component>& component) {
    return component && component->GetObject().IsBelow(branch);
  };
  return isBelow(owner) || isBelow(target);
}

// The period becomes a share too: 0.3 seconds of a length of 1.5 are 0.2. Without a length it is
// at its end at once.
double TweenCore::EasedShare(Seconds place) const {
  const double share = length > 0 ? place / length : 1;
  if (curve) return curve->At(float(share));
  if (ease == ::Ease::Linear) return share;
  return Eased(ease, float(share), strength, length > 0 ? float(period / length) : 0);
}

namespace {
/// Switched off for good, like a scene that has ended: it is there until the frame ends, but what
/// it relied on may be gone.
bool HasEnded(const Object* object) {
  for (; object; object = object->Parent()) {
    if (object->IsDoomed() && !object->IsActive()) return true;
  }
  return false;
}
}  // namespace

void TweenCore::Call(const Callback& callback) {
  if (!callback.call) return;
  if (Component* caller = callback.owner.Get(); caller && !HasEnded(&caller->GetObject())) {
    Guarded(caller, "the callback of an animation", callback.call);
  }
}

void TweenCore::TellEnd() {
  // Marked as told even when orphaned, so it can't be told later.
  if (!std::exchange(_told, true) && !Orphaned()) Call(onEnd);
}

void TweenCore::GoTo(Seconds clock) {
  if (_ended || Orphaned()) return;
  _clock = clock;
  // The clock includes the delay: with a delay of 0.5, a clock of 0.3 is 0.2 before the start. A
  // sequence that plays backwards gets its parts here as well, and they are put back.
  Seconds time = clock - delay;
  if (time < 0) {
    if (_place == beforeStart) return;
    if (length > 0) Travel(0);
    return Rewind();
  }
  if (time > Total() - kTiny) time = Total();
  // A sequence keeps sending its finished parts on; only a way back wakes them.
  if (_complete && time >= _time) return;
  // Once for good, even after a Rewind: a relative end would otherwise be added up again.
  if (!std::exchange(_begun, true)) Begin();
  Travel(time);
  // A call on the way may have stopped it.
  if (_ended) return;
  Call(onStep);
  if (_time < Total()) {
    // It was taken back from its end, so reaching that again is told again.
    _complete = _told = false;
  } else if (!_ended && !std::exchange(_complete, true)) {
    Call(onComplete);
    // One that stands alone is over before it says so.
    if (!_running) TellEnd();
  }
}

void TweenCore::Travel(Seconds time) {
  if (length <= 0) {
    // As often as it repeats, or without end once a step.
    for (int i = 0; i < std::max(loops, 1) && !_ended; ++i) Play(beforeStart, 0);
    _place = 0;
    _time = time;
    return;
  }
  const auto last = loops == Forever ? INT64_MAX : loops - 1;
  // The very end belongs to the last round: with a length of 1 and 3 loops, time 3 is place 1 of
  // round 2, not the start of a fourth.
  const int64_t round = std::min<int64_t>(last, int64_t((time + kTiny) / length));
  const auto isBack = [&](int64_t r) { return loop == Loop::Yoyo && r % 2 == 1; };
  Seconds place = round > 0 ? std::max(time - double(round) * length, 0.) : time;
  // With a length of 1, time 1.25 of a yoyo is 0.25 into the way back, thus place 0.75.
  if (isBack(round)) place = length - place;

  if (SkipsAhead()) _round = round;
  // Each round is played to its end, so that a long frame leaves out no call.
  while (_round < round && !_ended) {
    const Seconds end = isBack(_round) ? 0 : length;
    Play(_place, end);
    _place = end;
    ++_round;
    if (loop == Loop::Restart && !_ended) {
      PutBack();
      // Not 0, or what stands right at the start would count as done in the new round.
      _place = beforeStart;
    }
  }
  while (_round > round && !_ended) {
    Play(_place, isBack(_round) ? length : 0);
    --_round;
    _place = isBack(_round) ? 0 : length;
  }
  if (_ended) return;
  Play(_place, place);
  _place = place;
  _time = time;
}

// The clock goes back as well, so the delay is waited for again.
void TweenCore::Rewind() {
  if (_place != beforeStart) PutBack();
  _clock = _time = 0;
  _place = beforeStart;
  _round = 0;
  _complete = _told = false;
}

void TweenCore::Run(Seconds clock) {
  _running = true;
  GoTo(clock);
  // Complete and Restart, when called from a callback, only leave a wish, as the core is still in
  // the middle of its way. It is granted here, and may bring another.
  while (!_ended && _redirect != Redirect::None) {
    if (std::exchange(_redirect, Redirect::None) == Redirect::Restart) {
      Rewind();
    } else {
      GoTo(delay + Total());
    }
  }
  _running = false;
  if (_complete && !_ended) {
    // Dropped first: in OnEnd the tween no longer counts as running. A restart wished for in
    // OnComplete has already cleared _complete and keeps it alive.
    Drop();
    TellEnd();
  }
}

void TweenCore::Advance(Seconds delta) {
  if (!paused && !held) Run(_clock + delta * speed);
}

void TweenCore::Stop() {
  if (!_ended) Break();
}

void TweenCore::Complete() {
  if (_ended || std::isinf(Total())) return;
  if (_running) {
    _redirect = Redirect::Complete;
  } else {
    Run(delay + Total());
  }
}

void TweenCore::Restart() {
  if (_ended) return;
  paused = false;
  if (_running) {
    _redirect = Redirect::Restart;
  } else {
    Rewind();
  }
}

void TweenCore::Drop() {
  _ended = true;
  EndHandles();
}

void TweenCore::Break() {
  // The base's Drop by name: that of a sequence would silence its parts.
  TweenCore::Drop();
  TellEnd();
}

void ValueCore::StartFrom(const TweenNumbers& from) {
  _found = _access.get();
  _start = from;
  // One number fills all parts: From(0.5) of a Vec2 is (0.5, 0.5). Two numbers for a value of
  // three leave the third as it is.
  for (int i = from.count; i < _found.count; ++i) _start[i] = from.count == 1 ? from[0] : _found[i];
  _fixedStart = true;
  Apply(_start);
}

void ValueCore::SetParts(unsigned parts) {
  // The others are nobody's business here, not even the start's.
  if (_fixedStart) _access.set(_found);
  _parts = parts;
  if (_fixedStart) Apply(_start);
}

void ValueCore::Begin() {
  Guarded(owner.Get(), "the start of an animation", [&] {
    if (!_fixedStart) _start = _access.get();
    for (size_t i = 0; i < _end.size(); ++i) {
      if (_relative) _end[i] += _start[i];
      // At most half a turn: from 350 to 10 the remainder of -340 is 20, so it goes to 370. This
      // comes after the relative end, which needs the start added first.
      if (_shortestWay) _end[i] = _start[i] + std::remainder(_end[i] - _start[i], 360);
    }
  });
}

TweenNumbers ValueCore::At(double share) const {
  TweenNumbers value = _end;
  // The share isn't limited, so an ease may swing past the end.
  for (int i = 0; i < _end.count; ++i) value[i] = _start[i] + (_end[i] - _start[i]) * share;
  return value;
}

void ValueCore::Apply(TweenNumbers value) const {
  // 15 is all four bits. Otherwise the other numbers are read afresh each time, as something else
  // may be moving them.
  if (_parts != 15) {
    const TweenNumbers now = _access.get();
    for (size_t i = 0; i < now.size(); ++i) {
      if (!(_parts >> i & 1)) value[i] = now[i];
    }
  }
  _access.set(value);
}

void ValueCore::Play(Seconds, Seconds to) {
  try {
    Apply(At(EasedShare(to)));
  } catch (const std::exception& error) {
    // It would fail each frame; the rest of its sequence goes on.
    LogFailure(owner.Get(), "an animation", error);
    Drop();
  }
}

void ValueCore::PutBack() {
  if (!Orphaned()) Guarded(owner.Get(), "the start of an animation", [&] { Apply(_start); });
}

void SequenceCore::Insert(Seconds at, std::unique_ptr<TweenCore> part) {
  // A part at 0.2 with a delay of 0.1 and a total of 0.3 needs a length of at least 0.6.
  length = std::max(length, at + part->delay + part->Total());
  _lastPlace = at;
  Add({at, std::move(part), {}});
}

void SequenceCore::Insert(Seconds at, Callback call) {
  length = std::max(length, at);
  _lastPlace = at;
  Add({at, nullptr, std::move(call)});
}

void SequenceCore::Add(Item item) {
  // A callback may add to the sequence while its items are being gone through; these wait until
  // Play is done.
  if (_playing) {
    _late.push_back(std::move(item));
    return;
  }
  // Behind those of the same time, so that they keep the order in which they were put in.
  const auto after = std::upper_bound(_items.begin(), _items.end(), item.at,
                                      [](Seconds at, const Item& other) { return at < other.at; });
  _items.insert(after, std::move(item));
}

void SequenceCore::Play(Seconds from, Seconds to) {
  if (curve || ease != ::Ease::Linear) {
    const auto eased = [&](Seconds place) {
      // Stays within the sequence even if the ease swings out, and leaves the place before the
      // start alone. With a length of 2, an eased share of 0.25 is place 0.5.
      return place < 0 ? place : std::clamp(EasedShare(place), 0., 1.) * length;
    };
    from = eased(from);
    to = eased(to);
  }
  _playing = true;
  if (to >= from) {
    Forwards(from, to);
  } else {
    Backwards(from, to);
  }
  _playing = false;
  for (Item& item : std::exchange(_late, {})) Add(std::move(item));
}

void SequenceCore::Forwards(Seconds from, Seconds to) {
  const auto moveFirst = [this](size_t count, Seconds place) {
    for (size_t i = 0; i < count && !Ended(); ++i) {
      if (_items[i].part) _items[i].part->GoTo(place - _items[i].at);
    }
  };
  size_t reached = 0;
  for (; reached < _items.size() && _items[reached].at <= to + kTiny; ++reached) {
    const Item& item = _items[reached];
    // A call at the place it comes from was made by the piece before. From 0 to 0.5 with a call at
    // 0.3, the parts go to 0.3, the call is made, and then they go to 0.5.
    if (item.part || item.at <= from + kTiny) continue;
    // A call finds everything where it is at that moment, and what comes after it not yet begun.
    moveFirst(reached, item.at);
    if (Ended()) return;
    Call(item.call);
    if (Ended()) return;
  }
  moveFirst(reached, to);
}

void SequenceCore::Backwards(Seconds from, Seconds to) {
  const auto moveLast = [this](size_t first, Seconds place) {
    // The last first: where two parts move the same thing, the earlier one has the final word on
    // the way back.
    for (size_t i = _items.size(); i-- > first && !Ended();) {
      if (_items[i].part) _items[i].part->GoTo(place - _items[i].at);
    }
  };
  for (size_t i = _items.size(); i-- > 0 && _items[i].at >= to - kTiny;) {
    const Item& item = _items[i];
    if (item.part || item.at >= from - kTiny) continue;
    moveLast(i + 1, item.at);
    if (Ended()) return;
    Call(item.call);
    if (Ended()) return;
  }
  moveLast(0, to);
}

void SequenceCore::PutBack() {
  for (size_t i = _items.size(); i-- > 0;) {
    if (_items[i].part && !_items[i].part->Ended()) _items[i].part->Rewind();
  }
}

void SequenceCore::Drop() {
  TweenCore::Drop();
  for (const Item& item : _items) {
    if (item.part) item.part->Drop();
  }
}

void SequenceCore::Break() {
  // Ended before its parts are told, so a Stop from one of their callbacks does nothing more.
  TweenCore::Drop();
  for (size_t i = 0; i < _items.size(); ++i) {
    if (_items[i].part && !_items[i].part->Ended()) _items[i].part->Break();
  }
  TweenCore::Break();
}

void TweenSystem::Step(World& world) {
  std::erase_if(_running, [](const auto& core) { return !core || core->Ended(); });
  const FrameTime& time = world.Time();
  // Cores are cleared away only at the start of a step, and Take leaves a gap, so the places hold
  // while callbacks start or take tweens. New ones wait for the next step.
  for (size_t i = 0, count = _running.size(); i < count; ++i) {
    TweenCore* core = _running[i].get();
    if (!core || core->Ended()) continue;
    if (core->Orphaned()) {
      core->Drop();
    } else if (core->unscaled) {
      core->Advance(time.unscaledDelta);
    } else if (time.scale > 0) {
      core->Advance(time.delta);
    }
  }
}

void TweenSystem::Hold(const Object& branch, bool hold) {
  for (const auto& core : _running) {
    if (core && core->Moves(branch)) core->held = hold;
  }
}

TweenCore& TweenSystem::Add(std::unique_ptr<TweenCore> core) {
  _running.push_back(std::move(core));
  return *_running.back();
}

std::unique_ptr<TweenCore> TweenSystem::Take(const TweenCore& core) {
  for (size_t i = _running.size(); i-- > 0;) {
    // The gap is left for Step to clear, as this may be called from within it.
    if (_running[i].get() == &core) return std::exchange(_running[i], nullptr);
  }
  return nullptr;
}

ValueCore& StartMoving(Component& target, Seconds length, std::unique_ptr<ValueCore> core) {
  core->length = std::max(length, 0.);
  core->owner = core->target = target;
  core->hasTarget = true;
  core->ease = Ease::OutQuad;
  return static_cast<ValueCore&>(TweenSystem::Of(target).Add(std::move(core)));
}

ValueTween detail::StartTween(Component& owner, TweenAccess access, const TweenNumbers& end,
                              Seconds length) {
  ValueCore& core = StartMoving(owner, length, std::make_unique<ValueCore>(std::move(access), end));
  core.hasTarget = false;  // it belongs to the owner, who may give it another id
  // As long as a target is set, Finds would go by it and pass over the id.
  core.target = nullptr;
  return ValueTween(core);
}
