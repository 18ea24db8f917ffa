#include "devtools/Gallery.h"

#include "engine/reflect/Register.h"
#include "engine/sound/Sound.h"
#include "engine/ui/PageScrollView.h"

REGISTER_COMPONENT(Gallery);

void Gallery::Created() {
  std::vector<std::string> keys = _first;
  for (std::string& key : Assets::Keys("Gallery/")) {
    if (key != "Gallery/Gallery" && std::ranges::find(keys, key) == keys.end()) {
      keys.push_back(std::move(key));
    }
  }
  for (const std::string& key : keys) {
    Object& place = Object::Create(key, &_pager->Content()->GetObject());
    _pager->AddPage(place);
    _pages.push_back({place, {}});
  }
  _pager->pageChanged.Add(this, &Gallery::ShowNear);
  ShowNear(0);
}

void Gallery::ShowNear(int page) {
  for (int i = 0; i < int(_pages.size()); ++i) {
    Object& place = *_pages[size_t(i)].place;
    const bool near = std::abs(i - page) <= 1;
    for (Object* content : place.Children()) content->SetActive(near);
    AssetHandle<TemplateFile>& content = _pages[size_t(i)].content;
    if (!near || content) continue;
    content = Assets::Load<TemplateFile>(place.Name());
    content.Then([place = Ref(place)](const AssetHandle<TemplateFile>& loaded) {
      if (place && loaded.Result()) Instantiate(Template<>(loaded.Key()), place);
    });
  }
}

void Gallery::PlaySound(const std::string& path) {
  if (SoundSystem* sound = SoundSystem::Current()) sound->Play(path);
}
