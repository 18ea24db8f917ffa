#pragma once

#include "engine/Math.h"
#include "protocol/collection/CardKinds.h"

/// A card class's colour as grounds and icons show it. Energy and Moxie have their two colours the
/// other way round.
Color ClassColor(CardClass cardClass, bool alternate);
/// A shade of it, to stand beside it.
Color Darker(Color color);
