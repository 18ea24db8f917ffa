/*
 * Runs an effect made of many short-lived pictures: it bears them, moves them, drops them when
 * their life is over and turns the rest into quads. Play sets the clock `_time` to minus the
 * delay; after that MotionFrame first lets Fly move what is there and then has EmitFor add new
 * ones through Bear. BuildMesh draws from the same `_particles`. `_emitting` says whether new ones
 * come, and `_started` that the stop action is still owed, which End carries out once IsAlive
 * finds nothing left here or below.
 */
#include "engine/motion/Particles.h"

#include <numbers>

#include "engine/Random.h"
#include "engine/draw/Mesh.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/HiddenPage.h"

REGISTER_COMPONENT(Particles);
REGISTER_DESCRIBED_ENUM(Particles::StopAction);
REGISTER_DESCRIBED_ENUM(Particles::Source);

BOOST_DESCRIBE_STRUCT(ParticleBurst, (), (time, count))
BOOST_DESCRIBE_STRUCT(ParticleColor, (), (time, color))
REGISTER_RECORD(ParticleBurst);
REGISTER_RECORD(ParticleColor);

namespace {
// A single number becomes both ends, so `2` reads as 2 to 2. Any other form leaves `range` as it
// was and returns false.
bool ReadRange(const JsonValue& json, Range& range) {
  if (json.IsNumber()) {
    range = float(json.AsNumber());
    return true;
  }
  if (!json.IsList() || json.Count() != 2 || !json[0].IsNumber() || !json[1].IsNumber())
    return false;
  range = {float(json[0].AsNumber()), float(json[1].AsNumber())};
  return true;
}
REGISTER_CONVERSION(Range, "a number or [low, high]", ReadRange, nullptr);

constexpr float kToRadians = std::numbers::pi_v<float> / 180;

Vec2 Towards(float degrees) {
  return {std::cos(degrees * kToRadians), std::sin(degrees * kToRadians)};
}
}  // namespace

float Range::Draw() const {
  // Equal ends take nothing from the random sequence.
  return low == high ? low : Random::Current().Float(low, high);
}

template <class Action>
void Particles::ForAll(Below below, Action action) {
  if (below == Below::Not) return action(*this);
  for (Particles* each : GetObject().FindAll<Particles>(Search::All)) action(*each);
}

void Particles::Play(Below below) {
  ForAll(below, [](Particles& each) {
    each._emitting = each._started = true;
    // A negative clock is the delay: with a delay of 0.5 it starts at -0.5, and EmitFor counts the
    // rate from 0 on.
    each._time = -each.delay;
    each._due = 0;
    // Without this the first frame would spread its newborns along the way from wherever the
    // object was last seen.
    each._place = each.GetRect().WorldPosition().Flat();
  });
}

void Particles::StopEmitting(Below below) {
  // `_started` stays as it is, so the stop action still comes when the last one has died.
  ForAll(below, [](Particles& each) { each._emitting = false; });
}

void Particles::Clear(Below below) {
  ForAll(below, [](Particles& each) {
    each._particles.clear();
    each.ChangeLook();
  });
}

void Particles::StopAndClear(Below below) {
  StopEmitting(below);
  Clear(below);
}

bool Particles::IsAlive() const {
  for (const Particles* each : GetObject().FindAll<Particles>(Search::All)) {
    if (each->_emitting || !each->_particles.empty()) return true;
  }
  return false;
}

void Particles::Enabled() {
  if (playsByItself) Play(Below::Not);
}

void Particles::Disabled() {
  StopAndClear(Below::Not);
}

void Particles::MotionFrame() {
  const FrameTime& time = GetWorld().Time();
  const Seconds delta = (unscaled ? time.unscaledDelta : time.delta) * simulationSpeed;
  // Taken before the early return, so that a pause or a hidden page does not count as one long
  // jump afterwards.
  const Vec2 from = std::exchange(_place, GetRect().WorldPosition().Flat());
  // EmitFor divides by `delta`, so 0 must not get through. A looping effect on a hidden page
  // stands still; one that runs out goes on, so that it reaches its stop action.
  if (delta <= 0 || (looping && _emitting && IsOnHiddenPage(GetObject()))) return;
  if (!_particles.empty() || _emitting) {
    // Flying comes before emission: Bear already moves a newborn by its age, and Fly would move it
    // a second time.
    Fly(float(delta));
    if (_emitting) EmitFor(delta, from);
    ChangeLook();
  }
  // The search through the objects below comes last, after the cheap checks. `_started` keeps End
  // from running again in every later frame.
  if (_started && !_emitting && _particles.empty() && !IsAlive()) End();
}

void Particles::End() {
  _started = false;
  if (stopAction == StopAction::Destroy) GetObject().Destroy();
  if (stopAction == StopAction::Hide) GetObject().SetActive(false);
}

void Particles::EmitFor(Seconds delta, Vec2 from) {
  // Born at their own moment of the frame and place of the way: a fast one leaves no gaps.
  Seconds left = delta;
  // `age` is how long before the end of the frame it was born: 0 puts it at `_place`, `delta` at
  // `from`. Once there are `most`, the rest are dropped, not put off.
  const auto bear = [&](int count, Seconds age) {
    const Vec2 offset = (from - _place) * float(age / delta);
    for (int i = 0; i < count && Count() < most; ++i) Bear(offset, float(age));
  };
  // One turn for each part of a round that lies in the frame. With a duration of 1, `_time` at 0.9
  // and 0.3 left, the first step is 0.1 and ends the round; the second is 0.2 of the next.
  while (left > 0 && _emitting) {
    const Seconds begin = _time;
    const Seconds step = std::min(left, duration - begin);
    _time += step;
    left -= step;
    for (const ParticleBurst& burst : bursts) {
      // The beginning of a step counts and its end does not, so a burst on the border of two steps
      // fires once. One at exactly `duration` does not fire.
      const bool due =
          burst.time < _time && (burst.time >= begin || (begin < 0 && burst.time <= 0));
      if (due) bear(burst.count, left + _time - burst.time);
    }
    // The part of the step that still lies in the delay emits nothing.
    const Seconds emitted = _time - std::max(begin, 0.);
    if (emitted > 0 && rate > 0) {
      // Any older than their life would be gone already.
      _due += std::min(emitted, Seconds(life.high)) * rate;
      // Whole ones are born, the oldest first, and the fraction waits. With a rate of 10 and a
      // step of 0.25 from 0, `_due` is 2.5: two are born, 0.15 and 0.05 before the step ends, and
      // 0.5 stays.
      for (; _due >= 1; --_due) bear(1, std::min(left + (_due - 1) / rate, delta));
    }
    if (_time < duration) continue;
    _time = 0;
    // A duration of 0 must not loop: its steps have no length, so `left` would not shrink.
    _emitting = looping && duration > 0;
  }
}

void Particles::Emit(int count) {
  // Makes the stop action due even if Play was not called.
  _started = true;
  _place = GetRect().WorldPosition().Flat();
  for (int i = 0; i < count && Count() < most; ++i) Bear({}, 0);
  ChangeLook();
}

void Particles::Bear(Vec2 offset, float age) {
  Particle particle{};
  particle.life = life.Draw();
  if (age >= particle.life) return;
  Random& random = Random::Current();
  Vec2 place, way = Towards(direction.Draw());
  switch (source) {
    case Source::Point:
      break;
    case Source::Edge:
      place.x = random.Float(-0.5f, 0.5f) * area.x;
      break;
    case Source::Box:
      place = area * Vec2{random.Float(-0.5f, 0.5f), random.Float(-0.5f, 0.5f)};
      break;
    case Source::Circle:
    case Source::Ring: {
      // Outwards from the middle. The root spreads them evenly over the disc, half of which lies
      // beyond 0.71 of the radius. `area` is the full width, hence the half below.
      way = Towards(random.Float(0.f, 360.f));
      const float share = source == Source::Ring ? 1 : std::sqrt(random.Float());
      place = area * way * (share / 2);
      break;
    }
  }
  particle.velocity = way * speed.Draw();
  particle.size = size.Draw();
  particle.rotation = rotation.Draw();
  particle.spin = spin.Draw();
  particle.position = place;
  // Those that move along stay in the object's space and need no `offset`. The others go over to
  // the world here, from where the object was at their birth.
  if (!movesAlong) {
    const Matrix& toWorld = GetRect().ToWorld();
    particle.position = toWorld.Point(place).Flat() + offset;
    particle.velocity = toWorld.Direction(particle.velocity).Flat();
  }
  const Vec2 pull = Pull();
  // Catches up on the time since birth. The position needs the velocity from before the pull is
  // added, so it goes first.
  particle.position += particle.velocity * age + pull * (age * age / 2);
  particle.velocity += pull * age;
  particle.age = age;
  _particles.push_back(particle);
}

Vec2 Particles::Pull() const {
  // Downwards stays downwards, but a smaller effect falls less far.
  return movesAlong ? gravity : gravity * GetRect().ToWorld().x.Length();
}

void Particles::Fly(float delta) {
  const Vec2 pull = Pull();
  // A power of the time, so that the loss does not hang on the frame rate: a drag of 0.5 leaves
  // half after one second, in one step or in sixty. The clamp keeps a negative base out of `pow`.
  const float kept = std::pow(std::clamp(1 - drag, 0.f, 1.f), delta);
  for (size_t i = 0; i < _particles.size();) {
    Particle& particle = _particles[i];
    particle.age += delta;
    if (particle.age >= particle.life) {
      // The last one fills the gap: cheap, but the order changes. `i` stays, because the one moved
      // here has not flown yet.
      particle = _particles.back();
      _particles.pop_back();
      continue;
    }
    particle.velocity = (particle.velocity + pull * delta) * kept;
    particle.position += particle.velocity * delta;
    particle.rotation += particle.spin * delta;
    ++i;
  }
}

Color Particles::ColorAt(float share) const {
  if (colorOverLife.empty()) return {};
  // Needs the keys sorted by time. With keys at 0.2 and 0.6, a share of 0.3 is a quarter of the
  // way between them. Two keys at the same time make a jump, not a division by zero, as the next
  // key lies strictly after `share`.
  const auto next = std::upper_bound(colorOverLife.begin(), colorOverLife.end(), share,
                                     [](float at, const ParticleColor& c) { return at < c.time; });
  if (next == colorOverLife.begin()) return next->color;
  if (next == colorOverLife.end()) return next[-1].color;
  return Lerp(next[-1].color, next->color, (share - next[-1].time) / (next->time - next[-1].time));
}

void Particles::BuildMesh(Mesh& mesh) {
  if (_particles.empty()) return;
  const Matrix toLocal = movesAlong ? Matrix() : GetRect().ToWorld().Inverse();
  // What flies in the world keeps the size that it had in the effect.
  const float aspect = sprite.size.x > 0 ? sprite.size.y / sprite.size.x : 1;
  const Box picture = sprite.Shown({-1, -1, 2, 2});
  Vertex corner;
  corner.glow = glows ? 255 : 0;
  Box uv = sprite.uv;
  if (sprite) {
    corner.texture = mesh.Use(sprite.texture);
  } else {
    corner.fill = Vertex::Solid;
    uv = {Vertex::Inside, Vertex::Inside, 0, 0};
  }
  for (const Particle& particle : _particles) {
    const float share = particle.age / particle.life;
    const float width = particle.size * (sizeOverLife.Empty() ? 1 : sizeOverLife.At(share));
    corner.color = ColorAt(share);
    if (width <= 0 || corner.color.a == 0) continue;
    // Half the width, because the corners run from -1 to 1. `up` is the same arrow after a quarter
    // turn, stretched to the picture's proportions.
    const Vec2 right = Towards(particle.rotation) * (width / 2);
    const Vec2 up = Vec2{-right.y, right.x} * aspect;
    const Vec2 middle = toLocal.Point(particle.position).Flat();
    const auto at = [&](float x, float y) { return middle + right * x + up * y; };
    mesh.AddQuad(corner,
                 {at(picture.x, picture.y), at(picture.x, picture.Top()),
                  at(picture.Right(), picture.Top()), at(picture.Right(), picture.y)},
                 uv);
  }
}
