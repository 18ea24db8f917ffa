/*
 * Draws two small marks of the road, a reward amount that can be collected and a quota with its
 * tick, from values that the caller passes in and that are not stored here.
 */
#include "progression/road/RoadMarks.h"

#include "engine/device/Format.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "protocol/shop/Currency.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(DiscoveryRoadTavoReward);
REGISTER_COMPONENT(DiscoveryRoadThreshold);

void DiscoveryRoadTavoReward::SetAmount(int32_t amount) {
  _amountText->SetText(TextAutoStyler::FormatCost(Format::Number(amount, "N0"), Currency::Tavo));
}

// Sets every part in both states, so a mark can be switched back and forth without keeping traces
// of the other state.
void DiscoveryRoadTavoReward::SetCollected(bool collected) {
  const auto grey = [](float light) { return Color{light, light, light, 1}; };
  _rewardImage->SetColor(grey(collected ? 0 : 0.8f));
  _bonusBanner->SetColor(grey(collected ? 0 : 1));
  _checkMark->SetActive(collected);
  _backing->SetColor(collected ? grey(0.5f) : _backingOnColor);
  _amountText->SetAlpha(collected ? 0.6f : 1);
}

void DiscoveryRoadThreshold::Init(uint32_t quota, bool achieved) {
  _text->Say("{0:N0}", {quota});
  _fill->SetColor(achieved ? _activeColor : _inactiveColor);
  _checkMark->SetEnabled(achieved);
}

// Keeps the x it already has and moves only along the road.
void DiscoveryRoadThreshold::SetVerticalPos(float y) {
  GetRect().SetAnchoredPosition({GetRect().AnchoredPosition().x, y});
}
