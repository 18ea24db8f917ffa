/*
 * Fades its object out while at least one currency is raised, and back in once the set of raised
 * ones is empty.
 */
#include "shop/currency/GivesWayToCounters.h"

#include "core/GameEventDispatcher.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "shop/currency/WidgetCurrencyVisibilityController.h"

REGISTER_COMPONENT(GivesWayToCounters);

void GivesWayToCounters::Enabled() {
  _raised.clear();
  GetObject().GetOrAdd<GroupFade>().SetAlpha(1);
  Listen(&GivesWayToCounters::OnRaised);
}

void GivesWayToCounters::OnRaised(const CurrencyWidgetRaised& event) {
  if (event.IsRaised) {
    _raised.insert(event.CurrencyType);
  } else {
    _raised.erase(event.CurrencyType);
  }
  GroupFade& fade = GetObject().GetOrAdd<GroupFade>();
  // Otherwise a fade that is still running would pull the alpha against the new one.
  StopTweens(fade);
  FadeTo(fade, _raised.empty() ? 1 : 0, _fadeTime);
}
