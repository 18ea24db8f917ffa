// Looking for faults that no story leads to.

#include "engine/Random.h"
#include "engine/debug/DebugPanel.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Sight.h"
#include "tests/harness/TemplateCheck.h"

namespace harness {
namespace {
const Verb check("check templates", "[PATTERN]", "all, or those like Shop/*, have no fault",
                 [](Flow& flow, Step& step) {
                   const std::string pattern = step.AtEnd() ? "*" : step.Word();
                   std::vector<std::string> keys = AllTemplateKeys();
                   std::erase_if(keys, [&](const auto& key) { return !Matches(key, pattern); });
                   if (keys.empty()) throw Failure("no template has such a key");
                   const std::vector<std::string> faults = CheckTemplates(flow.GetGame(), keys);
                   if (!faults.empty()) throw Failure(fmt::format("{}", fmt::join(faults, "\n")));
                 });

/// Touches whatever there is, in no sensible order and mostly without waiting for it.
class Monkey {
 public:
  Monkey(Game& game, int seed) : _game(game), _phone(game.InHand()), _chance(uint64_t(seed)) {
    // The client logs these as errors, though a plain tap leads to them.
    game.AllowError("Starting a match via carousel");         // a page without a web address
    game.AllowError("the account has one of this provider");  // linking a second time
  }

  void Touch() {
    const int kind = _chance.Int(0, 20);
    if (kind == 0) {
      _phone.Do(KeyPress{.key = KeyPress::Key::Escape});
    } else if (kind == 1) {
      _phone.Type("<b>é%{0}");
    } else if (kind < 6) {
      _phone.Press(kind < 4 ? AnyPixel() : AnyControl());
      _phone.MoveTo(AnyPixel(), _chance.Float(0.05f, 0.4f));
      _phone.Release();
    } else {
      const Vec2 pixel = kind < 8 ? AnyPixel() : AnyControl();
      Tap(pixel, kind == 8 ? 0.8 : 0);
      if (kind == 9) Tap(pixel);
    }
    _game.Play(_chance.Int(0, 4) == 0 ? 1 : _chance.Float(0, 0.2f));
  }

  /// As a player would who is lost: by what looks like a way out, else by anything.
  void GoHome() {
    constexpr int kMostTries = 300;
    for (int tries = 0; tries < kMostTries; ++tries) {
      _game.Play(0.7);
      const Sight sight(_phone.GetWorld());
      if (const auto home = sight.Reach("HomeTab").pixel) return Tap(*home);
      std::vector<Vec2> exits;
      for (const char* name :
           {"*Close*", "Back*", "OK", "Cancel", "Continue", "Skip", "Retry", "Yes", "Pause*",
            "Resign", "Leave*", "Exit*", "Main Menu", "PlayAsGuest"}) {
        if (const auto pixel = sight.Reach(name).pixel) exits.push_back(*pixel);
      }
      const bool takesExit = !exits.empty() && _chance.Int(0, 4) > 0;
      Tap(takesExit ? exits[size_t(_chance.Int(0, int(exits.size())))] : AnyControl());
    }
    _game.Fail("the monkey finds no way back to the dashboard");
  }

 private:
  void Tap(Vec2 pixel, Seconds length = 0) {
    _phone.Press(pixel);
    _game.Play(length);
    _phone.Release();
    // The sheet for a bug report would take all further touches, and the monkey can't see it.
    DebugPanel::Of(_phone.GetWorld()).Close();
  }
  Vec2 AnyPixel() {
    return {_chance.Float(0, _game.options.size.x - 1), _chance.Float(0, _game.options.size.y - 1)};
  }
  Vec2 AnyControl() {
    const auto controls = Sight(_phone.GetWorld()).Controls();
    if (controls.empty()) return AnyPixel();
    const auto& [object, pixel] = controls[size_t(_chance.Int(0, int(controls.size())))];
    LogInfo("the monkey touches {}", PathOf(*object));
    return pixel;
  }

  Game& _game;
  Phone& _phone;
  Random _chance;
};

const Verb monkey("monkey", "TOUCHES [seed NUMBER]",
                  "at random; then the dashboard must be reachable", [](Flow& flow, Step& step) {
                    const int touches = step.Integer();
                    // A tap on a page of the carousel that has no link is logged as an error.
                    flow.GetGame().AllowError("via carousel has been deprecated");
                    Monkey monkey(flow.GetGame(), step.Accept("seed") ? step.Integer() : 1);
                    for (int i = 0; i < touches; ++i) monkey.Touch();
                    monkey.GoHome();
                  });
}  // namespace
}  // namespace harness
