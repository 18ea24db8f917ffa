/*
 * Keeps the latest tips and show count; an answer without tips leaves the earlier ones in place.
 */
#include "data/game/GameTipsService.h"

REGISTER_DATABASE_SERVICE(GameTipsService);

void GameTipsService::OnTips(const GetGameTipsResponse& response) {
  if (!response.Tips) return;
  _tips = response.Tips;
  _showCount = response.ShowCount;
  ExecuteLoad();
}

void GameTipsService::Unload() {
  _tips.reset();
  DatabaseService::Unload();
}
