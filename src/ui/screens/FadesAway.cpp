/*
 * Fades a page to nothing over 0.2 seconds and then destroys it; a page that isn't active is
 * destroyed at once, and a second `Begin` does nothing.
 */
#include "ui/screens/FadesAway.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"

REGISTER_COMPONENT(FadesAway);

void FadesAway::Begin(Object& screen) {
  if (screen.Get<FadesAway>()) return;
  if (!screen.IsActiveInHierarchy()) return screen.Destroy();
  auto& end = screen.Add<FadesAway>();
  FadeTo(screen.GetOrAdd<GroupFade>(), 0, 0.2).Unscaled().OnEnd(&end, [&end] {
    end.GetObject().Destroy();
  });
}
