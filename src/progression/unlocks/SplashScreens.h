#pragma once

#include "core/ServiceLocator.h"
#include "engine/scene/Component.h"

struct CardPurchased;

/// Celebrates a card that has become the player's: when he has activated one, in its turn, and for
/// those who give him one.
class SplashScreens : public Component, public IContainerService {
 public:
  /// Runs until he has closed it, or it is gone otherwise.
  TaskHandle ShowCardActivation(uint32_t cardId) { return Run(CardActivation(cardId)); }

  void Initialize() override;

 private:
  void OnCardPurchased(const CardPurchased& event);
  Task CardActivation(uint32_t cardId);
};
