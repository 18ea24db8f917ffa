/*
 * Builds a pager with an empty, named place for each template found by key, and fills a place only
 * when the shown page is at most one away. Each page change runs ShowNear again, which also
 * switches off the content of distant pages.
 */
#include "devtools/Gallery.h"

#include "core/ServiceLocator.h"
#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/PageScrollView.h"

REGISTER_COMPONENT(Gallery);
REGISTER_COMPONENT(GallerySheet);

void GallerySheet::EachFrame() {
  const float room = GetObject().Parent()->GetRect().Height();
  // A sheet 2000 high in a room of 1500 is scaled to 0.75; a higher room never enlarges it.
  GetRect().SetScale(std::min(room / GetRect().Height(), 1.f));
}

void Gallery::Created() {
  ServiceLocator::I();  // tells the shaders the time
  Device::Current().display = {.frameRate = 60, .verticalSync = true};
  Object& pages = _pager->Content()->GetObject();
  for (const std::string& key : Assets::Keys("Gallery/")) {
    if (key == "Gallery/Gallery" || pages.FindByName(key)) continue;
    _pager->AddPage(Object::Create(key, &pages));
  }
  _pager->pageChanged.Add(this, &Gallery::ShowNear);
  ShowNear(0);
}

void Gallery::ShowNear(int page) {
  for (int i = 0; i < _pager->PageCount(); ++i) {
    Object& place = _pager->Page(i);
    const bool near = std::abs(i - page) <= 1;
    for (Object* content : place.Children()) content->SetActive(near);
    // The entry in _loads keeps a page from being requested twice while its template is still
    // loading.
    if (!near || place.ChildCount() > 0 || _loads.contains(place.Name())) continue;
    auto& load = _loads[place.Name()] = Assets::Load<TemplateFile>(place.Name());
    load.Then([place = Ref(place)](const AssetHandle<TemplateFile>& loaded) {
      if (place && loaded.Result()) Instantiate(Template<>(loaded.Key()), place);
    });
  }
}
