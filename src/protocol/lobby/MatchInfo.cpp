/*
 * Describes the stored fields of a match summary. The two methods computed from `names` are left
 * out.
 */
#include "protocol/lobby/MatchInfo.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(MatchInfo, (),
                      (id, names, ProIds, scores, spectator_count, map_name, DisplayName, GameType,
                       GameMode, Ranked, ScenarioId))
REGISTER_RECORD(MatchInfo);
