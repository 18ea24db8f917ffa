/*
 * Keeps small values in the device's preferences, under keys that carry the signed-in player's id
 * or, for global ones, the bare name. The header's typed templates end in the Read and Write
 * functions at the bottom, or in PrefsExtended for switches, and all of them use one store. That
 * store is flushed at log-out and on quitting. The memory cache is separate and never reaches it.
 */
#include "core/state/AppState.h"

#include "core/GameEventDispatcher.h"
#include "core/state/StateKeys.h"
#include "engine/device/Device.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/session/ConnectionEvents.h"

using namespace StateKeys;

namespace {
Preferences& Store() {
  return Device::Current().preferences;
}
}  // namespace

bool PrefsExtended::GetBool(std::string_view prefKey, bool defaultValue) {
  // Only 1 counts as true: a stored 2 reads as false even when the default is true.
  return Store().GetInt(prefKey, defaultValue ? 1 : 0) == 1;
}
void PrefsExtended::SetBool(std::string_view prefKey, bool newValue) {
  Store().SetInt(std::string(prefKey), newValue ? 1 : 0);
}

void AppState::Initialize() {
  Listen(&AppState::OnPlayerLogOut);
}
void AppState::Quitting() {
  Store().Flush();
}

std::string AppState::GetKeyForInstance(std::string_view key) {
  // The user is looked up at each call, so one name leads to another value after a change of
  // player: "ClientName" becomes "ClientName_42" for the id 42.
  const Identity::User user = Device::Current().identity->CurrentUser();
  return std::string(key) + "_" + (user ? user->id : "");
}

bool AppState::RemoveMemoryCacheVariable(std::string_view key) {
  auto found = _memoryCache.find(key);
  if (found == _memoryCache.end()) return false;
  _memoryCache.erase(found);
  return true;
}

void AppState::ResetTutorials() {
  SetStateVariable(kTutorialsEnabled, true);
  for (Key hint : kHintsShownAgain) SetStateVariable(hint, false);
  SetStateVariable(kTutorialDashboardRoutines, "");
}

void AppState::OnPlayerLogOut(const PlayerLogOut&) {
  // Written without a player's id, so that it is found whoever signs in next.
  SetGlobalStateVariable(kLoadIntoLoginScreen, true);
  // Nobody is signed in any more: the player's own values stay.
  SetStateVariable(kClientNameKey, "");
  SetStateVariable(kPracticeOptionsGameMode, GameMode::Constructed);
  SetStateVariable(kPracticeOptionsTimer, false);
  SetStateVariable(kPracticeOptionsPro, 3);
  SetStateVariable(kPracticeOptionsDifficulty, 0);
  // A phone that dies now must still ask him how to play.
  Store().Flush();
}

int32_t AppState::ReadInt(const std::string& key, int32_t otherwise) {
  return Store().GetInt(key, otherwise);
}
float AppState::ReadFloat(const std::string& key, float otherwise) {
  return Store().GetFloat(key, otherwise);
}
std::string AppState::ReadText(const std::string& key, const std::string& otherwise) {
  return Store().GetString(key, otherwise);
}
void AppState::WriteInt(const std::string& key, int32_t value) {
  Store().SetInt(key, value);
}
void AppState::WriteFloat(const std::string& key, float value) {
  Store().SetFloat(key, value);
}
void AppState::WriteText(const std::string& key, const std::string& value) {
  Store().SetString(key, value);
}
