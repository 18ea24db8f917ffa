#pragma once

#include "engine/scene/Component.h"
#include "protocol/menu/Carousel.h"

/// Today's challenge, and how the player has done in those before.
class DailyChallengeScreen : public Component {
 public:
  void NetworkInjectData(const CarouselMessage& challenge, const RewardEntry& rewardEntry,
                         const std::string& buttonText);
  void Open();
  std::function<void()> actionClosed;

 private:
  BOOST_DESCRIBE_CLASS(DailyChallengeScreen, (Component), (), (), ())
};
