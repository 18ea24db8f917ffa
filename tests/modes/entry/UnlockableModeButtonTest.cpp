/*
 * Checks in a whole running game that a mode's button plays its unlock effect when the player can
 * really see it, neither on another page nor under a popup.
 */
#include <gtest/gtest.h>

#include "core/ShowPopup.h"
#include "modes/entry/UnlockableModeButton.h"
#include "tests/harness/Game.h"
#include "tests/harness/Phone.h"

namespace {
TEST(UnlockableModeButton, SparklesWhenThePlayerFirstSeesItOpen) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  Object& scene = phone.See("HomeTab").Root();
  const auto sparkles = [&](std::string_view button) {
    return scene.FindByName(button)->FindByName("UnlockParticles")->IsActive();
  };
  game.WaitFor("the home page's mode", [&] { return sparkles("TeamBuilder"); });
  // Gives the effect time to start wrongly, since a check made at once would prove little.
  game.Play(2);
  EXPECT_FALSE(sparkles("DailyChallenge")) << "it is on another page";
  phone.Tap("EventsTab");
  // Covers the page before the effect is looked for; closing it is what lets the sparkles begin.
  ShowPopup(phone.See("EventsTab").GetRect(), "Events", {.ButtonTexts = {"Got it!"}});
  game.Play(2);
  EXPECT_FALSE(sparkles("DailyChallenge")) << "it lies below the page's hint";
  phone.Tap("Got it!");
  game.WaitFor("the events' mode", [&] { return sparkles("DailyChallenge"); });
}
}  // namespace
