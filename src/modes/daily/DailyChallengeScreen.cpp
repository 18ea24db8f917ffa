#include "modes/daily/DailyChallengeScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(DailyChallengeScreen);

void DailyChallengeScreen::NetworkInjectData(const CarouselMessage&, const RewardEntry&,
                                             const std::string&) {}

void DailyChallengeScreen::Open() {}
