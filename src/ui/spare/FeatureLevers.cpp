/*
 * Asks once for a feature and switches objects by the answer. The observer asks in Created and the
 * switch reads in Started; an element is on when its flag equals the lever.
 */
#include "ui/spare/FeatureLevers.h"

#include "data/game/FeatureService.h"
#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(LeveredUI, (), (Element, EnableIfLeverTrue))
REGISTER_RECORD(LeveredUI);
REGISTER_COMPONENT(FeatureLeverObserver);
REGISTER_COMPONENT(FeatureLeverUISwitch);

void FeatureLeverObserver::Created() {
  _isLeverEnabled = GetService<FeatureService>()->FeatureEnabled(_leverName);
}

void FeatureLeverUISwitch::Started() {
  const auto* lever = Get<FeatureLeverObserver>();
  if (!lever) return;
  for (const auto& [element, enableIfLeverTrue] : _leveredUIElements) {
    element->SetActive(enableIfLeverTrue == lever->IsLeverEnabled());
  }
}
