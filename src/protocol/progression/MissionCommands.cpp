/*
 * Describes and registers the messages that fetch, claim and refresh missions, first for a
 * player's own missions and then for those of events. The answers for a player's own missions
 * carry lists by group, while the event answers carry one flat list along with the event's texts.
 * Claims on both sides also bring the rewards, the claimed mission and an error text.
 */
#include "protocol/progression/MissionCommands.h"

#include "engine/reflect/Register.h"

// The first answer describes currency and cost of both refreshes. The answer to a refresh has just
// its own pair, so the other pair has to be kept from before.
BOOST_DESCRIBE_STRUCT(GetActiveMissionsRequest, (ICommand), (AssignNewMissions))
BOOST_DESCRIBE_STRUCT(GetActiveMissionsResponse, (IImmediateCommand),
                      (Missions, DailyRefreshCurrency, DailyRefreshCost, WeeklyRefreshCurrency,
                       WeeklyRefreshCost))
BOOST_DESCRIBE_STRUCT(ClaimMissionRequest, (ICommand), (MissionId))
BOOST_DESCRIBE_STRUCT(ClaimMissionResponse, (IImmediateCommand),
                      (RewardClaims, Mission, Missions, Error))
BOOST_DESCRIBE_STRUCT(RefreshDailyMissionsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(RefreshDailyMissionsResponse, (IImmediateCommand),
                      (Missions, DailyRefreshCurrency, DailyRefreshCost, Error))
BOOST_DESCRIBE_STRUCT(RefreshWeeklyMissionsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(RefreshWeeklyMissionsResponse, (IImmediateCommand),
                      (Missions, WeeklyRefreshCurrency, WeeklyRefreshCost, Error))
REGISTER_RECORD(GetActiveMissionsRequest);
REGISTER_RECORD(GetActiveMissionsResponse);
REGISTER_RECORD(ClaimMissionRequest);
REGISTER_RECORD(ClaimMissionResponse);
REGISTER_RECORD(RefreshDailyMissionsRequest);
REGISTER_RECORD(RefreshDailyMissionsResponse);
REGISTER_RECORD(RefreshWeeklyMissionsRequest);
REGISTER_RECORD(RefreshWeeklyMissionsResponse);

// The event answers name this struct as a second base instead of repeating its five fields. Code
// that walks them must therefore include inherited members, and a text added to this list reaches
// both answers.
BOOST_DESCRIBE_STRUCT(EventMissionTexts, (),
                      (Title, BannerAssetKey, BannerBackgroundAssetKey, ButtonAssetKey,
                       ButtonBackgroundAssetKey))
BOOST_DESCRIBE_STRUCT(GetActiveEventMissionsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetActiveEventMissionsResponse, (IImmediateCommand, EventMissionTexts),
                      (EventMissions))
BOOST_DESCRIBE_STRUCT(ClaimEventMissionRequest, (ICommand), (EventMissionId))
BOOST_DESCRIBE_STRUCT(ClaimEventMissionResponse, (IImmediateCommand, EventMissionTexts),
                      (RewardClaims, EventMission, EventMissions, Error))
REGISTER_RECORD(EventMissionTexts);
// The request has no fields, but is registered like the messages that carry data.
REGISTER_RECORD(GetActiveEventMissionsRequest);
REGISTER_RECORD(GetActiveEventMissionsResponse);
REGISTER_RECORD(ClaimEventMissionRequest);
REGISTER_RECORD(ClaimEventMissionResponse);
