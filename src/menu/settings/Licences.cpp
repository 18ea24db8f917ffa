/*
 * Lists the works whose licence texts are among the assets, one entry for each key, and loads a
 * text when its entry is tapped. The text is cut into parts that become children of _terms, and
 * these stay there when the entry is folded.
 */
#include "menu/settings/Licences.h"

#include "engine/assets/Assets.h"
#include "engine/device/Alphabet.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "ui/kit/scrolling/ScrollRectUtilities.h"

REGISTER_COMPONENT(Licence);
REGISTER_COMPONENT(Licences);

namespace {
constexpr std::string_view kKeys = "Licences/";
// Of one text: some licences have more letters than a graphic can draw.
constexpr size_t kLongestPart = 8000;
}  // namespace

void Licence::Show(const std::string& work) {
  _name->SetText(work);
}

void Licence::OnClick() {
  _terms->GetObject().SetActive(!_terms->GetObject().IsActive());
  // With parts already there, a tap only folds or unfolds.
  if (_terms->GetObject().ChildCount() > 0) return ScrollIntoView();
  Assets::Load<std::string>(std::string(kKeys) + _name->GetText())
      .Then([self = Ref<Licence>(*this)](const AssetHandle<std::string>& text) {
        if (self && text.Result()) self->ShowTerms(*text.Result());
      });
}

void Licence::ShowTerms(std::string_view text) {
  while (!text.empty()) {
    // The search starts at 8000, so a part ends at the first line break from there on. With a
    // break at 8030 the part has 8030 letters and 8031 are removed; without one it takes all the
    // rest.
    const std::string_view part = text.substr(0, text.find('\n', kLongestPart));
    Instantiate(_partTemplate, *_terms).SetText(part);
    // The last part has no line break after it, so size + 1 would reach past the end.
    text.remove_prefix(std::min(part.size() + 1, text.size()));
  }
  ScrollIntoView();
}

void Licence::ScrollIntoView() {
  if (!_terms->GetObject().IsActive()) return;
  // Parts just made or unfolded have no final size until the layout has run, and the scroll
  // position depends on it.
  GetWorld().LayoutNow();
  ScrollRectUtilities::ScrollToOnAxis(*GetObject().FindInAncestors<ScrollView>(), GetRect(),
                                      Axis::Vertical);
}

void Licences::Initialize(PopUp&) {
  std::vector<std::string> keys = Assets::Keys(kKeys);
  std::ranges::sort(keys, {}, &Alphabet::ToLower);
  for (const std::string& key : keys) {
    Spawn(_licenceTemplate, *this).Show(key.substr(kKeys.size()));
  }
}
