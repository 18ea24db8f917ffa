#pragma once

#include <cstdint>
#include <string>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

/// A pro fills the screen: a superpower is played.
struct ProfessionalSplashMomentCommand : ICommand {
  std::string resource_name;  ///< the picture's asset key
  PlayerId player_id = PlayerId::P0;
  std::string title;
  std::string description;
  int32_t card_id = 0;
};

enum class ProfessionalEmoteType : int32_t {
  None,
  Neutral,
  Positive,
  Negative,
  Superpower,
  Win,
  Lose,
  Thinking,
  Tap_1,
};

/// The face that a pro makes.
struct ProfessionalEmoteCommand : ICommand {
  ProfessionalEmoteType emote = ProfessionalEmoteType::None;
  PlayerId player_id = PlayerId::P0;
  std::string title;
  std::string description;
  int32_t card_id = 0;
};
