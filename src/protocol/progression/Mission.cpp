/*
 * Describes and registers the mission records, reads a card's id out of a mission's group and
 * orders missions for display.
 */
#include "protocol/progression/Mission.h"

#include <charconv>

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(MissionMetadata, (), (GroupName, GroupAssetKey))
BOOST_DESCRIBE_STRUCT(Mission, (),
                      (GameDataId, Name, Description, Group, Rewards, Goal, Metadata, PlayerDataId,
                       Progress, Claimed, Expiration))
BOOST_DESCRIBE_STRUCT(EventMission, (),
                      (GameDataId, Name, Description, Start, End, Rewards, Goal, Progress, Claimed))
REGISTER_RECORD(MissionMetadata);
REGISTER_RECORD(Mission);
REGISTER_RECORD(EventMission);

int32_t Mission::GetCardId() const {
  constexpr std::string_view kOfCard = "Card_";
  if (!Group.starts_with(kOfCard)) return 0;
  int32_t id = 0;
  const char* end = Group.data() + Group.size();
  const auto [last, error] = std::from_chars(Group.data() + kOfCard.size(), end, id);
  // The whole rest must be a number: "Card_103" gives 103, while "Card_", "Card_12x" and a number
  // too large for the type give 0.
  return error == std::errc() && last == end && id > 0 ? id : 0;
}

int Mission::CompareTo(const Mission& other) const {
  // Widened to 64 bits so that the subtraction can't overflow; progress beyond the goal counts as
  // nothing left.
  const int64_t left = std::max<int64_t>(int64_t(Goal) - Progress, 0);
  const int64_t othersLeft = std::max<int64_t>(int64_t(other.Goal) - other.Progress, 0);
  if ((left == 0) != (othersLeft == 0)) return left == 0 ? -1 : 1;
  if ((Group == GroupDaily) != (other.Group == GroupDaily)) return Group == GroupDaily ? -1 : 1;
  const float part = float(left) / float(Goal), othersPart = float(othersLeft) / float(other.Goal);
  // Here both are finished or neither is. A finished mission with a goal of 0 makes the part 0 /
  // 0, which the test of `left` keeps out. Otherwise 2 left of 10 goes before 1 of 4; at equal
  // parts, 1 of 5 goes before 2 of 10.
  if (part != othersPart && left != 0) return part < othersPart ? -1 : 1;
  return left < othersLeft ? -1 : left > othersLeft;
}
