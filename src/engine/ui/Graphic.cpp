/*
 * Keeps the colour, material and mesh of a graphic, and reads materials from JSON. `ChangeLook`
 * only marks the mesh as due and tells the painter; `GetMesh` builds it when it is asked for and
 * the mark is set or the rectangle differs. A `Shadow` draws nothing itself: its vertices go into
 * the mesh of the graphic beside it, which is why its changes end in that graphic's `ChangeLook`.
 */
#include "engine/ui/Graphic.h"

#include "engine/assets/Assets.h"
#include "engine/draw/Material.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/text/Look.h"
#include "engine/reflect/JsonValue.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Painter.h"

REGISTER_COMPONENT(Shadow);

namespace {
// The kind of value picks the setter. A text is tried as a colour first, so a colour's name wins
// over a sprite with the same key.
bool ReadSetting(const JsonValue& json, Material& material) {
  Color color;
  if (json.IsNumber()) {
    material.SetFloat(json.Name(), float(json.AsNumber()));
  } else if (json.IsList()) {
    Vec4 vector;
    float* numbers[] = {&vector.x, &vector.y, &vector.z, &vector.w};
    // Reads at most four numbers: [1, 2] sets x and y and leaves the others as they were made, and
    // a fifth is ignored.
    for (int i = 0; i < std::min(json.Count(), 4); ++i) *numbers[i] = float(json[i].AsNumber());
    material.SetVector(json.Name(), vector);
  } else if (ParseColor(json.AsText(), color)) {
    material.SetColor(json.Name(), color);
  } else if (auto sprite = Assets::Find<Sprite>(json.AsText())) {
    material.SetTexture(json.Name(), *sprite);
  } else {
    return false;
  }
  return true;
}

bool ReadMaterial(const JsonValue& json, std::shared_ptr<Material>& material) {
  if (json.IsText()) {
    material = std::make_shared<Material>(json.AsText());
    return true;
  }
  const JsonValue* shader = json.Find("shader");
  if (!shader) return false;
  auto made = std::make_shared<Material>(shader->AsText());
  for (const JsonValue& setting : json) {
    // The shader is one of the entries walked here and is told apart by its address. A setting
    // that can't be read ends it all before `material` is touched.
    if (&setting != shader && !ReadSetting(setting, *made)) return false;
  }
  material = std::move(made);
  return true;
}

REGISTER_CONVERSION(std::shared_ptr<Material>, "a shader's name or a material's settings",
                    ReadMaterial, nullptr);
}  // namespace

const TypeInfo& detail::Shape<std::shared_ptr<Material>>::Get() {
  static const TypeInfo& type = RegisteredType(typeid(std::shared_ptr<Material>));
  return type;
}

void Graphic::SetColor(Color color) {
  if (_color == color) return;
  _color = color;
  ColorChanged();
  Painter::LookChanged(GetWorld());
}

void Graphic::SetMaterial(std::shared_ptr<Material> material) {
  if (_material == material) return;
  _material = std::move(material);
  // The new material may be shared, so the next `OwnMaterial` has to copy it.
  _ownsMaterial = false;
  Painter::LookChanged(GetWorld());
}

Material& Graphic::OwnMaterial() {
  if (!_ownsMaterial) {
    // Copied at the first call, so that changes don't reach others who share it; later calls give
    // the same copy.
    _material = _material ? _material->Copy() : std::make_shared<Material>();
    _ownsMaterial = true;
  }
  // Told on each call, before the caller changes anything. Whoever keeps the reference and changes
  // it later has to call again for the painter to hear of it.
  Painter::LookChanged(GetWorld());
  return *_material;
}

void Graphic::SetMaskable(bool maskable) {
  if (_maskable == maskable) return;
  _maskable = maskable;
  // The items of the draw order hold the clip already chosen, so they have to be collected anew.
  GetWorld().OrderChanged();
}

bool Graphic::HitTest(Vec3 world) const {
  return GetRect().LocalBox().Contains(GetRect().ToLocal(world).Flat());
}

void Graphic::ChangeLook() {
  _meshDue = true;
  Painter::LookChanged(GetWorld());
}

const std::shared_ptr<Mesh>& Graphic::GetMesh() {
  const Box box = GetRect().LocalBox();
  if (!_meshDue && box == _meshBox) return _mesh;
  // Cleared before building, so that a `ChangeLook` during `BuildMesh` counts for the next time.
  _meshDue = false;
  _meshBox = box;
  if (!_mesh) _mesh = std::make_shared<Mesh>();
  _mesh->Clear();
  BuildMesh(*_mesh);

  const Shadow* shadow = Get<Shadow>();
  if (!shadow || !shadow->IsActiveAndEnabled() || _mesh->Empty()) return _mesh;
  // Copies, because the mesh is cleared below and filled again from them.
  std::vector<Vertex> vertices = _mesh->Vertices();
  const std::vector<Vertex> own = vertices;
  const std::vector<uint16_t> indices = _mesh->Indices();
  const auto textures = _mesh->Textures();
  for (Vertex& vertex : vertices) {
    // The shadow is as see-through as what casts it: a vertex alpha of 128 is about 0.5, and with
    // a shadow alpha of 0.28 gives about 0.14.
    const float covered = float(vertex.color.a) / 255;
    vertex.position += shadow->Distance();
    vertex.color = vertex.outline = shadow->GetColor().WithAlpha(shadow->GetColor().a * covered);
  }
  _mesh->Clear();
  // The same order as before keeps the texture numbers in the vertices right.
  for (const auto& texture : textures) _mesh->Use(texture);
  // The shadow goes in first, to lie behind.
  _mesh->Add(vertices, indices);
  _mesh->Add(own, indices);
  return _mesh;
}

void Shadow::SetColor(Color color) {
  _color = color;
  TellGraphic();
}

void Shadow::SetDistance(Vec2 distance) {
  _distance = distance;
  TellGraphic();
}

void Shadow::TellGraphic() {
  if (Graphic* graphic = Get<Graphic>()) graphic->ChangeLook();
}
