/*
 * Holds the settings that a material gives its shader. Reading falls back from the material's own
 * entry to the shader's default or a neutral value; writing goes through `Change`, which separates
 * shared settings and raises a revision common to all materials. Comparing `LatestRevision` with
 * an earlier result thus tells whether any material has changed since.
 */
#include "engine/draw/Material.h"

#include <atomic>
#include <map>

#include "engine/draw/Shader.h"

namespace {
std::atomic<uint64_t> latestRevision = 0;  // workers make materials, too

// `std::less<>` lets a `string_view` be looked up without making a string of it.
std::map<std::string, float, std::less<>>& Globals() {
  static std::map<std::string, float, std::less<>> globals;
  return globals;
}
}  // namespace

uint64_t Material::LatestRevision() {
  return latestRevision;
}

Material::Material(std::string_view shader)
    : _shader(&Shader::Find(shader)), _settings(std::make_shared<Settings>()) {}

// Cheap, as both share the settings until one of them is changed.
std::shared_ptr<Material> Material::Copy() const {
  auto copy = std::make_shared<Material>(_shader->name);
  copy->_settings = _settings;
  return copy;
}

std::string_view Material::ShaderName() const {
  return _shader->name;
}

const Material::Setting* Material::Find(std::string_view name) const {
  for (const Setting& setting : *_settings)
    if (setting.name == name) return &setting;
  return nullptr;
}

// Pointers from `Find` may dangle afterwards, since the list can be copied or moved. A new entry
// starts with the shader's default, so setting just a texture's scale doesn't turn its vector to
// zero.
Material::Setting& Material::Change(std::string_view name) {
  ++latestRevision;
  if (_settings.use_count() > 1) _settings = std::make_shared<Settings>(*_settings);
  for (Setting& setting : *_settings)
    if (setting.name == name) return setting;
  return _settings->emplace_back(Setting{.name = std::string(name), .value = Default(name)});
}

Vec4 Material::Default(std::string_view name) const {
  for (const Shader::Default& setting : _shader->defaults)
    if (setting.name == name) return setting.value;
  return {};
}

// True for what the shader has a default for, even if this material never set it.
bool Material::Has(std::string_view name) const {
  for (const Shader::Default& setting : _shader->defaults)
    if (setting.name == name) return true;
  return Find(name) != nullptr;
}

Vec4 Material::GetVector(std::string_view name) const {
  const Setting* setting = Find(name);
  return setting ? setting->value : Default(name);
}

Color Material::GetColor(std::string_view name) const {
  const Vec4 value = GetVector(name);
  return {value.x, value.y, value.z, value.w};
}

Sprite Material::GetTexture(std::string_view name) const {
  const Setting* setting = Find(name);
  return setting ? setting->texture : Sprite{};
}

Vec2 Material::GetTextureScale(std::string_view name) const {
  const Setting* setting = Find(name);
  return setting ? setting->scale : Vec2{1, 1};
}

Vec2 Material::GetTextureOffset(std::string_view name) const {
  const Setting* setting = Find(name);
  return setting ? setting->offset : Vec2{};
}

void Material::SetVector(std::string_view name, Vec4 value) {
  const Setting* old = Find(name);
  // An equal value leaves the revision alone. A first value is stored even if it equals the
  // default.
  if (!old || old->value != value) Change(name).value = value;
}

void Material::SetTexture(std::string_view name, const Sprite& sprite) {
  const Setting* old = Find(name);
  if (!old || old->texture != sprite) Change(name).texture = sprite;
}

void Material::SetTextureScale(std::string_view name, Vec2 scale) {
  // Compared with what reading gives, so a scale of 1 by 1 on an unset texture adds no entry.
  if (GetTextureScale(name) != scale) Change(name).scale = scale;
}

void Material::SetTextureOffset(std::string_view name, Vec2 offset) {
  if (GetTextureOffset(name) != offset) Change(name).offset = offset;
}

// Doesn't raise the revision, as no material changes.
void Material::SetGlobalFloat(std::string_view name, float value) {
  Globals().insert_or_assign(std::string(name), value);
}

// A name that was never set gives 0.
float Material::GetGlobalFloat(std::string_view name) {
  const auto found = Globals().find(name);
  return found != Globals().end() ? found->second : 0;
}
