/*
 * Describes how scores are set outright and how points fly. FlightAnimData is the shared part:
 * PlayCardActivationAnimationCommandV3 reaches it through its list of PlayerScoreData, while the
 * bank and absorb commands hold it directly.
 */
#include "protocol/match/Scores.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SetScoreToWinCommand, (ICommand), (ScoreToWin))
BOOST_DESCRIBE_STRUCT(SetPlayerScoreCommand, (ICommand), (player_id, value))
BOOST_DESCRIBE_STRUCT(SetSuperpowerIntervalsCommand, (ICommand), (superpower_thresholds))
BOOST_DESCRIBE_STRUCT(SetPlayerIsBlockedFromCollectingHeartsTodayCommand, (ICommand),
                      (player_id, value))
BOOST_DESCRIBE_STRUCT(FlightAnimData, (), (count, duration_total, duration_spawning_pct))
BOOST_DESCRIBE_STRUCT(PlayerScoreData, (), (player_id, original_score, flight_anim_data))
BOOST_DESCRIBE_STRUCT(PlayCardActivationAnimationCommandV3, (ICommand),
                      (card_id, player_score_data))
BOOST_DESCRIBE_STRUCT(AnimateChangeHeartsInBankAbilityCommand, (ICommand),
                      (player_id, original_score, card_id_causing, flight_anim_data))
BOOST_DESCRIBE_STRUCT(AnimateAbsorbAbilityCommand, (ICommand),
                      (card_id_affected, card_id_causing, flight_anim_data))
REGISTER_RECORD(SetScoreToWinCommand);
REGISTER_RECORD(SetPlayerScoreCommand);
REGISTER_RECORD(SetSuperpowerIntervalsCommand);
REGISTER_RECORD(SetPlayerIsBlockedFromCollectingHeartsTodayCommand);
// A field added to this record reaches all three animation commands, since they only name the
// member that holds it.
REGISTER_RECORD(FlightAnimData);
REGISTER_RECORD(PlayerScoreData);
REGISTER_RECORD(PlayCardActivationAnimationCommandV3);
REGISTER_RECORD(AnimateChangeHeartsInBankAbilityCommand);
// Absorbing carries no player and no score, only the two cards and the flight.
REGISTER_RECORD(AnimateAbsorbAbilityCommand);
