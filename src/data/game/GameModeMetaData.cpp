/*
 * Looks up how a mode presents itself in a small fixed table. The table is built on the first call
 * and lasts as long as the program, so callers may keep the returned reference.
 */
#include "data/game/GameModeMetaData.h"

const GameModeMetaData& GameModeMetaData::Get(GameType gameType) {
  static const GameModeMetaData none;
  static const GameModeMetaData known[] = {
      {GameType::TeamBuilder, "game.mode.teamBuilder", "GameModeLogos/TeamBuilderLogo", true,
       "Draft a 10-card deck and do battle in this dynamic PvP mode! What will your deck look "
       "like? Only one way to find out!"},
      {GameType::DailyChallenge, "game.mode.dailyChallenge", "GameModeLogos/DailyChallengeLogo",
       false,
       "<b>Congrats Researcher!</b> You've been invited to test a unique, challenging scenario "
       "<b>each day!</b> Ready to try something new? Head to the Events tab!"},
      {GameType::CentralCircuit, "game.mode.centralCircuit", "GameModeLogos/CentralCircuit", false,
       "Woah, looks like you’ve made the cut to ride <b>Vazaviz Ariruvo!</b> Head to the events "
       "tab to see if you can battle your way to the Stadium. Oh, and mind the gap!"},
      {GameType::DivudaRun, "game.mode.divudaRun", "", false, ""},
      {GameType::PvpChallenge, "game.mode.pvpChallenge", "GameModeLogos/PvPLogo", true,
       "Amazing work! Your new research level grants you access to the <b>Turbo Draft "
       "Challenge!</b> Draft a 10 card deck in this sped up PvP mode. Head to the Events tab to "
       "try it out!"},
  };
  for (const GameModeMetaData& each : known) {
    if (each.Key == gameType) return each;
  }
  // Modes without a row share this blank entry, whose strings are empty and whose IsPVP is false.
  // Test DisplayName to recognize it: DivudaRun has a row, yet its logo and description are empty
  // as well.
  return none;
}
