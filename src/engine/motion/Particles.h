#pragma once

#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/motion/Ease.h"
#include "engine/ui/Graphic.h"

/// Something between two values, drawn anew each time: `[2, 3]`, or always the same: `2`.
struct Range {
  float low = 0, high = 0;

  constexpr Range() = default;
  constexpr Range(float value) : low(value), high(value) {}  // NOLINT
  constexpr Range(float low, float high) : low(low), high(high) {}
  constexpr Range operator*(float k) const { return {low * k, high * k}; }
  constexpr Range& operator*=(float k) { return *this = *this * k; }
  float Draw() const;
};

/// Many at once: `[0.1, 12]`.
struct ParticleBurst {
  Seconds time = 0;
  int count = 0;
};

/// Where in its life a particle has this colour: `[0.5, "sun 80%"]`.
struct ParticleColor {
  float time = 0;
  Color color;
};

/// Sparks, confetti, bubbles: many small pictures that are born, fly and fade. The graphic's colour
/// tints all of them. Code can change what a template sets, too; it counts for those born next:
///
///     bubbles.rate *= chance;
///     bubbles.life *= chance;
class Particles : public Graphic {
 public:
  /// What happens to the object once nothing flies any more.
  enum class StopAction { None, Hide, Destroy };
  /// Where they are born, within `area` around the pivot.
  enum class Source { Point, Edge, Box, Circle, Ring };
  enum class Below { Too, Not };

  Particles() { SetBlocksTouches(false); }

  /// These include all such effects below, because an effect may have several parts.
  void Play(Below below = Below::Too);
  /// No new ones; those that fly live out.
  void StopEmitting(Below below = Below::Too);
  void StopAndClear(Below below = Below::Too);
  void Clear(Below below = Below::Too);

  /// This many now, playing or not.
  void Emit(int count);
  bool IsEmitting() const { return _emitting; }
  /// Something flies or is still to come, here or below.
  bool IsAlive() const;
  int Count() const { return int(_particles.size()); }

  /// None: small squares.
  Sprite sprite;
  bool playsByItself = true;
  bool looping = true;
  /// Of one round of emission.
  Seconds duration = 1;
  Seconds delay = 0;
  StopAction stopAction = StopAction::None;
  float simulationSpeed = 1;
  bool unscaled = false;
  /// Whether those that fly move along with the object.
  bool movesAlong = false;
  /// Adds its light to what is behind.
  bool glows = false;
  int most = 500;

  float rate = 10;  ///< each second
  std::vector<ParticleBurst> bursts;
  Source source = Source::Point;
  Vec2 area;
  /// Degrees, counter-clockwise from the right. Circles and rings send them outwards instead.
  Range direction{0, 360};

  Range life{1};
  Range speed{100};
  Range size{20};
  Range rotation{0};
  Range spin{0};  ///< degrees each second
  Vec2 gravity;
  /// The share of speed that is lost each second.
  float drag = 0;
  Curve sizeOverLife;
  std::vector<ParticleColor> colorOverLife;

  void Enabled() override;
  void Disabled() override;
  void MotionFrame() override;

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  struct Particle {
    Vec2 position, velocity;  // in the world, or in the object's space when they move along
    float age, life, size, rotation, spin;
  };

  template <class Action>
  void ForAll(Below below, Action action);
  void EmitFor(Seconds delta, Vec2 from);
  void Bear(Vec2 offset, float age);
  Vec2 Pull() const;
  void Fly(float delta);
  Color ColorAt(float share) const;
  void End();

  std::vector<Particle> _particles;
  bool _emitting = false;
  bool _started = false;  // the stop action is still to come
  Seconds _time = 0;      // of this round
  double _due = 0;        // parts of the next particle
  Vec2 _place;            // in the last frame

  BOOST_DESCRIBE_NESTED_ENUM(StopAction, None, Hide, Destroy)
  BOOST_DESCRIBE_NESTED_ENUM(Source, Point, Edge, Box, Circle, Ring)
  BOOST_DESCRIBE_CLASS(Particles, (Graphic),
                       (sprite, playsByItself, looping, duration, delay, stopAction,
                        simulationSpeed, unscaled, movesAlong, glows, most, rate, bursts, source,
                        area, direction, life, speed, size, rotation, spin, gravity, drag,
                        sizeOverLife, colorOverLife, Emit),
                       (), ())
};
