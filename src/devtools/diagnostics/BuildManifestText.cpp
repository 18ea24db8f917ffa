/*
 * Puts the build's manifest on a label, one line for each member of its JSON object. Create makes
 * the single instance from a template, Created fills the label once and hides it, and SetVisible
 * switches it from then on.
 */
#include "devtools/diagnostics/BuildManifestText.h"

#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(BuildManifestText);

void BuildManifestText::Create() {
  if (World::Current().Find<BuildManifestText>()) return;
  constexpr const char* kTemplate = "Diagnostics/BuildManifestText";
  const Template<BuildManifestText> source(kTemplate);
  if (!source) return LogWarning("there is no template {}", kTemplate);
  Instantiate(source, nullptr);
}

void BuildManifestText::Created() {
  if (!_text) return;
  if (const std::optional<std::string> manifest = Device::Current().BuildManifest()) {
    LogInfo("build manifest: {}", *manifest);
    const JsonDocument document(*manifest);
    if (document && document.Root().IsObject()) {
      std::string lines;
      for (const JsonValue& member : document.Root()) {
        // A member "branch" with the value "main" becomes the line "branch: main".
        lines += fmt::format("{}: {}\n", member.Name(), member.AsText());
      }
      _text->SetText(lines);
    } else {
      LogError("the build manifest is no JSON object");
    }
  }
  Hide();
}

bool BuildManifestText::IsVisible() const {
  return _group->Interactable();
}

void BuildManifestText::SetVisible(bool visible) {
  _group->SetAlpha(visible ? 1 : 0);
  // Besides stopping input while hidden, this flag is the record of visibility: IsVisible reads
  // it, so both must change together.
  _group->SetInteractable(visible);
  _group->SetBlocksTouches(visible);
}
