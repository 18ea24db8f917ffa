#pragma once

class Component;
class DataSubject;
struct PlayerMilestone;

namespace DataSubjectExtensions {
/// Publishes a stop of the road: "Level", "Quota", "Achieved", "HasPro" and the pro that it brings;
/// "LocationColor" and "LocationAltColor" of the place that the road has reached there; and, if it
/// opens that place itself, "LocationName", "LocationAsset" and "LocationIcon".
void ParseMilestone(DataSubject& subject, const PlayerMilestone& record, const Component& context);
}  // namespace DataSubjectExtensions
