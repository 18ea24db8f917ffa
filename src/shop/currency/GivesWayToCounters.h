#pragma once

#include <set>

#include "engine/scene/Component.h"
#include "protocol/shop/Currency.h"

struct CurrencyWidgetRaised;

/// For what stands where raised counters appear, such as a screen's title: it fades while one of
/// them is above the screens, even when it only stays there for icons that are still flying.
class GivesWayToCounters : public Component {
 public:
  void Enabled() override;

 private:
  void OnRaised(const CurrencyWidgetRaised& event);

  Seconds _fadeTime = 0.15;

  std::set<Currency> _raised;

  BOOST_DESCRIBE_CLASS(GivesWayToCounters, (Component), (), (), (_fadeTime))
};
