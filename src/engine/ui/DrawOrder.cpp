/*
 * Flattens the object trees of a world into one list of graphics from back to front, each with the
 * clip and fade around it. `Now` is the way in: it walks the trees again when the world's order
 * revision has changed, and multiplies the tints anew when fades are due. The walk fills a sheet
 * for each root that sorts for itself; the sheets are then sorted and joined.
 */
#include "engine/ui/DrawOrder.h"

#include "engine/ui/Clip.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/UiRoot.h"

REGISTER_SYSTEM(DrawOrder, Phase::Draw, -100);

const DrawOrder& DrawOrder::Now(World& world) {
  DrawOrder& order = world.GetSystem<DrawOrder>();
  if (order._seen != world.OrderRevision()) {
    order._seen = world.OrderRevision();
    order.Renew(world);
  }
  if (order._fadesDue) order.RenewFades();
  return order;
}

void DrawOrder::Renew(World& world) {
  _sheetCount = 0;
  // Entry 0 stands for no clip and no group, so items and outer links can point to it without a
  // special case.
  _clips.assign(1, {});
  _fades.assign(1, {});
  for (const Object* root : world.Roots()) Collect(*root, {nullptr, nullptr, 0, 0}, 0);

  _sorted.clear();
  // Pointers are taken only after the walk, since a growing `_sheets` may move its sheets.
  for (size_t i = 0; i < _sheetCount; ++i) _sorted.push_back(&_sheets[i]);
  // Stable, so that sheets equal in all three stay in the order of the tree.
  std::stable_sort(_sorted.begin(), _sorted.end(), [](const Sheet* a, const Sheet* b) {
    return std::tie(a->camera, a->layer, a->order) < std::tie(b->camera, b->layer, b->order);
  });
  _items.clear();
  for (const Sheet* sheet : _sorted) {
    _items.insert(_items.end(), sheet->items.begin(), sheet->items.end());
  }
  _fadesDue = true;
  ++_revision;
}

size_t DrawOrder::NewSheet(const UiRoot& root) {
  if (_sheetCount == _sheets.size()) _sheets.emplace_back();
  Sheet& sheet = _sheets[_sheetCount];
  const Camera* camera = root.GetCamera();
  sheet.camera = camera ? camera->Order() : 0;
  sheet.layer = SortingLayers::Place(root.Layer());
  sheet.order = root.Order();
  sheet.items.clear();
  return _sheetCount++;
}

void DrawOrder::Collect(const Object& object, Item around, size_t sheet) {
  if (!object.IsActiveInHierarchy()) return;
  Clip* clip = nullptr;
  // All levels of the walk share `_found`; this object's graphics start here and are removed again
  // before its children are visited.
  const size_t firstGraphic = _found.size();
  for (const auto& component : object.Components()) {
    if (auto* root = component->As<UiRoot>()) {
      if (!root->IsActiveAndEnabled()) {
        // A root that is off hides its whole branch, and also the graphics listed before it on the
        // same object.
        _found.resize(firstGraphic);
        return;
      }
      if (!around.root || root->OverridesSorting()) {
        sheet = NewSheet(*root);
        // Its own sorting lifts the root out of the clips around it, but `around.fade` stays:
        // outer groups still fade it.
        around.clip = 0;
      }
      around.root = root;
    }
    if (!component->IsActiveAndEnabled()) continue;
    if (auto* graphic = component->As<Graphic>()) {
      _found.push_back(graphic);
    } else if (auto* group = component->As<GroupFade>()) {
      _fades.push_back({group, around.fade});
      around.fade = int(_fades.size()) - 1;
    }
    if (auto* found = component->As<Clip>()) clip = found;
  }
  // Done after the loop, so that a group or root holds for its object's graphics whichever
  // component comes first.
  if (around.root) {
    for (size_t i = firstGraphic; i < _found.size(); ++i) {
      Item item = around;
      item.graphic = _found[i];
      if (!item.graphic->IsMaskable()) item.clip = 0;
      _sheets[sheet].items.push_back(item);
    }
  }
  _found.resize(firstGraphic);
  if (clip) {
    // Added after the object's own graphics: a clip cuts its children, not the graphics beside it.
    _clips.push_back({clip, around.clip, around.fade});
    around.clip = int(_clips.size()) - 1;
  }
  for (const Object* child : object.Children()) Collect(*child, around, sheet);
}

void DrawOrder::RenewFades() {
  // Outer groups come first.
  for (size_t i = 1; i < _fades.size(); ++i) {
    // The outer entry has a smaller index and is finished already, so one pass is enough: an alpha
    // of 0.5 inside 0.5 gives 0.25.
    _fades[i].tint = _fades[size_t(_fades[i].outer)].tint * _fades[i].group->DrawnTint();
  }
  _fadesDue = false;
  ++_fadeRevision;
}
