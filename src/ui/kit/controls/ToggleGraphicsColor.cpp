/*
 * Gives each listed graphic its colour for the state at once, without a tween; each entry must
 * have its graphic set.
 */
#include "ui/kit/controls/ToggleGraphicsColor.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"

BOOST_DESCRIBE_STRUCT(GraphicsAndColors, (), (graphic, colorOn, colorOff))
REGISTER_RECORD(GraphicsAndColors);

REGISTER_COMPONENT(ToggleGraphicsColor);

void ToggleGraphicsColor::SetToggle(bool on) {
  for (const GraphicsAndColors& each : _ourGraphics)
    each.graphic->SetColor(on ? each.colorOn : each.colorOff);
}
