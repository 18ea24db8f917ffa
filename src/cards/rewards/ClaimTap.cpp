/*
 * Keeps one flag, and lets go of the view only when claiming turns off.
 */
#include "cards/rewards/ClaimTap.h"

#include <utility>

#include "engine/scene/Object.h"
#include "engine/ui/touch/Pointers.h"

void ClaimTap::Set(const Object& view, bool claims) {
  if (std::exchange(_claims, claims) && !claims) Pointers::Of(view.GetWorld()).LetGoOf(view);
}
