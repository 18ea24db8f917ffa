#include "ui/spare/CoinScaler.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Rect.h"

REGISTER_COMPONENT(CoinScaler);

void CoinScaler::RectChanged() {
  // The coin was drawn for a place 76 high, at this scale.
  const float scale = GetRect().Height() / 76 * 4.39971f;
  if (coinRect) coinRect->SetScale(Vec3(scale, scale, 1));
}
