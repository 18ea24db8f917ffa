#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/motion/Ease.h"
#include "engine/reflect/Call.h"
#include "engine/reflect/Rest.h"

/// What has to hold: `"Ready"` (a trigger or a bool), `"!Ready"`, `"coins >= 3"`, or several,
/// `"Ready & coins > 0"`. Of a list, one is enough.
struct Condition {
  enum class Is { On, Off, Equal, Unequal, Less, AtMost, Greater, AtLeast };
  struct Term {
    std::string name;
    Is is = Is::On;
    int value = 0;
  };
  std::vector<std::vector<Term>> anyOf;
};

/// Where it goes on: `"Rest"`, or only if something holds: `{"Again": "!Skip", "Rest": "Skip"}`.
struct Ways {
  std::vector<std::pair<std::string, Condition>> ways;
};

/// A value at a time: `[0.3, 1.7, "OutBack"]`.
struct ClipKey {
  Seconds time = 0;
  PropertyValue value;
  /// How it comes here from the key before.
  Ease ease = Ease::OutQuad;
};

/// `[0.3, "CoinCounter.ShowNext"]`, or with an argument `[0.3, ["Sounds.Play", "Coin Gain"]]`.
struct ClipCall {
  Seconds time = 0;
  Call call;
};

/// One state of an animator, with the clip that plays in it.
///
///     "Pulse": { "on": "Pulse", "then": "Rest",
///                "scale": [[0.15, 1.7], [0.3, 1]], "@Icon.Image.color": [[0, "sun"], [0.3,
///                "white"]], "calls": [[0.15, "CoinCounter.Ding"]] }
struct AnimatorState {
  /// Entered from wherever the machine is. Only a trigger enters again what is playing already.
  Condition on;
  /// Left at once, and at the clip's end.
  Ways to;
  Ways then;
  bool loop = false;
  /// Longer than its last key or call: it waits.
  Seconds length = 0;
  std::vector<ClipCall> calls;
  /// Everything else is a field: of the object ("scale"), of its components ("Text.color"), or of a
  /// node below ("@Icon.scale").
  Rest<std::vector<ClipKey>> tracks;
};
