/*
 * Describes and registers a match's rule numbers and its descriptive texts, each with the command
 * that brings them. The rules are a record of their own inside `MatchSettingsCommand`, while the
 * texts are fields of the command itself.
 */
#include "protocol/match/MatchSettings.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(MatchSettings, (),
                      (TavosToWin, StartingCurrency, MaxCurrency, MaxCurrencyKeptBetweenRounds,
                       IncomeIncreasePerRound, MaxIncomePerRound, SuperpowerHeartThresholds,
                       MinRoundToRecordWinLoss, PenthouseHealthBonus, PostGameCleanupDelaySeconds,
                       NumOfCardsToDraft))
BOOST_DESCRIBE_STRUCT(MatchSettingsCommand, (ICommand), (Settings))
BOOST_DESCRIBE_STRUCT(MatchMetaDataCommand, (ICommand),
                      (Title, Description, Hint, HostAsset, Reward, JourneyNodeId))
REGISTER_RECORD(MatchSettings);
REGISTER_RECORD(MatchSettingsCommand);
REGISTER_RECORD(MatchMetaDataCommand);
