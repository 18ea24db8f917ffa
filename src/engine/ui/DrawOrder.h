#pragma once

#include <vector>

#include "engine/scene/World.h"

class Clip;
class Graphic;
class GroupFade;
class UiRoot;

/// All graphics that can be seen, from back to front: by camera, sorting layer and order of their
/// root, then parents before children. Drawing reads it forwards, touches read it backwards.
///
///     for (const DrawOrder::Item& item : DrawOrder::Now(world).Items()) ...
class DrawOrder final : public System {
 public:
  struct Item {
    Graphic* graphic;
    UiRoot* root;  ///< the nearest one
    int clip;      ///< in `Clips`
    int fade;      ///< in `Fades`
  };
  /// A clip inside others. The first entry has none: nothing is cut.
  struct ClipNode {
    Clip* clip = nullptr;
    int outer = 0;
    int fade = 0;  ///< the groups around it
  };
  /// A group inside others, and what they make together. The first entry has none.
  struct FadeNode {
    GroupFade* group = nullptr;
    int outer = 0;
    Color tint = {};
  };

  /// As things stand: renewed only when something was added, moved or switched since the last time.
  static const DrawOrder& Now(World& world);

  const std::vector<Item>& Items() const { return _items; }
  const std::vector<ClipNode>& Clips() const { return _clips; }
  const std::vector<FadeNode>& Fades() const { return _fades; }
  float Alpha(const Item& item) const { return _fades[size_t(item.fade)].tint.a; }
  /// A graphic's colour, as the groups around it let it be seen.
  Color Tint(const Item& item, Color color) const { return color * _fades[size_t(item.fade)].tint; }
  /// Rises with every renewal; a changed tint alone raises `FadeRevision`.
  uint32_t Revision() const { return _revision; }
  uint32_t FadeRevision() const { return _fadeRevision; }

  void Step(World&) override {}

 private:
  friend class GroupFade;
  /// The graphics of one sorted root.
  struct Sheet {
    int camera = 0, layer = 0, order = 0;
    std::vector<Item> items;
  };

  void Renew(World& world);
  size_t NewSheet(const UiRoot& root);
  void Collect(const Object& object, Item around, size_t sheet);
  void FadesChanged() { _fadesDue = true; }
  void RenewFades();

  std::vector<Item> _items;
  std::vector<ClipNode> _clips;
  std::vector<FadeNode> _fades;
  uint32_t _seen = 0;
  uint32_t _revision = 0;
  uint32_t _fadeRevision = 0;
  bool _fadesDue = false;
  // Kept for their memory.
  std::vector<Sheet> _sheets;
  size_t _sheetCount = 0;
  std::vector<const Sheet*> _sorted;
  std::vector<Graphic*> _found;
};
