/*
 * Turns the command line into an Options struct, one argument after the other. Switches without a
 * value are dealt with first and go on to the next argument; the rest share one lookup of the
 * value that follows and one place that reports mistakes. The caller gets the options, or none
 * together with an exit code: 0 after the help text, 2 after a mistake.
 */
#include "app/Options.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {
constexpr const char* kHelp = R"(Tavo Divuda

  --seasoned           for ./play: a player who is weeks into the game, instead of a new one
  --dev                the same build, with counters and the debug panel
  --gallery            every control, text style and effect, instead of the game
  --scene KEY          any template, such as Screens/PopUp
  --player NAME        another player, with an account of their own; letters and digits
  --size WIDTHxHEIGHT  the window in pixels; a phone's screen has 1080x2160
  --insets TOPxBOTTOM  how much of it a notch and a home bar would cover, in pixels
  --picture FILE       saves the screen as a PNG and quits; with 1 if the template has faults
  --after SECONDS      when the picture is taken; 1 if left out
  --times              says how long the start takes, as far as the main menu, and quits
  --content PLACE      the folder or address of the content

Without a display: SDL_VIDEODRIVER=offscreen ./play --picture screen.png
)";
}  // namespace

std::optional<Options> Options::Parse(int argc, char** argv, int& exitCode) {
  Options options;
  exitCode = 0;
  for (int i = 1; i < argc; ++i) {
    const std::string_view option = argv[i];
    if (option == "--help") {
      std::fputs(kHelp, stdout);
      return {};
    }
    if (option == "--gallery") {
      options.scene = "Gallery/Gallery";
      continue;
    }
    if (option == "--dev") {
      options.development = true;
      continue;
    }
    if (option == "--seasoned") {
      options.seasoned = true;
      continue;
    }
    if (option == "--times") {
      options.times = true;
      continue;
    }
    // A word that begins with two dashes is the next option, not a value: in "--scene --dev" the
    // scene lacks one, and i stays where it is.
    const bool hasValue = i + 1 < argc && !std::string_view(argv[i + 1]).starts_with("--");
    const char* value = hasValue ? argv[++i] : nullptr;
    bool understood = value != nullptr;
    // Without a value nothing is compared, and understood stays false, so the report below is
    // reached.
    if (!value) {
    } else if (option == "--scene") {
      options.scene = value;
    } else if (option == "--player") {
      // It becomes the name of a folder.
      options.player = value;
      // An empty name needs its own test, as all_of holds for no letters at all. isalnum is
      // undefined for negative characters, hence the cast.
      understood = *value && std::ranges::all_of(options.player,
                                                 [](char c) { return std::isalnum(uint8_t(c)); });
    } else if (option == "--size") {
      understood = std::sscanf(value, "%fx%f", &options.size.x, &options.size.y) == 2 &&
                   options.size.x >= 1 && options.size.y >= 1;
      options.keepsSize = true;
    } else if (option == "--insets") {
      understood = std::sscanf(value, "%fx%f", &options.insets.x, &options.insets.y) == 2 &&
                   options.insets.x >= 0 && options.insets.y >= 0;
    } else if (option == "--picture") {
      options.picture = value;
    } else if (option == "--after") {
      understood = std::sscanf(value, "%lf", &options.pictureAfter) == 1;
    } else if (option == "--content") {
      options.content = value;
    } else {
      understood = false;
    }
    if (!understood) {
      // Once a value was taken, i points at it, and the option's name is one before.
      std::fprintf(stderr, "%s isn't understood here%s. --help lists the options.\n",
                   argv[value ? i - 1 : i], value ? "" : ", or lacks what has to follow it");
      exitCode = 2;
      return {};
    }
  }
  return options;
}
