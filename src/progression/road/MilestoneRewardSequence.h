#pragma once

#include "engine/scene/Component.h"
#include "protocol/progression/Milestone.h"

class GroupFade;
struct Reward;

/// Shows the player what the latest milestones have given him, screen after screen: backgrounds,
/// cutscenes, pros, modes, packs, pro decks, currencies, the researchers' gifts. What can't be
/// shown is passed over; what he couldn't see any more waits for the next time.
class MilestoneRewardSequence : public Component {
 public:
  /// Ends with the tutorial's checkpoint "MilestoneRewardsComplete".
  Task ShowMilestoneRewards();

 private:
  /// The road, as long as something is shown before it.
  void Darken(bool dark);
  /// Opens a screen over the backdrop, and waits until it has gone or couldn't be had.
  template <class Screen>
  Task Present(std::function<void(Screen&)> show);
  // What the player has seen leaves its list.
  template <class T>
  Task ShowEach(std::vector<T>& rewards, Task (MilestoneRewardSequence::*show)(T));
  Task ShowTogether(std::vector<Reward>& rewards);
  /// More may have come meanwhile; or none are left, like those of a player who has logged out.
  template <class T>
  void DropSeen(std::vector<T>& rewards, size_t count);

  Task ShowBackground(BackgroundReward background);
  Task ShowCutscene(uint32_t cutsceneId);
  Task ShowPro(int32_t proId);
  Task ShowGameMode(GameType type);
  Task ShowActivation(uint32_t cardId);
  Task OpenPack(ResearchPack pack);
  Task ShowProDeck(uint32_t deckId);
  Task ShowResearcherReward(ResearcherReward reward);

  Ref<GroupFade> _rewardsBackground;

  BOOST_DESCRIBE_CLASS(MilestoneRewardSequence, (Component), (), (), (_rewardsBackground))
};
