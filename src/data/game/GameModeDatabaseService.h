#pragma once

#include <optional>
#include <vector>

#include "data/DatabaseService.h"
#include "protocol/lobby/GameModeDbRecord.h"
#include "protocol/menu/Carousel.h"

/// The carousel has other pages.
struct CarouselInfoUpdated {};

/// The game modes, as players see them, and what the dashboard's carousel says about them.
class GameModeDatabaseService : public DatabaseService {
 public:
  using Carousel = std::vector<CarouselMessage>;

  void Initialize() override;

  /// One of mode `None` when there is no such mode.
  GameModeDbRecord GetRecord(GameMode mode) const;
  /// None until the server has sent them.
  const std::optional<Carousel>& CarouselMessages() const { return _carouselMessages; }
  /// What is said of a mode today; empty when nothing is.
  CarouselMessage GetCarouselMessage(GameMode mode) const;

  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override { return _modes && _carouselMessages; }
  void Unload() override;

 private:
  std::string Contents() const override;
  void OnModes(const MatchGameModesResponse& response);
  void OnCarousel(const CarouselInfoResponse& response);

  std::optional<GameModeDatabase> _modes;
  std::optional<Carousel> _carouselMessages;
};
