/*
 * Fingers press, drag and let go on small scenes, and the tests check who is told of it, in what
 * order, and which taps are left unanswered. Witness components write what they hear into one
 * shared story, which Told hands over and empties. Much here is about time: something that has
 * just come to light takes no tap until it could have been seen, and a run of taps goes on
 * belonging to what it began with. Those tests use PressAtOnce, because Press first waits until
 * its target is no longer new.
 */
#include "engine/ui/Clip.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointer.h"
#include "engine/ui/touch/Pointers.h"
#include "engine/ui/touch/Spends.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "engine/ui/touch/WayOut.h"
#include "tests/engine/ui/Stage.h"

namespace {
// Shared by all witnesses and kept from one test to the next, so a test has to take out what it
// has caused.
std::vector<std::string> story;

/// Notes what it is told, under its object's name.
template <class... Handlers>
class Witness : public Component, public Handlers... {
 protected:
  void Note(const char* what) { story.push_back(GetObject().Name() + " " + what); }
};

class Clicks : public Witness<PressHandler, ClickHandler> {
  void OnPointerDown(PointerEvent&) override { Note("down"); }
  void OnPointerUp(PointerEvent&) override { Note("up"); }
  void OnPointerClick(PointerEvent&) override { Note("click"); }
};
class Presses : public Witness<PressHandler> {
  void OnPointerDown(PointerEvent&) override { Note("down"); }
};
class Drags : public Witness<DragHandler> {
 public:
  bool letsGo = false;

 private:
  void OnBeginDrag(PointerEvent&) override { Note("begin"); }
  void OnDrag(PointerEvent& event) override {
    // A run of drags is noted once, until something else comes between. This needs a story that
    // isn't empty: OnBeginDrag has just written to it, but after a Told in the middle of a drag a
    // further move would find nothing here.
    if (story.back() != GetObject().Name() + " drag") Note("drag");
    if (letsGo) event.dragged = nullptr;
  }
  // Whether the event was used is known by now, since the drop comes before the end of the drag.
  void OnEndDrag(PointerEvent& event) override { Note(event.used ? "end, used" : "end"); }
};
class Drops : public Witness<DropHandler> {
  void OnDrop(PointerEvent& event) override {
    Note("drop");
    event.Use();
  }
};
class Hovers : public Witness<HoverHandler> {
  void OnPointerEnter(PointerEvent&) override { Note("enter"); }
  void OnPointerExit(PointerEvent&) override { Note("exit"); }
};

using Story = std::vector<std::string>;
Story Told() {
  return std::exchange(story, {});
}

TEST(PointerTest, EventsGoToTheNearestHandlerUpwards) {
  Stage stage;
  stage.root.Add<Plate>();
  Object& card = Stage::Plated("Card", stage.root, {200, 200});
  Object& icon = Stage::Plated("Icon", card, {50, 50});
  Object& slot = Stage::Plated("Slot", stage.root, {200, 200}, {0, 500});
  card.Add<Clicks>();
  card.Add<Drags>();
  card.Add<Hovers>();
  stage.root.Add<Hovers>();
  slot.Add<Drops>();

  // The icon has no handler, so the card gets the press and the click. Entering and leaving is
  // told to the root too, and not just to the nearest.
  stage.finger.Tap("Icon");
  EXPECT_EQ(Told(), (Story{"Card enter", "Root enter", "Card down", "Card up", "Card click",
                           "Card exit", "Root exit"}));

  // The card goes on being dragged after the finger has left it, hence "Card drag" before and
  // after "Card exit". The root is left last, as the slot lies on it too. There is no click,
  // although the finger went down and up.
  stage.finger.Drag("Icon", "Slot");
  EXPECT_EQ(Told(),
            (Story{"Card enter", "Root enter", "Card down", "Card begin", "Card drag", "Card exit",
                   "Card drag", "Card up", "Slot drop", "Card end, used", "Root exit"}));

  // The dragged object taken out of the event: neither drop nor end.
  card.Get<Drags>()->letsGo = true;
  stage.finger.Drag("Icon", "Slot");
  EXPECT_EQ(Told(), (Story{"Card enter", "Root enter", "Card down", "Card begin", "Card drag",
                           "Card exit", "Card up", "Root exit"}));

  // A press that slips onto something else is no click, nor is one that the system takes away.
  card.Get<Drags>()->SetEnabled(false);
  card.Get<Hovers>()->SetEnabled(false);
  stage.root.Get<Hovers>()->SetEnabled(false);
  stage.finger.Drag("Icon", "Slot");
  EXPECT_EQ(Told(), (Story{"Card down", "Card up"}));
  // What answers the finger's going up has seen it leave.
  card.Get<Hovers>()->SetEnabled(true);
  // A cancelled touch still brings "up", so that a pressed look can be undone, but no click.
  stage.finger.Press("Icon");
  stage.finger.Cancel();
  EXPECT_EQ(Told(), (Story{"Card enter", "Card down", "Card exit", "Card up"}));
  icon.SetActive(false);
}

TEST(PointerTest, ADragAboveAPressEndsThePress) {
  Stage stage;
  Object& list = Stage::Plated("List", stage.root, {500, 500});
  Object& button = Stage::Plated("Button", list, {100, 100});
  list.Add<Drags>();
  button.Add<Clicks>();
  Pointers::Of(stage.world).SetDragThreshold(30);
  // The finger goes down on the button, while the drag belongs to the list around it. 29 pixels
  // stay below the threshold of 30 and 31 pass it; then the button hears "up" before the list's
  // first drag, and no click follows.
  stage.finger.Press("Button");
  stage.finger.MoveBy({29, 0});
  EXPECT_EQ(Told(), (Story{"Button down"}));
  stage.finger.MoveBy({2, 0});
  EXPECT_EQ(Told(), (Story{"List begin", "Button up", "List drag"}));
  stage.finger.Release();
  EXPECT_EQ(Told(), (Story{"List end"}));

  // A press on something that can be clicked has a threshold of its own: 45 are too few for 50,
  // and 55 are enough.
  Pointers::Of(stage.world).SetDragThresholdOnButtons(50);
  stage.finger.Press("Button");
  stage.finger.MoveBy({45, 0});
  EXPECT_EQ(Told(), (Story{"Button down"}));
  stage.finger.MoveBy({10, 0});
  EXPECT_EQ(Told(), (Story{"List begin", "Button up", "List drag"}));
  stage.finger.Release();
  EXPECT_EQ(Told(), (Story{"List end"}));
}

TEST(PointerTest, InASmallWindowADragBeginsSooner) {
  Stage stage;
  Stage::Plated("List", stage.root, {500, 500}).Add<Drags>();
  Pointers::Of(stage.world).SetDragThreshold(40);
  // The window is half as wide and high as the stage's 1080 by 2160, so the threshold of 40 comes
  // down to 20 pixels: 19 are too few, 21 enough.
  Screen::Of(stage.world).Resize(stage.world, {540, 1080});
  stage.Frame();
  stage.finger.Press("List");
  stage.finger.MoveBy({19, 0});
  EXPECT_EQ(Told(), Story());
  stage.finger.MoveBy({2, 0});
  EXPECT_EQ(Told(), (Story{"List begin", "List drag"}));
  stage.finger.Release();
  EXPECT_EQ(Told(), (Story{"List end"}));
}

TEST(PointerTest, NothingTakesATapBeforeItCanBeSeen) {
  Stage stage;
  Object& offer = Stage::Plated("Offer", stage.root, {200, 200}, {0, -400});
  Object& price = Stage::Plated("Price", stage.root, {200, 200});
  for (Object* each : {&offer, &price}) each->Add<Clicks>();
  // True if anybody was told anything, so a press without a click counts as well.
  const auto clicked = [&](const char* name, float aside = 0) {
    stage.finger.PressAtOnce(stage.finger.Pixel(name) + Vec2{aside, 0});
    stage.finger.Release();
    return !Told().empty();
  };
  // Two taps on either side of the middle: the first, at once, has to go unheard, and the second,
  // 0.2 s later, has to be taken. The order matters, since the wait uses up the newness.
  const auto isNew = [&](const char* name) {
    const bool tooEarly = clicked(name, -80);
    stage.Run(0.2);
    return !tooEarly && clicked(name, 80);
  };
  EXPECT_TRUE(isNew("Price"));
  EXPECT_TRUE(clicked("Price"));
  EXPECT_TRUE(clicked("Offer"));

  // However it has come to light.
  price.SetActive(false);
  stage.Run(0.6);
  price.SetActive(true);
  EXPECT_TRUE(isNew("Price"));
  EXPECT_TRUE(clicked("Offer")) << "which was there all the time";
  Object& cover = Stage::Plated("Cover", stage.root, {1080, 2160});
  EXPECT_FALSE(clicked("Price"));
  stage.Run(0.6);
  cover.SetActive(false);
  EXPECT_TRUE(isNew("Price"));
  // Far outside the screen, which is 1080 wide; coming back counts as coming to light.
  price.GetRect().SetAnchoredPosition({2000, 0});
  stage.Run(0.6);
  price.GetRect().SetAnchoredPosition({});
  EXPECT_TRUE(isNew("Price"));

  // It may serve somebody else by then, even for a finger that is on it.
  stage.Run(0.6);
  Pointers::Of(stage.world).LetGoOf(price);
  EXPECT_TRUE(isNew("Price"));
  stage.finger.Press("Price");
  // The finger is down already, so the press still gets its "up", but the click is withheld.
  Pointers::Of(stage.world).LetGoOf(price);
  stage.finger.Release();
  EXPECT_EQ(Told(), (Story{"Price down", "Price up"}));

  // What a tap opens may take long to load; that the next one is handled late then changes nothing.
  price.SetActive(false);
  stage.Frame();
  price.SetActive(true);
  stage.Frame();
  // Both halves of the tap are queued before the frame runs, so it handles them together.
  for (const auto phase : {Touch::Phase::Began, Touch::Phase::Ended}) {
    Screen::Of(stage.world).Push(Touch{0, phase, stage.finger.Pixel("Price"), 1.9});
  }
  stage.Frame(2);
  EXPECT_EQ(Told(), Story());
}

TEST(PointerTest, AThumbThatTapsOnMeansWhatItHasFound) {
  Stage stage;
  Object& offer = Stage::Plated("Offer", stage.root, {200, 200});
  Object& price = Stage::Plated("Price", stage.root, {200, 200});
  for (Object* each : {&offer, &price}) each->Add<Clicks>();
  // Both buttons lie in the middle of the screen, so while the price is off the same tap reaches
  // the offer.
  price.SetActive(false);
  stage.Run(0.3);
  const auto clicked = [&] {
    stage.finger.PressAtOnce({540, 1080});
    stage.finger.Release();
    return !Told().empty();
  };
  EXPECT_TRUE(clicked());
  stage.Run(0.3);
  EXPECT_TRUE(clicked());

  // Until it has rested, or gone on for so long that it may mean the price after all.
  price.SetActive(true);
  stage.Run(0.45);
  // 0.45 s would be time enough to see the price, but the taps before it were meant for the offer.
  // Nobody takes this one, the covered offer included.
  EXPECT_FALSE(clicked());
  stage.Run(0.6);
  EXPECT_TRUE(clicked());
  price.SetActive(false);
  stage.Run(0.6);
  EXPECT_TRUE(clicked());
  price.SetActive(true);
  int inVain = 0;
  // Taps half a second apart never rest long enough. Five are in vain, and the sixth, some 2.5 s
  // after the price appeared, is taken.
  for (; !clicked(); ++inVain) stage.Run(0.5);
  EXPECT_EQ(inVain, 5);

  // Of one cross after another each is meant, once it has been seen.
  for (Object* cross : {&offer, &price}) cross->Add<WayOut>();
  stage.Run(0.6);
  EXPECT_TRUE(clicked());
  price.SetActive(false);
  EXPECT_FALSE(clicked()) << "a double tap belongs to the first";
  stage.Run(0.2);
  EXPECT_TRUE(clicked());
}

TEST(PointerTest, ASliverOfAButtonComesToLightWithWhatItLiesOn) {
  Stage stage;
  Object& shelf = Stage::Plated("Shelf", stage.root, {1000, 400});
  Stage::Plated("Price", shelf, {400, 6}).Add<Clicks>();
  Object& celebration = Stage::Plated("Celebration", stage.root, {1080, 2160});
  celebration.Add<Clicks>();
  stage.Run(1);
  const auto tap = [&] {
    // Drops what was told before, so that the result holds this tap alone.
    Told();
    stage.finger.PressAtOnce({540, 1080});
    stage.finger.Release();
    return Told();
  };
  EXPECT_THAT(tap(), testing::Contains("Celebration click"));
  celebration.SetActive(false);
  // Only the price's click is ruled out here. The strip is 6 units high, and 0.3 s after the cover
  // has gone it must not yet take a tap; a second later it does.
  stage.Run(0.3);
  EXPECT_THAT(tap(), testing::Not(testing::Contains("Price click")));
  stage.Run(1);
  EXPECT_THAT(tap(), testing::Contains("Price click"));
}

TEST(PointerTest, BothThumbsSlipAsTheyTapOn) {
  Stage stage;
  const Vec2 left{-300, 0}, right{300, 0}, slip{50, 40};
  Stage::Plated("Price", stage.root, {1000, 400}).Add<Clicks>();
  Object& celebration = Stage::Plated("Celebration", stage.root, {1080, 2160});
  celebration.Add<Clicks>();
  stage.Run(1);
  const auto clicks = [&](std::string_view name, std::initializer_list<Vec2> places) {
    Told();
    for (const Vec2 place : places) {
      // The wait comes before each tap, so it adds to any pause the caller has made.
      stage.Run(0.2);
      stage.finger.PressAtOnce(Vec2{540, 1080} + place);
      stage.finger.Release();
    }
    return std::ranges::count(Told(), std::string(name) + " click");
  };
  EXPECT_EQ(clicks("Celebration", {left, right}), 2);
  celebration.SetActive(false);
  // The thumbs land up to 50 by 40 pixels from where they tapped before and must still be known as
  // the same two.
  EXPECT_EQ(clicks("Price", {left + slip, right - slip, left, right}), 0);
  // Together with the 0.2 s inside clicks this makes a pause of 0.6 s.
  stage.Run(0.4);
  EXPECT_EQ(clicks("Price", {left}), 1) << "they have rested";

  celebration.SetActive(true);
  stage.Run(1);
  // The same with thumbs just 148 pixels apart, each of which then slips by 13.
  const Vec2 one{-74, 0}, beside{74, 0}, closer{13, 0};
  EXPECT_EQ(clicks("Celebration", {one, beside}), 2);
  celebration.SetActive(false);
  EXPECT_EQ(clicks("Price", {one + closer, beside + closer, one}), 0);
  stage.Run(1);

  // Whoever knows his way taps one thing after another as soon as he sees them.
  const Vec2 next{100, 0}, keys{0, 600};
  for (const Vec2 place : {keys - next, keys, keys + next}) {
    Stage::Plated("Key", stage.root, {90, 90}, place).Add<Clicks>();
  }
  // The keys have been there for 0.3 s at the first tap. No series on something else is going on
  // around them, so all four taps count, even those 100 pixels apart and the one that comes back
  // to the first key.
  stage.Run(0.1);
  EXPECT_EQ(clicks("Key", {keys, keys + next, keys, keys - next}), 4);
}

TEST(PointerTest, APriceIsPaidByWhoHasPausedToReadIt) {
  Stage stage;
  Object& price = Stage::Plated("Price", stage.root, {1000, 400});
  price.Add<Clicks>();
  price.Add<Spends>();
  Object& celebration = Stage::Plated("Celebration", stage.root, {1080, 2160});
  celebration.Add<Clicks>();
  struct Tap {
    Seconds wait;
    float aside = 0;
  };
  const auto payments = [&](std::initializer_list<Tap> taps) {
    for (const Tap& tap : taps) {
      stage.Run(tap.wait);
      stage.finger.PressAtOnce({540 + tap.aside, 1080});
      stage.finger.Release();
    }
    return std::ranges::count(Told(), "Price click");
  };
  // Sets the scene for a price that turns up under a tapping thumb: the celebration covers it, is
  // tapped in the middle and goes away. The inner call to payments also empties the story, so the
  // count covers the given taps only.
  const auto paymentsAfterwards = [&](std::initializer_list<Tap> taps) {
    celebration.SetActive(true);
    payments({{1}});
    celebration.SetActive(false);
    return payments(taps);
  };
  // The first tap after the celebration needs a longer pause than 0.35 s, even 300 pixels away
  // from the last one; 0.5 s is enough.
  EXPECT_EQ(paymentsAfterwards({{0.35, 300}}), 0);
  EXPECT_EQ(paymentsAfterwards({{0.5, 300}}), 1);
  EXPECT_EQ(paymentsAfterwards({{0.38, 82}, {0.45, 82}}), 1) << "he was a little early";
  EXPECT_EQ(paymentsAfterwards({{0.35, 70}, {0.35}, {0.35, 80}, {0.35, 5}}), 0) << "he drums";
  EXPECT_EQ(paymentsAfterwards({{0.35, 300}, {0.35}, {0.35, 300}, {0.35}}), 0) << "with both";
  // Here even 0.5 s doesn't help, because the taps keep that beat and none of them stands out as a
  // pause.
  EXPECT_EQ(paymentsAfterwards({{0.5}, {0.5, 150}, {0.5}, {0.5}, {0.5, 150}}), 0) << "slowly";
  // The full second before the first tap is a pause. Once that has paid, the quick ones after it
  // count too.
  EXPECT_EQ(payments({{1}, {0.3, 300}, {0.3}}), 3) << "he knows it";
  price.SetActive(false);
  stage.Run(1);
  price.SetActive(true);
  EXPECT_EQ(payments({{0.3}, {0.3}}), 1) << "a little early, and at once again";
  celebration.SetActive(true);
  payments({{1, 400}});
  celebration.SetActive(false);
  EXPECT_EQ(payments({{0.35}, {0.35}}), 1) << "the same, after a tap elsewhere";
  EXPECT_EQ(payments({{1}}), 1);
  // Takes back what the payments before have earned: quick taps are refused again, as on a price
  // never seen.
  Pointers::Of(stage.world).LetGoOf(price);
  EXPECT_EQ(payments({{0.35, 75}, {0.35}, {0.35, 75}, {0.35}}), 0) << "it costs more now";
  price.SetActive(false);
  stage.Run(1);
  price.SetActive(true);
  EXPECT_EQ(payments({{0.3, 300}, {0.2}, {0.3, 300}}), 0) << "too early, with both thumbs";
}

TEST(PointerTest, WhatHasWokenTakesAtMostTheSecondTapOfASeries) {
  Stage stage;
  Object& button = Stage::Plated("Button", stage.root, {200, 200});
  button.Add<Clicks>();
  stage.Run(2);
  // The taps of the first list go to the button before HasWoken is called, those of the second
  // after it. The first ones are real clicks too, so Told throws them away before the count
  // starts.
  const auto clicks = [&](std::initializer_list<Seconds> asleep,
                          std::initializer_list<Seconds> awake) {
    const auto tap = [&](Seconds wait) {
      stage.Run(wait);
      stage.finger.PressAtOnce({540, 1080});
      stage.finger.Release();
    };
    for (const Seconds wait : asleep) tap(wait);
    Pointers::Of(stage.world).HasWoken(button);
    Told();
    for (const Seconds wait : awake) tap(wait);
    return std::ranges::count(Told(), "Button click");
  };
  EXPECT_EQ(clicks({}, {0.25}), 1) << "he has waited for it";
  EXPECT_EQ(clicks({1}, {0.4}), 1) << "he was a little early";
  // With two taps before the waking, the next would be the third of its series and is refused;
  // with one before, it was the second and counted. A pause of 0.7 s starts afresh, as the last
  // case shows.
  EXPECT_EQ(clicks({1, 0.4}, {0.4}), 0);
  EXPECT_EQ(clicks({1}, {0.1, 0.4, 0.4}), 0);
  EXPECT_EQ(clicks({1, 0.4}, {0.4, 0.7}), 1) << "he has rested";
}

TEST(PointerTest, WhatIsHardToSeeIsStillSeen) {
  Stage stage;
  // In a corner, half cut, breathing, or of the smallest size.
  Object& list = Stage::Box("List", stage.root, {600, 600});
  list.Add<ClipArea>();
  // Reaches from 250 to 550 above the middle of an area that ends at 300, so a strip of 50 is left
  // to see. The tap at 280 below falls into it.
  Stage::Plated("Cut", list, {300, 300}, {0, 400}).Add<Clicks>();
  // 494 + 46 is 540 and 1034 + 46 is 1080, so the button fits right into the corner of the screen.
  Stage::Plated("Corner", stage.root, {92, 92}, {494, 1034}).Add<Clicks>();
  Object& breathing = Stage::Plated("Breathing", stage.root, {92, 92}, {-400, 700});
  breathing.Add<Clicks>();
  // Half a second of changing size, none of which may make the button count as new again.
  for (int i = 0; i < 30; ++i) {
    breathing.GetRect().SetScale(0.9f + 0.1f * float(i % 3));
    stage.Frame();
  }
  for (const char* name : {"Corner", "Breathing"}) {
    stage.finger.PressAtOnce(stage.finger.Pixel(name));
    stage.finger.Release();
    // Down, up and click.
    EXPECT_EQ(Told().size(), 3) << name;
  }
  stage.finger.PressAtOnce({540, 1080 + 280});
  stage.finger.Release();
  EXPECT_EQ(Told().size(), 3);
}

TEST(PointerTest, WhatIsInFrontAndTakesTouches) {
  Stage stage;
  Object& back = Stage::Plated("Back", stage.root, {400, 400});
  Object& window = Stage::Box("Window", stage.root, {100, 100});
  Object& front = Stage::Plated("Front", window, {400, 400});
  const Vec2 middle{540, 1080}, edge{540 + 150, 1080};
  // The names of what is hit, the foremost first.
  const auto under = [&](Vec2 pixel) {
    std::string names;
    for (Object* object : Pointers::Of(stage.world).ObjectsAt(stage.world, pixel)) {
      names += object->Name() + " ";
    }
    return names;
  };
  EXPECT_EQ(under(middle), "Front Back ");
  EXPECT_EQ(under({540 + 201, 1080}), "");

  // The window is 100 wide and now clips the front plate, so 150 from the middle just the back one
  // is left.
  window.Add<ClipArea>();
  EXPECT_EQ(under(edge), "Back ");

  // Raised above all, it is whole, but it needs a receiver of its own.
  auto& raised = back.Add<UiRoot>();
  raised.SetOverrideSorting(true);
  raised.SetOrder(2);
  EXPECT_EQ(under(middle), "Front ");
  back.Add<TouchReceiver>();
  EXPECT_EQ(under(middle), "Back Front ");
  raised.SetEnabled(false);
  EXPECT_EQ(under(middle), "Front ");
  raised.Destroy();
  stage.Frame();
  EXPECT_EQ(under(middle), "Front Back ");

  auto& group = window.Add<GroupFade>();
  // Neither being invisible nor being switched off lets touches through; only SetBlocksTouches
  // does.
  group.SetAlpha(0);
  group.SetInteractable(false);
  EXPECT_EQ(under(middle), "Front Back ");
  group.SetBlocksTouches(false);
  EXPECT_EQ(under(middle), "Back ");
  group.SetBlocksTouches(true);
  front.GetRect().SetScale(0);
  EXPECT_EQ(under(middle), "Back ");
  front.GetRect().SetScale(1);
  front.Get<Plate>()->SetBlocksTouches(false);
  EXPECT_EQ(under(middle), "Back ");
}

TEST(PointerTest, SeveralFingers) {
  Stage stage;
  Stage::Plated("Left", stage.root, {100, 100}, {-200, 0}).Add<Clicks>();
  Stage::Plated("Right", stage.root, {100, 100}, {200, 0}).Add<Clicks>();
  // Needs another id than stage.finger, or both would be taken for one finger.
  Finger other(stage.world, 1);
  for (bool multiTouch : {true, false}) {
    Pointers::Of(stage.world).SetMultiTouch(multiTouch);
    stage.finger.Press("Left");
    other.Tap("Right");
    stage.finger.Release();
    // Without multi-touch the second finger goes unheard from its press to its release, and the
    // first one still gets its click.
    EXPECT_EQ(Told(), multiTouch ? (Story{"Left down", "Right down", "Right up", "Right click",
                                          "Left up", "Left click"})
                                 : (Story{"Left down", "Left up", "Left click"}));
  }
}

TEST(ButtonTest, ShowsItsStateAndClicksOnlyWhenItResponds) {
  Stage stage;
  Object& group = Stage::Box("Group", stage.root, {500, 500});
  auto& fade = group.Add<GroupFade>();
  Object& object = Stage::Plated("Play", group, {300, 150});
  auto& button = object.Add<Button>();
  int clicks = 0;
  button.clicked.Add(&button, [&] { ++clicks; });

  stage.finger.Press("Play");
  EXPECT_EQ(button.GetState(), Control::State::Pressed);
  stage.finger.Release();
  EXPECT_EQ(button.GetState(), Control::State::Normal);
  EXPECT_EQ(clicks, 1);

  fade.SetInteractable(false);
  // The group turns the button off without touching the button's own setting, so the state and
  // IsInteractable differ here.
  EXPECT_EQ(button.GetState(), Control::State::Off);
  EXPECT_TRUE(button.IsInteractable());
  // Tap fails the test if the button can't be reached, so this also shows that a button that is
  // off still catches the touch.
  stage.finger.Tap("Play");
  fade.SetInteractable(true);
  button.SetInteractable(false);
  stage.finger.Tap("Play");
  EXPECT_EQ(clicks, 1);
  button.SetInteractable(true);
  EXPECT_EQ(button.GetState(), Control::State::Normal);
}
}  // namespace
