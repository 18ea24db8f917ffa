#include "data/game/GameTipsService.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(GameTip, (), (UserName, Text))
BOOST_DESCRIBE_STRUCT(GetGameTipsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetGameTipsResponse, (IImmediateCommand), (Tips, ShowCount))
REGISTER_RECORD(GameTip);
REGISTER_RECORD(GetGameTipsRequest);
REGISTER_RECORD(GetGameTipsResponse);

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
