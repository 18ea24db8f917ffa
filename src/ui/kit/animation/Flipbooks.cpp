/*
 * Steps through pictures or texts whenever enough time has passed since the last change, by at
 * most one step a frame. `ShowFrame` and `ShowText` make the changes; they also store the position
 * and restart the wait.
 */
#include "ui/kit/animation/Flipbooks.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

BOOST_DESCRIBE_STRUCT(SimpleSpriteAnimator::SpriteAnimation, (), (Name, Sprites, FPS))
REGISTER_RECORD(SimpleSpriteAnimator::SpriteAnimation);
REGISTER_COMPONENT(SimpleSpriteAnimator);
REGISTER_COMPONENT(CycleTextTMP);

Seconds SimpleSpriteAnimator::Now() const {
  const FrameTime& time = GetWorld().Time();
  return useUnscaledTime ? time.realNow : time.now;
}

void SimpleSpriteAnimator::EachFrame() {
  // `ShowFrame` indexes the list unchecked, so its callers do the checking; with no animations,
  // even index 0 is out of range.
  if (AnimationsIndex >= animations.size()) return;
  const SpriteAnimation& animation = animations[AnimationsIndex];
  if (animation.FPS <= 0 || animation.Sprites.empty()) return;
  // The 1.0 keeps the division from being a whole-number one: 10 FPS waits 0.1 seconds, not 0.
  if (Now() - lastUpdate >= 1.0 / animation.FPS) {
    ShowFrame((currentFrameIndex + 1) % animation.Sprites.size());
  }
}

void SimpleSpriteAnimator::StartAnimation(int index) {
  if (index < 0 || size_t(index) >= animations.size()) return;
  AnimationsIndex = size_t(index);
  // Shows the first picture at once, which is all that an animation with 0 FPS does.
  ShowFrame(0);
}

void SimpleSpriteAnimator::StartAnimation(std::string_view name) {
  for (size_t i = 0; i < animations.size(); ++i) {
    // The search goes on after a match, so of several with the same name the last one plays.
    if (animations[i].Name == name) StartAnimation(int(i));
  }
}

void SimpleSpriteAnimator::ShowFrame(size_t frame) {
  const std::vector<Sprite>& sprites = animations[AnimationsIndex].Sprites;
  // Looked up on first use, as an animation may be started before any frame has run. Without an
  // image the frames still advance.
  if (!image) image = Get<Image>();
  if (image && frame < sprites.size()) image->SetSprite(sprites[frame]);
  currentFrameIndex = frame;
  lastUpdate = Now();
}

void CycleTextTMP::Enabled() {
  if (!_text) _text = Get<Text>();
  // Each enabling begins again with the first text and a full wait.
  ShowText(0);
}

void CycleTextTMP::EachFrame() {
  // Fewer than two texts have nothing to alternate, and an empty list would make the modulo below
  // divide by zero.
  if (textArray.size() < 2 || GetWorld().Time().now - timeSinceChange < cycleTime) return;
  ShowText((index + 1) % textArray.size());
}

void CycleTextTMP::ShowText(size_t number) {
  index = number;
  timeSinceChange = GetWorld().Time().now;
  if (_text && number < textArray.size()) _text->SetText(textArray[number]);
}
