/*
 * Gives all labels below it the smallest size that any of them gets by itself, once after it was
 * enabled or resized.
 */
#include "ui/kit/layout/EvenLabels.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(EvenLabels);

void EvenLabels::AfterFrame() {
  if (!std::exchange(_due, false)) return;
  const std::vector<Text*> labels = GetObject().FindAll<Text>();
  // Clears the common size from the last time, or the labels could never grow again.
  for (Text* label : labels) label->SetSize(0);
  float smallest = std::numeric_limits<float>::max();
  for (const Text* label : labels) smallest = std::min(smallest, label->FontSize());
  for (Text* label : labels) label->SetSize(smallest);
}
