/*
 * Holds the server's game modes and carousel messages and looks up either by game mode. Two
 * startup requests bring them, and each response stores its own part and calls `ExecuteLoad`, so
 * one part can be there while the other is still empty.
 */
#include "data/game/GameModeDatabaseService.h"

#include "engine/reflect/Json.h"

REGISTER_DATABASE_SERVICE(GameModeDatabaseService);

void GameModeDatabaseService::Initialize() {
  Listen(&GameModeDatabaseService::OnModes);
  Listen(&GameModeDatabaseService::OnCarousel);
}

std::vector<AnyCommand> GameModeDatabaseService::GetStartupCommands() {
  return {MatchGameModesRequest{}, CarouselInfoRequest{}};
}

void GameModeDatabaseService::OnModes(const MatchGameModesResponse& response) {
  Receive(_modes, response.GameModeDb);
  ExecuteLoad();
}

void GameModeDatabaseService::OnCarousel(const CarouselInfoResponse& response) {
  Receive(_carouselMessages, response.Messages);
  ExecuteLoad(CarouselInfoUpdated{});
}

std::string GameModeDatabaseService::Contents() const {
  return ToJson(_modes) + ToJson(_carouselMessages);
}

GameModeDbRecord GameModeDatabaseService::GetRecord(GameMode mode) const {
  // A default record stands both for modes that haven't arrived and for one that isn't among them.
  if (!_modes) return {};
  const auto found = std::ranges::find(_modes->game_modes, mode, &GameModeDbRecord::id);
  return found == _modes->game_modes.end() ? GameModeDbRecord() : *found;
}

CarouselMessage GameModeDatabaseService::GetCarouselMessage(GameMode mode) const {
  // `value_or` gives a copy that lives as long as the loop, so the message has to be returned by
  // value.
  for (const CarouselMessage& message : _carouselMessages.value_or(Carousel())) {
    if (message.GameData.GameMode == mode) return message;
  }
  return {};
}

void GameModeDatabaseService::Unload() {
  _modes.reset();
  _carouselMessages.reset();
  DatabaseService::Unload();
}
