// More scenery that never stands still: it blinks, drifts or dances. Templates put these on their
// nodes; no code calls them.

#include <numbers>

#include "engine/draw/Material.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"

namespace scenery {

void MoveTexture(RawImage& picture, Vec2 to) {
  const Box part = picture.TextureRect();
  picture.SetTextureRect({to.x, to.y, part.width, part.height});
}

/// Tells the pictures' materials the time, which makes their patterns run.
struct MaterialTimeOffset : Component {
  void EachFrame() override {
    for (const auto& picture : bgMaterial) {
      if (!picture || !picture->GetMaterial()) continue;
      picture->GetMaterial()->SetFloat("_Offset", float(GetWorld().Time().now));
    }
  }
  std::vector<Ref<Graphic>> bgMaterial;
  BOOST_DESCRIBE_CLASS(MaterialTimeOffset, (Component), (bgMaterial), (), ())
};
REGISTER_COMPONENT(MaterialTimeOffset);

/// The pace of the particles beside it.
struct ParticleSystem_Speed : Component {
  void EachFrame() override {
    if (auto* particles = Get<Particles>()) particles->simulationSpeed = speed;
  }
  float speed = 1;
  BOOST_DESCRIBE_CLASS(ParticleSystem_Speed, (Component), (speed), (), ())
};
REGISTER_COMPONENT(ParticleSystem_Speed);

/// Moves and turns with something whose child it isn't.
struct EndCapParenting : Component {
  // Keeps the place in Parent's own space and the turn as a difference of world angles, for
  // EachFrame to restore.
  void Started() override {
    _place = Parent->ToLocal(GetRect().WorldPosition());
    _angle = WorldAngle(GetRect()) - WorldAngle(*Parent);
  }
  void EachFrame() override {
    if (!Parent) return;
    GetRect().SetWorldPosition(Parent->ToWorld(_place));
    // The turn still missing in the world is added to the local one, so whatever it is really a
    // child of may turn too. If this stood at 10 degrees with Parent at 0, and Parent is now at
    // 30, the goal is 40 and the lag 30.
    const float lag = WorldAngle(*Parent) + _angle - WorldAngle(GetRect());
    // World angles jump between 180 and -180, which can put a full turn into the lag; the
    // remainder keeps such turns from piling up.
    GetRect().SetRotation({0, 0, std::fmod(GetRect().Rotation().z + lag, 360.0f)});
  }
  static float WorldAngle(const Rect& rect) {
    const Vec3 right = rect.ToWorld().x;
    return std::atan2(right.y, right.x) * 180 / std::numbers::pi_v<float>;
  }
  Ref<Rect> Parent;
  Vec3 _place;
  float _angle = 0;
  BOOST_DESCRIBE_CLASS(EndCapParenting, (Component), (Parent), (), ())
};
REGISTER_COMPONENT(EndCapParenting);

/// Stands at the end of a row of things as wide as itself.
struct EndCapPivot : Component {
  // Three children give a pivot of -1, which puts the middle of this rect 1.5 widths to the right
  // of its anchored point: the right end of a row of three centred there. Children that come later
  // aren't counted.
  void Started() override { GetRect().SetPivot({0.5f - float(obj->ChildCount()) / 2, 0.5f}); }
  Ref<Object> obj;
  BOOST_DESCRIBE_CLASS(EndCapPivot, (Component), (obj), (), ())
};
REGISTER_COMPONENT(EndCapPivot);

/// For the last call of a clip.
struct ResearcherLevelUp : Component {
  void DestroySelf() { GetObject().Destroy(); }
  BOOST_DESCRIBE_CLASS(ResearcherLevelUp, (Component), (DestroySelf), (), ())
};
REGISTER_COMPONENT(ResearcherLevelUp);

/// What the graphic beside it does on and on, anew whenever it is switched on.
struct Routine : Component {
  void Enabled() override { _running = Run(Perform()); }
  // Both are needed: a tween that Perform starts without awaiting it runs by itself, and would go
  // on changing the graphic after the coroutine has stopped.
  void Disabled() override {
    _running.Stop();
    StopTweens(this);
  }
  virtual Task Perform() = 0;
  Graphic& Picture() const { return *Get<Graphic>(); }
  TaskHandle _running;
  BOOST_DESCRIBE_CLASS(Routine, (Component), (), (), ())
};

/// Is off at first, then on and off in turn.
struct turnOnOffTimer : Routine {
  Task Perform() override {
    // Without a delay the picture is on from the start, and doesn't go off for a moment before
    // Blink.
    Picture().SetEnabled(_initialDelay <= 0);
    if (_initialDelay > 0) co_await Pause(_initialDelay);
    co_await Blink();
  }
  Task Blink() {
    for (bool on = true;; on = !on) {
      Picture().SetEnabled(on);
      co_await Pause(on ? _timeOn : _timeOff);
    }
  }
  Seconds _initialDelay = 0;
  Seconds _timeOn = 1;
  Seconds _timeOff = 1;
  BOOST_DESCRIBE_CLASS(turnOnOffTimer, (Routine), (_initialDelay, _timeOn, _timeOff), (), ())
};
REGISTER_COMPONENT(turnOnOffTimer);

/// Blinks, while its pattern runs across.
struct RawImageOnOffHorizontalUVLoop : turnOnOffTimer {
  Task Perform() override {
    co_await Pause(_initialDelay);
    RawImage* pattern = Get<RawImage>();
    const auto run = [pattern](float x) { MoveTexture(*pattern, {x, pattern->TextureRect().y}); };
    // Has to start before Blink, which never returns. It belongs to this component, so
    // `Routine::Disabled` ends it, endless as it is.
    Animate(
        this, [] { return 0.0f; }, run, 1, _loopTime)
        .Ease(Ease::Linear)
        .Loops(Forever);
    co_await Blink();
  }
  Seconds _loopTime = 1;
  BOOST_DESCRIBE_CLASS(RawImageOnOffHorizontalUVLoop, (turnOnOffTimer), (_loopTime), (), ())
};
REGISTER_COMPONENT(RawImageOnOffHorizontalUVLoop);

/// Lets its pattern run, and jump back to the start every so often.
struct RawImageUVLoopSnapBack : Component {
  // With a speed of 0.5 along x and a reset after 2 seconds, x climbs towards 1 and drops to 0.
  // The place comes from the summed time, not from the last place, so the jump lands exactly on
  // the start.
  void EachFrame() override {
    _time += GetWorld().Time().delta;
    if (_time >= _resetUVTime) _time = 0;
    MoveTexture(*Get<RawImage>(), _uvSpeed * float(_time));
  }
  void Disabled() override {
    _time = 0;
    MoveTexture(*Get<RawImage>(), {});
  }
  Vec2 _uvSpeed;
  Seconds _resetUVTime = 1;
  Seconds _time = 0;
  BOOST_DESCRIBE_CLASS(RawImageUVLoopSnapBack, (Component), (_uvSpeed, _resetUVTime), (), ())
};
REGISTER_COMPONENT(RawImageUVLoopSnapBack);

/// Changes between its own colour and another.
struct fadeBetweenColors : Routine {
  // Taken once and not in Perform: switched off in the middle of a tint, the graphic may hold a
  // mixed colour, which would then pass for its own.
  void Created() override { _own = Picture().GetColor(); }
  Task Perform() override {
    for (bool own = true;; own = !own) {
      TintTo(Picture(), own ? _own : newColor2, fadeTime).By(this);
      // The tint isn't awaited, so the pause has to cover it: with 1 second for each, a colour is
      // due every 2 seconds and rests for 1.
      co_await Pause(fadeDelay + fadeTime);
    }
  }
  void SetColor(Color color) { newColor2 = color; }
  Color newColor2{1, 1, 1, 1};
  Seconds fadeTime = 1;
  Seconds fadeDelay = 1;
  Color _own;
  BOOST_DESCRIBE_CLASS(fadeBetweenColors, (Routine), (newColor2, fadeTime, fadeDelay, SetColor), (),
                       ())
};
REGISTER_COMPONENT(fadeBetweenColors);

/// Fades to one alpha and back to another, and rests at each.
struct fadeInOutDelay : Routine {
  // With all times at 1 a round takes 4 seconds: a rest, a fade and a rest at `fadeTo`, and the
  // fade back.
  Task Perform() override {
    for (;;) {
      co_await Pause(waitTimeOn);
      FadeTo(Picture(), fadeTo, fadeTime).Ease(Ease::Linear).By(this);
      co_await Pause(waitTimeOff + fadeTime);
      FadeTo(Picture(), fadeFrom, fadeTime).Ease(Ease::Linear).By(this);
      co_await Pause(fadeTime);
    }
  }
  float fadeFrom = 1;
  float fadeTo = 0;
  Seconds fadeTime = 1;
  Seconds waitTimeOn = 1;
  Seconds waitTimeOff = 1;
  BOOST_DESCRIBE_CLASS(fadeInOutDelay, (Routine),
                       (fadeFrom, fadeTo, fadeTime, waitTimeOn, waitTimeOff), (), ())
};
REGISTER_COMPONENT(fadeInOutDelay);

/// Travels a stretch, waits, and begins anew.
struct RectTransformMoveAcrossWithDelay : Routine {
  void Created() override { _start = GetRect().AnchoredPosition(); }
  void Disabled() override {
    // The base goes first: a tween still running could move the rect away again after the reset.
    Routine::Disabled();
    GetRect().SetAnchoredPosition(_start);
  }
  Task Perform() override {
    co_await Pause(_initialDelay);
    for (const Vec2 end = _start + Vec2{_horizontalDistance, _verticalDistance};;) {
      // Awaited, so the delay counts from the arrival. Each run starts from `_start`, so the way
      // back isn't seen as a move.
      co_await MoveTo(*this, end, _time).From(_start).Ease(Ease::Linear);
      co_await Pause(_loopDelay);
    }
  }
  float _horizontalDistance = 0;
  float _verticalDistance = 0;
  Seconds _initialDelay = 0;
  Seconds _time = 1;
  Seconds _loopDelay = 1;
  Vec2 _start;
  BOOST_DESCRIBE_CLASS(RectTransformMoveAcrossWithDelay, (Routine),
                       (_horizontalDistance, _verticalDistance, _initialDelay, _time, _loopDelay),
                       (), ())
};
REGISTER_COMPONENT(RectTransformMoveAcrossWithDelay);

/// Walks round a figure of its own size, with a rest at each corner.
struct Dance : Routine {
  /// One round, each step from where the last has ended.
  virtual std::vector<Vec2> Steps(float width, float height) const = 0;
  // The steps of a round must add up to zero, or the graphic wanders further off each time. The
  // size is read anew for each round, so a resize shows from the next one on.
  Task Perform() override {
    for (;;) {
      for (const Vec2 step : Steps(GetRect().Width(), GetRect().Height())) {
        MoveTo(*this, step, moveTime).Relative().Ease(Ease::OutCubic);
        // Covers the move as well as the rest, as the move isn't awaited; a step begun earlier
        // would start short of the corner.
        co_await Pause(waitTime + moveTime);
      }
    }
  }
  Seconds moveTime = 1;
  Seconds waitTime = 1;
  BOOST_DESCRIBE_CLASS(Dance, (Routine), (moveTime, waitTime), (), ())
};

// Up, right, down, left: clockwise from the lower left corner.
struct squareDancing1 : Dance {
  std::vector<Vec2> Steps(float w, float h) const override {
    return {{0, h}, {w, 0}, {0, -h}, {-w, 0}};
  }
  BOOST_DESCRIBE_CLASS(squareDancing1, (Dance), (), (), ())
};
REGISTER_COMPONENT(squareDancing1);

// Down first: anticlockwise from the upper left corner.
struct squareDancing2 : Dance {
  std::vector<Vec2> Steps(float w, float h) const override {
    return {{0, -h}, {w, 0}, {0, h}, {-w, 0}};
  }
  BOOST_DESCRIBE_CLASS(squareDancing2, (Dance), (), (), ())
};
REGISTER_COMPONENT(squareDancing2);

// From the tip at the top down to the right, across the base and back up.
struct triangleDancing1 : Dance {
  std::vector<Vec2> Steps(float w, float h) const override {
    return {{w / 2, -h}, {-w, 0}, {w / 2, h}};
  }
  BOOST_DESCRIBE_CLASS(triangleDancing1, (Dance), (), (), ())
};
REGISTER_COMPONENT(triangleDancing1);

// Stands on its tip: up to the left, across and back down.
struct triangleDancing2 : Dance {
  std::vector<Vec2> Steps(float w, float h) const override {
    return {{-w / 2, h}, {w, 0}, {-w / 2, -h}};
  }
  BOOST_DESCRIBE_CLASS(triangleDancing2, (Dance), (), (), ())
};
REGISTER_COMPONENT(triangleDancing2);

// Clockwise from the top corner, in halves, so the whole figure is as wide and high as the rect.
struct diamondDancing : Dance {
  std::vector<Vec2> Steps(float w, float h) const override {
    return {{w / 2, -h / 2}, {-w / 2, -h / 2}, {-w / 2, h / 2}, {w / 2, h / 2}};
  }
  BOOST_DESCRIBE_CLASS(diamondDancing, (Dance), (), (), ())
};
REGISTER_COMPONENT(diamondDancing);

/// Along its own outline, however it is turned.
struct diamondDancingV2 : Dance {
  // The move knows nothing of the rect's turn, so the sides are turned here. At 0 degrees they
  // begin with (w, 0) and (0, -h), at 90 degrees with (0, w) and (h, 0).
  std::vector<Vec2> Steps(float w, float h) const override {
    const float angle = GetRect().Rotation().z * std::numbers::pi_v<float> / 180;
    const Vec2 along{w * std::cos(angle), w * std::sin(angle)};
    const Vec2 down{h * std::sin(angle), -h * std::cos(angle)};
    return {along, down, -along, -down};
  }
  BOOST_DESCRIBE_CLASS(diamondDancingV2, (Dance), (), (), ())
};
REGISTER_COMPONENT(diamondDancingV2);

// The rect's size plays no part. Both pairs of factors have length 1, so each side is `sideLength`
// long.
struct pentagonDancing : Dance {
  std::vector<Vec2> Steps(float, float) const override {
    const Vec2 flat = Vec2{0.95105654f, 0.309017f} * sideLength;
    const Vec2 steep = Vec2{0.58778524f, 0.809017f} * sideLength;
    // Sideways the steps cancel in pairs; upwards they are 0.309 - 0.809 - 0.809 + 0.309 + 1,
    // which makes 0 and closes the round.
    return {flat, {steep.x, -steep.y}, -steep, {-flat.x, flat.y}, {0, sideLength}};
  }
  float sideLength = 1;
  BOOST_DESCRIBE_CLASS(pentagonDancing, (Dance), (sideLength), (), ())
};
REGISTER_COMPONENT(pentagonDancing);

}  // namespace scenery
