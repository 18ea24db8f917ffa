/*
 * Runs two effects from the life cycle of their components: a flash that fades to the picture's
 * own alpha at each enabling, and two streams of sparks that circle the parent's edge until
 * destruction.
 */
#include "ui/spare/VFX.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(VFXFreeze);
REGISTER_COMPONENT(VFXGuaranteedResult);

void VFXFreeze::Created() {
  // Read once, before the first fade; in Enabled it could be the alpha of a fade that was cut
  // short.
  if (_boxFlash) _boxFlashAlpha = _boxFlash->Alpha();
}

void VFXFreeze::Enabled() {
  if (!_boxFlash) return;
  StopTweens(this);
  FadeTo(*_boxFlash, _boxFlashAlpha, _boxFlashTime).From(1.f).Ease(Ease::InOutQuad).Id(*this);
}

void VFXGuaranteedResult::Started() {
  if (!_diamondsVFX || !GetObject().Parent()) return;
  // Corners 0 and 2 lie diagonally opposite, which keeps the streams half a lap apart.
  RunFrom(0);
  RunFrom(2);
}

void VFXGuaranteedResult::RunFrom(size_t startCorner) {
  const Rect& around = GetObject().Parent()->GetRect();
  // Guards the division below: with 1 second for a width of 400, a height of 200 takes 0.5
  // seconds.
  if (around.Width() <= 0) return;
  const Seconds verticalTime = _horizontalTime * double(around.Height() / around.Width());
  // In the parent's own space: they stay on its edge when it moves.
  const std::array<Vec3, 4> corners = around.LocalCorners();

  Particles& sparks = Instantiate(_diamondsVFX, *GetObject().Parent());
  sparks.GetRect().SetLocalPosition(corners[startCorner]);
  sparks.Play();
  _activeVFX.push_back(sparks);
  const Sequence lap(this);
  for (size_t i = 0; i < 4; ++i) {
    // Edges that end at an odd corner, 0 to 1 and 2 to 3, are the vertical ones. The fourth step
    // leads back to the start, so the loop has no jump.
    const size_t from = (startCorner + i) % 4, to = (from + 1) % 4;
    lap.Append(MoveLocalTo(sparks, corners[to], to % 2 ? verticalTime : _horizontalTime)
                   .Ease(Ease::Linear));
  }
  lap.Loops(Forever);
}

void VFXGuaranteedResult::Destroyed() {
  StopTweens(this);
  // The sparks stand under the parent, not under this object, so they have to be destroyed
  // separately.
  for (const Ref<Particles>& sparks : _activeVFX) {
    if (sparks) sparks->GetObject().Destroy();
  }
}
