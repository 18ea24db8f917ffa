/*
 * Turns a recorded canvas into corners, indices and runs, and keeps them as long as it can.
 * `Update` compares revisions and flags, then either rewrites the corners of changed graphics in
 * place or has `Plan` lay out everything anew. `Plan` resolves the clips first, since `Visible`
 * reads them, then sends each visible graphic through `Add`, which finds it a run with `Join` and
 * fills its corners with `Write`. The masks' shapes follow behind the visible runs. A `Place` for
 * each entry remembers where it went, and is what makes the rewriting possible.
 */
#include "engine/draw/Batch.h"

#include "engine/draw/Material.h"
#include "engine/draw/Shader.h"
#include "engine/draw/Texture.h"

namespace {
// Divides by 255 with rounding but without a division. 255 times 255 gives 65153 with the 128
// added, then 65407 after adding its upper part, and 255 after the shift, so full stays full.
uint8_t Times(uint8_t a, uint8_t b) {
  const uint32_t product = uint32_t(a) * b + 128;
  return uint8_t((product + (product >> 8)) >> 8);
}

Rgba operator*(Rgba a, Rgba b) {
  return {Times(a.r, b.r), Times(a.g, b.g), Times(a.b, b.b), Times(a.a, b.a)};
}

// The box around the texture places of the picture's corners. It starts inside out, so a mesh
// without such corners, or with a box without extent, falls through to the whole texture.
Box PartOf(const Mesh& mesh) {
  Vec2 low{1, 1}, high{0, 0};
  for (const Vertex& v : mesh.Vertices()) {
    if (v.fill != Vertex::Picture) continue;
    low = {std::min(low.x, v.uv.x), std::min(low.y, v.uv.y)};
    high = {std::max(high.x, v.uv.x), std::max(high.y, v.uv.y)};
  }
  if (high.x <= low.x || high.y <= low.y) return {0, 0, 1, 1};
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}
}  // namespace

bool Batch::Visible(const Canvas::Entry& entry) const {
  // A group faded to nothing costs nothing.
  if (!entry.mesh || entry.mesh->Empty() || entry.tint.a <= 0) return false;
  Box box = Around(entry.placement, entry.mesh->Bounds());
  if (entry.material && entry.material->GetShader().effect == Shader::Effect::Shadow) {
    // The offset is in the mesh's units and goes through the placement, just as `Write` does it.
    // Both must agree, or a shadow would vanish while part of it is still in view.
    const Vec4 offset = entry.material->GetVector("_ShadowOffset");
    const Box shadow = Around(
        {entry.placement.right, entry.placement.up, entry.placement * Vec2{offset.x, offset.y}},
        entry.mesh->Bounds());
    box = {std::min(box.x, shadow.x), std::min(box.y, shadow.y),
           std::max(box.Right(), shadow.Right()) - std::min(box.x, shadow.x),
           std::max(box.Top(), shadow.Top()) - std::min(box.y, shadow.y)};
  }
  const Box seen = Overlap(box, _clips[entry.clip].area);
  return seen.width > 0 && seen.height > 0;
}

bool Batch::FitsIn(const Mesh& mesh, const Place& place) const {
  const std::vector<uint16_t>& indices = mesh.Indices();
  if (mesh.Vertices().size() != place.vertexCount || indices.size() != place.indexCount ||
      mesh.IsShape() != place.isShape)
    return false;
  // Only the first copy is compared. A shadow's second copy has the same pattern, shifted by the
  // number of corners, so it fits when the first does.
  for (size_t i = 0; i < indices.size(); ++i)
    if (_indices[place.firstIndex + i] != place.firstVertex + indices[i]) return false;
  const auto& textures = mesh.Textures();
  for (size_t i = 0; i < textures.size(); ++i)
    if (_runs[place.run].textures[place.slots[i]] != textures[i]) return false;
  return true;
}

// The cheapest way out comes first: with nothing moved, reordered or revised, all lists and both
// revisions stay, and `Written` is 0.
void Batch::Update(Canvas& canvas, Box view) {
  _written = 0;
  const bool meshesChanged = _meshRevision != Mesh::LatestRevision();
  const bool materialsChanged = _materialRevision != Material::LatestRevision();
  const bool reordered = canvas._reordered || view != _view;
  if (!reordered && !canvas._moved && !meshesChanged && !materialsChanged) return;
  _view = view;
  _meshRevision = Mesh::LatestRevision();
  _materialRevision = Material::LatestRevision();

  // Places match entries by number only while the order is unchanged. After a reordering they
  // can't be consulted, so the check of single entries is skipped.
  bool plan = reordered;
  if (!plan) {
    for (size_t i = 0; i < canvas._count && !plan; ++i) {
      Canvas::Entry& entry = canvas._entries[i];
      const Place& place = _places[i];
      const bool newMesh = entry.mesh && entry.mesh->Revision() != place.meshRevision;
      entry.changed |= newMesh || (materialsChanged && entry.material);
      if (!entry.changed) continue;
      // A graphic that comes into view has no room in the lists, and one that leaves would still
      // be drawn from its old corners; both need a new plan. One that stays out of sight needs
      // nothing.
      plan = Visible(entry) != place.visible ||
             (newMesh && place.visible && !FitsIn(*entry.mesh, place));
    }
    // Masks have no place that outlives `Plan`, so their shapes can't be rewritten alone. Any
    // revised mesh leads to a new plan when a clip has a shape.
    for (const Canvas::Clip& clip : canvas._clips) plan |= meshesChanged && clip.shape != nullptr;
  }
  if (plan) {
    Plan(canvas);
  } else {
    for (size_t i = 0; i < canvas._count; ++i)
      if (canvas._entries[i].changed && _places[i].visible) Write(canvas._entries[i], _places[i]);
  }
  // Unseen entries are settled too: should one come into view later, the change in visibility
  // brings a new plan, which writes it in full.
  for (size_t i = 0; i < canvas._count; ++i) {
    canvas._entries[i].changed = false;
    if (canvas._entries[i].mesh) _places[i].meshRevision = canvas._entries[i].mesh->Revision();
  }
  canvas._moved = canvas._reordered = false;
  if (_written > 0) ++_verticesRevision;
}

void Batch::Plan(const Canvas& canvas) {
  ++_indicesRevision;
  _vertices.clear();
  _indices.clear();
  _runs.clear();
  _clips.clear();
  _graphics.clear();
  for (size_t i = 0; i < canvas._clipCount; ++i) {
    const Canvas::Clip& clip = canvas._clips[i];
    _clips.push_back({Overlap(clip.area, _view), clip.mask, clip.outerMask, 0});
  }
  _places.assign(canvas._count, {});
  for (size_t i = 0; i < canvas._count; ++i) {
    _places[i].visible = Visible(canvas._entries[i]);
    if (_places[i].visible) Add(canvas._entries[i], _places[i], false);
  }
  // Taken before the masks are added, so that drawing the visible runs stops short of them.
  _visibleRuns = _runs.size();
  for (size_t i = 0; i < canvas._clipCount; ++i) {
    const Canvas::Clip& clip = canvas._clips[i];
    if (!clip.shape) continue;
    Canvas::Entry shape;
    shape.mesh = clip.shape;
    shape.placement = clip.placement;
    Place place;
    _clips[i].run = uint32_t(_runs.size());
    Add(shape, place, true);
  }
}

// Gives each texture of the mesh a unit and the clip a number within the run, and notes both in
// the place. On failure the textures taken in so far stay in the run; the caller then begins a new
// one, so they are merely bound without use.
bool Batch::Join(Run& run, const Canvas::Entry& entry, Place& place) {
  const auto& textures = entry.mesh->Textures();
  const auto first = run.textures.begin(), glyphs = first + GlyphUnit, end = run.textures.end();
  for (size_t i = 0; i < textures.size(); ++i) {
    auto unit = std::find(first, end, textures[i]);
    if (unit == end) {
      // The first distance page gets the unit kept for it. Further ones share the ordinary units,
      // 0 to 10, with the pictures. When those are full, the search ends at `glyphs`, which for
      // anything but that first page means no room.
      const bool page = textures[i]->Kind() == Pixels::Kind::Distance && !*glyphs;
      unit = page ? glyphs : std::find(first, glyphs, nullptr);
      if (unit == glyphs && !page) return false;
      *unit = textures[i];
    }
    place.slots[i] = uint8_t(unit - first);
  }
  // Mostly the clip of the graphic before.
  uint8_t clip = run.clipCount;
  while (clip > 0 && run.clips[clip - 1] != entry.clip) --clip;
  // Counted from one here, so that 0 can mean not found. With clips 0 and 3 in the run, an entry
  // with clip 3 stops at 2 and gets number 1.
  if (clip == 0) {
    if (run.clipCount == MaxClips) return false;
    run.clips[run.clipCount++] = entry.clip;
    clip = run.clipCount;
  }
  place.clip = uint8_t(clip - 1);
  return true;
}

void Batch::Add(const Canvas::Entry& entry, Place& place, bool mask) {
  const Mesh& mesh = *entry.mesh;
  const Shader::Effect effect =
      entry.material ? entry.material->GetShader().effect : Shader::Effect::Picture;
  const bool alone = mask || effect == Shader::Effect::Own;
  // `Join` changes the run, so it has to be asked last, when nothing else forbids sharing. A run
  // with its own material takes no second graphic, because it holds only one placement.
  if (alone || _runs.empty() || _runs.back().material || !Join(_runs.back(), entry, place)) {
    Run& run = _runs.emplace_back();
    run.firstIndex = uint32_t(_indices.size());
    Join(run, entry, place);
    if (effect == Shader::Effect::Own) run.material = entry.material;
  }
  place.run = uint32_t(_runs.size() - 1);
  place.firstVertex = uint32_t(_vertices.size());
  place.vertexCount = uint32_t(mesh.Vertices().size());
  place.indexCount = uint32_t(mesh.Indices().size());

  // A shadow is the same graphic again, drawn before it.
  const uint32_t copies = effect == Shader::Effect::Shadow ? 2 : 1;
  // Both copies lie one behind the other. With 4 corners from 100 on, the shadow's indices start
  // at 100 and the graphic's at 104; the place counts the corners and indices of one copy.
  _vertices.resize(_vertices.size() + copies * place.vertexCount);
  place.firstIndex = uint32_t(_indices.size());
  _indices.resize(_indices.size() + copies * place.indexCount);
  uint32_t* index = _indices.data() + place.firstIndex;
  for (uint32_t copy = 0; copy < copies; ++copy) {
    const uint32_t first = place.firstVertex + copy * place.vertexCount;
    for (uint16_t i : mesh.Indices()) *index++ = first + i;
  }
  _runs.back().indexCount += copies * place.indexCount;
  place.isShape = mesh.IsShape();
  if (!mask) {
    _graphics.push_back({place.firstIndex, copies * place.indexCount, place.run, entry.clip,
                         place.isShape && copies == 1});
  }
  Write(entry, place);
}

void Batch::Write(const Canvas::Entry& entry, const Place& place) {
  const Mesh& mesh = *entry.mesh;
  const Material* material = entry.material.get();
  const Shader::Effect kind = material ? material->GetShader().effect : Shader::Effect::Picture;
  const uint8_t repeated = mesh.Repeats() ? Repeated : 0;
  // Moves on through every call of `copy`, so a shadow's corners must be written before the
  // graphic's, in the order of their indices.
  Vertex* out = _vertices.data() + place.firstVertex;
  const auto copy = [&](const Affine& placement, auto change) {
    for (const Vertex& in : mesh.Vertices()) {
      Vertex v = in;
      v.position = placement * in.position;
      // The mesh numbers its own textures; the run knows them by unit.
      v.texture = place.slots[in.texture % Mesh::MaxTextures];
      v.clip = place.clip;
      v.effect = repeated;
      change(v);
      *out++ = v;
    }
    _written += int(place.vertexCount);
  };

  if (kind == Shader::Effect::Own) {
    Run& run = _runs[place.run];
    // Refreshed with each write, so a graphic that merely moved needs no new plan.
    run.placement = entry.placement;
    run.bounds = mesh.Bounds();
    run.part = PartOf(mesh);
    run.texture = mesh.Textures().empty() ? nullptr : mesh.Textures()[0];
  }

  Color color = entry.tint;
  // The others read the colour themselves.
  if (material && kind != Shader::Effect::Own && kind != Shader::Effect::Grayscale)
    color = color * material->GetColor("_Color");
  const Rgba tint = color;

  if (kind == Shader::Effect::Shadow) {
    const Rgba shadow = material->GetColor("_ShadowColor");
    const Vec4 offset = material->GetVector("_ShadowOffset");
    Affine moved = entry.placement;
    moved.origin = entry.placement * Vec2{offset.x, offset.y};
    copy(moved, [&](Vertex& v) {
      const auto dark = [&](Rgba c) {
        return Rgba{shadow.r, shadow.g, shadow.b, Times(Times(c.a, tint.a), shadow.a)};
      };
      v.color = dark(v.color);
      v.outline = dark(v.outline);
      v.effect |= Silhouette;
    });
  }
  if (kind == Shader::Effect::Grayscale) {
    // Pictures have no outline: the setting travels in its place.
    Rgba look = material->GetColor("_Color");
    // The colour's own alpha is given up for the setting.
    look.a = Rgba::Byte(material->GetFloat("_Lighten"));
    copy(entry.placement, [&](Vertex& v) {
      v.color = v.color * tint;
      if (v.fill == Vertex::Picture) {
        v.outline = look;
        v.effect |= Gray;
      } else {
        v.outline = v.outline * tint;
      }
    });
  } else if (kind == Shader::Effect::Glow) {
    copy(entry.placement, [&](Vertex& v) {
      v.color = v.color * tint;
      v.outline = v.outline * tint;
      v.glow = 255;
    });
  } else if (kind == Shader::Effect::Silhouette) {
    copy(entry.placement, [&](Vertex& v) {
      v.color = v.color * tint;
      // The outline takes the fill's colour, tint included, so both show as one shape.
      v.outline = v.color;
      v.effect |= Silhouette;
    });
  } else if (tint == Rgba{}) {
    // The default tint changes nothing, which spares the multiplying.
    copy(entry.placement, [](Vertex&) {});
  } else {
    copy(entry.placement, [&](Vertex& v) {
      v.color = v.color * tint;
      v.outline = v.outline * tint;
    });
  }
}
