/*
 * Describes and registers the PvP challenges and their commands, and answers two questions about
 * them: whether a reward waits to be claimed, and which challenge stands first. A challenge
 * carries both its rules and the player's status. The answers to entering and resetting, and the
 * one after a match, take their fields from PvpChallengeAnswer, so their own field lists are
 * empty.
 */
#include "protocol/modes/PvpChallenge.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(EntryCost, (), (Type, Amount))
BOOST_DESCRIBE_STRUCT(PvpChallengeMetadata, (),
                      (BannerKeyArt, ButtonKeyArt, Title, Subtitle, Description, EventSection))
BOOST_DESCRIBE_STRUCT(PvpChallengeStatus, (),
                      (ChallengeId, Wins, Losses, Completed, PaidToEnter, RewardEntries, Unlocked))
BOOST_DESCRIBE_STRUCT(PvpChallenge, (),
                      (Id, End, Wins, Losses, FreeEntries, EntryCost, Rewards, Metadata, Status))
BOOST_DESCRIBE_STRUCT(GetActivePvpChallengesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetActivePvpChallengesResponse, (IImmediateCommand), (Error, Challenges))
BOOST_DESCRIBE_STRUCT(PvpChallengeAnswer, (), (Error, ChallengeId, Status))
BOOST_DESCRIBE_STRUCT(EnterPvpChallengeRequest, (ICommand), (ChallengeId))
BOOST_DESCRIBE_STRUCT(EnterPvpChallengeResponse, (IImmediateCommand, PvpChallengeAnswer), ())
BOOST_DESCRIBE_STRUCT(ResetPvpChallengeRequest, (ICommand), (ChallengeId))
BOOST_DESCRIBE_STRUCT(ResetPvpChallengeResponse, (IImmediateCommand, PvpChallengeAnswer), ())
BOOST_DESCRIBE_STRUCT(RecordPvpChallengeProgressResponse, (IImmediateCommand, PvpChallengeAnswer),
                      ())
REGISTER_RECORD(EntryCost);
REGISTER_RECORD(PvpChallengeMetadata);
REGISTER_RECORD(PvpChallengeStatus);
REGISTER_RECORD(PvpChallenge);
REGISTER_RECORD(GetActivePvpChallengesRequest);
REGISTER_RECORD(GetActivePvpChallengesResponse);
REGISTER_RECORD(PvpChallengeAnswer);
REGISTER_RECORD(EnterPvpChallengeRequest);
REGISTER_RECORD(EnterPvpChallengeResponse);
REGISTER_RECORD(ResetPvpChallengeRequest);
REGISTER_RECORD(ResetPvpChallengeResponse);
REGISTER_RECORD(RecordPvpChallengeProgressResponse);

// True as soon as one entry is granted but not yet claimed; with no entries it is false.
bool PvpChallengeStatus::HasClaimableRewards() const {
  return std::ranges::any_of(RewardEntries, [](const auto& each) {
    return each.second.Granted() && !each.second.Claimed;
  });
}

// Unlocked challenges go before locked ones, and within each group the lower Id goes first. An
// unlocked 7 compared with a locked 3 gives -1, though 7 is the greater Id.
int PvpChallenge::CompareTo(const PvpChallenge& other) const {
  if (Status.Unlocked != other.Status.Unlocked) return Status.Unlocked ? -1 : 1;
  // Compares instead of subtracting, because the Ids are unsigned and 3 - 7 would wrap around.
  return Id == other.Id ? 0 : Id < other.Id ? -1 : 1;
}
