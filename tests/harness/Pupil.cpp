/*
 * Plays the tutorial from what the screen shows, one gesture at a time. A step looks at the
 * phone's world afresh, picks the first gesture that fits, makes it and lets the game play on for
 * a moment, so that the next step can judge what came of it. Steps are repeated until the caller's
 * condition holds or too many have gone by.
 */
#include "tests/harness/Pupil.h"

#include "engine/motion/Animator.h"
#include "engine/scene/World.h"
#include "engine/ui/Screen.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/InputField.h"
#include "match/board/cards/CardDragDrop.h"
#include "protocol/tutorial/TutorialState.h"
#include "server/Player.h"
#include "tests/harness/Sight.h"
#include "tutorial/dashboard/TutorialNameEntry.h"
#include "tutorial/routines/PayloadBase.h"

namespace harness {

Vec2 Pupil::PixelOf(const Component& thing) {
  // Half the sum of two opposite corners is the middle, even of a turned or scaled rectangle.
  const auto corners = thing.GetRect().WorldCorners();
  return UiRoot::Of(thing.GetObject())->GetCamera()->WorldToScreen((corners[0] + corners[2]) / 2);
}

void Pupil::Tap(Vec2 pixel) {
  _phone.Press(pixel);
  _phone.Release();
}

void Pupil::Follow() {
  World& world = _phone.GetWorld();
  const auto* payload = world.Find<PayloadBase>();
  const auto* frame = payload ? payload->GetObject().Find<HighlighterRectangle>() : nullptr;
  const auto cards = world.FindAll<CardDragDrop>();
  const auto card = std::ranges::find_if(cards, &CardDragDrop::Draggable);
  const Sight sight(world);

  // What he has opened beside the lesson, or what the game has to tell him.
  std::optional<Vec2> wayOn;
  for (const char* name : {"PopUp > Buttons > *", "Resume", "ScreenCurrencyDetails > Close"}) {
    if (!wayOn) wayOn = sight.Reach(name).pixel;
  }

  // The order decides: what lies over the lesson comes first, as it could catch a touch meant for
  // the lesson.
  if (wayOn) {
    Tap(*wayOn);
  } else if (const auto* entry = world.Find<TutorialNameEntry>()) {
    // Until a finger can reach the button, the field is tapped and filled; a later step then
    // presses the button.
    if (const auto button = sight.Reach("LetsRock").pixel) {
      Tap(*button);
    } else {
      Tap(PixelOf(*entry->Find<InputField>()));
      _phone.Type("Momo");
    }
  } else if (frame && card != cards.end()) {
    const Vec2 room = PixelOf(*frame);
    _phone.Press(PixelOf(**card));
    _phone.MoveTo(room);
    _phone.Release();
  } else if (frame && frame->GetObject().Find<Animator>()) {
    Tap(PixelOf(*frame));  // a hand taps there
  } else if (payload) {
    // Beside the house, and on no button of the menu.
    Tap(Screen::Of(world).Size() * Vec2{0.99f, 0.4f});
  }
  _game.Play(0.8);
}

void Pupil::FollowUntil(std::string_view what, const std::function<bool()>& happened) {
  constexpr int kMostSteps = 400;
  // The condition is asked before a step, so one that already holds costs none. At 0.8 a step, 400
  // steps play 320.
  for (int steps = 0; !happened(); ++steps) {
    if (steps == kMostSteps) _game.Fail(fmt::format("the pupil is stuck before {}", what));
    Follow();
  }
}

void Pupil::Finish() {
  FollowUntil("the tutorial's end", [this] { return IsTaught(); });
}

bool Pupil::IsTaught() {
  return _phone.OnServer().Get<GetPlayerTutorialStateResponseV4>().Completed &&
         _phone.HasArrived() && !_phone.GetWorld().Find<PayloadBase>();
}

void SkipTutorial(Phone& phone) {
  phone.OnServer().Set(GetPlayerTutorialStateResponseV4{.Completed = true});
}

}  // namespace harness
