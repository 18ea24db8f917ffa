/*
 * Lists for Boost.Describe the fields of the journey's map, its challenges, the player's progress
 * and the messages that carry them, and registers each as a record. `GetJourneyDataResponse`
 * brings the parts together, and the parts refer to one another by id rather than by pointer.
 */
#include "protocol/progression/Journey.h"

#include "engine/reflect/Register.h"

// Only stored fields belong in these lists. What `JourneyNode` works out, such as `HasCutscene`,
// follows from `CutsceneId` and is left out.
BOOST_DESCRIBE_STRUCT(JourneyDistrict, (), (Id, Class, BackgroundAssetKey))
BOOST_DESCRIBE_STRUCT(JourneyLocation, (),
                      (Id, DistrictId, Order, Name, BackgroundAssetKey,
                       ResearchRoadBackgroundAssetKey))
BOOST_DESCRIBE_STRUCT(JourneyNodeData, (),
                      (CharacterAssetKey, BackgroundAssetKey, Title, Description, Hint, Type))
BOOST_DESCRIBE_STRUCT(JourneyNode, (), (Id, Location, Order, ScenarioId, Data, CutsceneId, Rewards))
BOOST_DESCRIBE_STRUCT(PlayerJourneyNode, (), (Id, Complete, RewardEntries))
BOOST_DESCRIBE_STRUCT(GetJourneyDataRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetJourneyDataResponse, (IImmediateCommand),
                      (Districts, Locations, Nodes, PlayerNodes))
BOOST_DESCRIBE_STRUCT(RecordNodeCompletedRequest, (ICommand), (NodeId))
BOOST_DESCRIBE_STRUCT(RecordNodeCompletedResponse, (IImmediateCommand), ())
REGISTER_RECORD(JourneyDistrict);
REGISTER_RECORD(JourneyLocation);
REGISTER_RECORD(JourneyNodeData);
REGISTER_RECORD(JourneyNode);
REGISTER_RECORD(PlayerJourneyNode);
REGISTER_RECORD(GetJourneyDataRequest);
REGISTER_RECORD(GetJourneyDataResponse);
REGISTER_RECORD(RecordNodeCompletedRequest);
REGISTER_RECORD(RecordNodeCompletedResponse);
