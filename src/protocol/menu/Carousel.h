#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/progression/Reward.h"

/// A game that can be started from a page of the dashboard's carousel.
struct CarouselGameData {
  ::GameMode GameMode = ::GameMode::None;
  int32_t ScenarioId = 0;
  int32_t TeamBuilderDeckId = 0;
  ::Reward Reward;
};

/// One page of the carousel.
struct CarouselMessage {
  std::string Header;
  std::string Title;
  std::string Body;
  std::string Footer;
  std::string URL;
  std::string AssetKeyArt;
  CarouselGameData GameData;
};

struct CarouselInfoRequest : ICommand {};
struct CarouselInfoResponse : IImmediateCommand {
  std::optional<std::vector<CarouselMessage>> Messages;
};
