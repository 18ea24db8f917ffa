#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "protocol/shop/Currency.h"

/// The counters of the top bar that a screen lifts above itself for as long as it is there. The
/// screen's template names them, or the screen itself once it knows them:
///
///     "RaisedCounters": { "currencies": ["Premium"] }
class RaisedCounters : public Component {
 public:
  /// These instead of the ones before.
  void Raise(std::vector<Currency> currencies);

  void Enabled() override;
  void EachFrame() override;
  void Disabled() override { Tell(false); }

 private:
  int OrderOfScreen() const;
  void Tell(bool above);

  std::vector<Currency> _currencies;
  std::optional<bool> _sellsMore;  // whether their buy buttons are on, whatever the page says
  int _order = 0;

  BOOST_DESCRIBE_CLASS(RaisedCounters, (Component), (), (), (_currencies, _sellsMore))
};
