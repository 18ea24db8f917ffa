/*
 * Records the drawing order into canvases and sends them to the renderer, once per frame. Step
 * compares revision counters and records again only when one has moved; otherwise the old canvases
 * are replayed. Record and Copy both pass their items to Add, which opens the clips around an item
 * and then places it. Both must call Displace first, because Add and EnterClip look up its results
 * by index.
 */
#include "engine/ui/Painter.h"

#include "engine/debug/DebugPanel.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/Renderer.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Clip.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Still.h"
#include "engine/ui/UiRoot.h"

REGISTER_SYSTEM(Painter, Phase::Draw, 100);

namespace {
/// The world's places are flat to a camera that looks straight ahead.
Affine Flat(const Matrix& place) {
  return {place.x.Flat(), place.y.Flat(), place.origin.Flat()};
}
}  // namespace

void Painter::Attach(Renderer* renderer) {
  // Another renderer has its shaders still to warm up; attaching the same one again leaves the
  // flag as it was.
  _coldShaders |= renderer != _renderer;
  _renderer = renderer;
}

void Painter::LookChanged(const World& world) {
  ++Of(world)._looks;
}

void Painter::Step(World& world) {
  if (!_renderer || _paused) return;
  const DrawOrder& order = DrawOrder::Now(world);
  const auto now = [&] {
    return Seen{order.Revision(), order.FadeRevision(), world.GeometryRevision(), _looks};
  };
  const bool moved = now() != _seen;
  if (moved) {
    Record(world, order);
    // Building a mesh may itself have said that something looks different.
    _seen = now();
  }
  _renderer->BeginFrame(Screen::Of(world).Size(), _background);
  // The list of views may be longer than the last recording needed; those past _viewCount are left
  // over.
  for (size_t i = 0; i < _viewCount; ++i) {
    const Camera& camera = *_views[i].camera;
    const Box pixels = camera.PixelRect();
    // The camera is asked anew each frame, even when its canvas is an old one. The two corners of
    // its viewport span the part of the world that is fitted into its pixels.
    const Vec2 low = camera.ViewportToWorld({0, 0}).Flat();
    const Vec2 high = camera.ViewportToWorld({1, 1}).Flat();
    _renderer->Draw(*_views[i].canvas,
                    Affine::Fit({low.x, low.y, high.x - low.x, high.y - low.y}, pixels));
  }
  // A frame that only repeats the last one has time for a shader that will be needed.
  if (!moved && _viewCount > 0 && _coldShaders) _coldShaders = _renderer->WarmUp();
  _renderer->EndFrame();
  DebugPanel::Of(world).Paint(*_renderer);
}

// A view covers a run of neighbouring items with the same camera, which keeps the order between
// cameras. Items seen by A, A, B, A make three views. Items whose root has no camera are left out
// and don't end a run.
void Painter::Record(World& world, const DrawOrder& order) {
  _viewCount = 0;
  _openClips.clear();
  Displace(order);
  Canvas* canvas = nullptr;
  Camera* camera = nullptr;
  const auto finish = [&] {
    if (!canvas) return;
    // Clip 0 stands for no clip: this pops what is still open, so that pushes and pops match and
    // the next canvas starts with nothing open.
    EnterClip(*canvas, order, 0);
    canvas->End();
  };
  for (const DrawOrder::Item& item : order.Items()) {
    Camera* seenBy = item.root->GetCamera();
    if (!seenBy) continue;
    if (!canvas || seenBy != camera) {
      finish();
      if (_viewCount == _views.size()) _views.emplace_back();
      View& view = _views[_viewCount++];
      view.camera = camera = seenBy;
      // The canvas lives on the heap, so this pointer stays good when _views grows later.
      canvas = view.canvas.get();
      canvas->Begin();
    }
    Add(*canvas, order, item, item.graphic->GetMesh());
  }
  finish();
}

void Painter::Add(Canvas& canvas, const DrawOrder& order, const DrawOrder::Item& item,
                  const std::shared_ptr<const Mesh>& mesh) {
  Graphic& graphic = *item.graphic;
  // A still has a picture instead of a mesh.
  const auto* still = mesh->Empty() ? graphic.As<Still>() : nullptr;
  if (mesh->Empty() && !still) return;
  EnterClip(canvas, order, item.clip);
  const Affine place = _displaced[size_t(item.fade)] * Flat(graphic.GetRect().ToWorld());
  // The picture is in world units. _origin takes it back into the branch's own space, and place
  // puts it where the still stands now, so the picture follows when the still is moved.
  if (still) return canvas.Add(*still->_picture, place * still->_origin, order.Tint(item, {}));
  canvas.Add(mesh, place, order.Tint(item, graphic.MeshTint()), graphic.GetMaterial());
}

void Painter::Copy(Object& branch, Still& still) {
  const DrawOrder& order = DrawOrder::Now(branch.GetWorld());
  auto canvas = std::make_shared<Canvas>();
  canvas->Begin();
  _openClips.clear();
  _copied = &branch;
  Displace(order);
  for (const DrawOrder::Item& item : order.Items()) {
    if (!item.graphic->GetObject().IsBelow(branch)) continue;
    // The still gets a mesh of its own, so that it doesn't change with the graphic's.
    Add(*canvas, order, item, std::make_shared<Mesh>(*item.graphic->GetMesh()));
  }
  EnterClip(*canvas, order, 0);
  _copied = nullptr;
  canvas->End();
  still._picture = std::move(canvas);
  still._origin = Flat(branch.GetRect().ToWorld()).Inverse();
}

// Entry 0 is for items in no group. Each product builds on that of the outer group, so an outer
// fade must come before its inner ones in the list.
void Painter::Displace(const DrawOrder& order) {
  _displaced.assign(1, {});
  for (size_t i = 1; i < order.Fades().size(); ++i) {
    const DrawOrder::FadeNode& fade = order.Fades()[i];
    _displaced.push_back(_displaced[size_t(fade.outer)] * fade.group->Displacement());
  }
}

// Goes from the open clips to the wanted one with as few steps as it can. With 1 and 2 open and
// clip 3 standing in 1, it pops 2, keeps 1 and pushes 3.
void Painter::EnterClip(Canvas& canvas, const DrawOrder& order, int clip) {
  if (_openClips.empty() ? clip == 0 : _openClips.back() == clip) return;
  // Clips stand inside each other: leave until what is open lies around the new one.
  const auto isAround = [&](int open) {
    for (int each = clip; each != 0; each = order.Clips()[size_t(each)].outer) {
      if (each == open) return true;
    }
    return false;
  };
  while (!_openClips.empty() && !isAround(_openClips.back())) {
    canvas.PopClip();
    _openClips.pop_back();
  }
  const size_t kept = _openClips.size();
  // Walks from the inside out but inserts at the same spot, so the outermost ends up first: 3
  // inside 1 gives 3, then 1, 3.
  for (int each = clip; each != 0; each = order.Clips()[size_t(each)].outer) {
    if (kept > 0 && each == _openClips[kept - 1]) break;
    _openClips.insert(_openClips.begin() + long(kept), each);
  }
  for (size_t i = kept; i < _openClips.size(); ++i) {
    const DrawOrder::ClipNode& node = order.Clips()[size_t(_openClips[i])];
    const Affine& displaced = _displaced[size_t(node.fade)];
    Clip& next = *node.clip;
    // Clips around a copied branch aren't part of its picture: they cut the still when it is drawn.
    const bool cuts = !_copied || next.GetObject().IsBelow(*_copied);
    auto* mask = next.As<Mask>();
    if (Graphic* shape = cuts && mask ? mask->GetGraphic() : nullptr) {
      canvas.PushMask(shape->GetMesh(), displaced * Flat(shape->GetRect().ToWorld()));
    } else if (auto* area = next.As<ClipArea>(); cuts && area) {
      canvas.PushClip(Around(displaced, area->WorldBox()));
    } else {
      // A clip that doesn't cut is pushed as a huge box all the same, because each entry in
      // _openClips is popped from the canvas later.
      canvas.PushClip({-1e9f, -1e9f, 2e9f, 2e9f});
    }
  }
}
