/*
 * Turns a shader's code into a linked OpenGL program and notes where its uniforms lie. `Link`
 * builds the options, compiles both stages, links them, looks up the fixed uniforms, and has the
 * program's own settings listed with their kinds. It needs a current context, and it sets uniforms
 * of the program in use, so the program is put in use before any of them is touched.
 */
#include "engine/draw/GlProgram.h"

#include "engine/Log.h"
#include "engine/draw/Batch.h"

bool DrawsOnProcessor() {
  const auto* driver = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return driver && std::string_view(driver).find("llvmpipe") != std::string::npos;
}

namespace {
// Gives 0 on failure and puts the first line of the driver's log into `error`; a log without a
// line break is taken whole, since `find` then gives `npos`.
GLuint Compile(GLenum kind, const std::string& code, std::string& error) {
  const GLuint shader = glCreateShader(kind);
  const char* text = code.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint ok = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &ok);
  if (ok) return shader;
  char why[512] = "";
  glGetShaderInfoLog(shader, sizeof why, nullptr, why);
  error = std::string_view(why).substr(0, std::string_view(why).find('\n'));
  glDeleteShader(shader);
  return 0;
}

// Cuts the ending off when it is there: "_MainTex_Part" becomes "_MainTex", the name by which the
// material knows the texture.
bool TakeEnd(std::string& name, std::string_view end) {
  if (!name.ends_with(end)) return false;
  name.resize(name.size() - end.size());
  return true;
}

void FindSettings(Program& program) {
  // The settings' textures get the units from `MaxTextures` upwards, as those below belong to the
  // run.
  GLint count = 0, unit = Batch::MaxTextures;
  glGetProgramiv(program.id, GL_ACTIVE_UNIFORMS, &count);
  for (GLint i = 0; i < count; ++i) {
    char text[128];
    GLint size = 0;
    GLenum type = 0;
    glGetActiveUniform(program.id, GLuint(i), sizeof text, nullptr, &size, &type, text);
    std::string name = text;
    // An underscore marks a setting; names without one, such as "ToPixels", are set by the
    // renderer directly.
    if (!name.starts_with('_') && name.find('_') == std::string::npos) continue;
    Uniform uniform{Uniform::Kind::Vector, glGetUniformLocation(program.id, text), 0, {}};
    if (type == GL_SAMPLER_2D) {
      uniform.kind = Uniform::Kind::Texture;
      uniform.unit = unit++;
      glUniform1i(uniform.location, uniform.unit);
    } else if (type == GL_FLOAT) {
      uniform.kind = Uniform::Kind::Number;
    } else if (TakeEnd(name, "_Part")) {
      uniform.kind = Uniform::Kind::Part;
    } else if (TakeEnd(name, "_Place")) {
      uniform.kind = Uniform::Kind::Place;
    }
    uniform.name = std::move(name);
    program.settings.push_back(std::move(uniform));
  }
}

bool ChoosesTexturesByNumber() {
  GLint major = 0, minor = 0;
  glGetIntegerv(GL_MAJOR_VERSION, &major);
  glGetIntegerv(GL_MINOR_VERSION, &minor);
  // Compares both numbers, so 3.2 and 4.0 pass but 3.1 doesn't.
  return DrawsOnProcessor() && (major > 3 || (major == 3 && minor >= 2));
}
}  // namespace

std::vector<ProgramKey> AllPrograms() {
  std::vector<ProgramKey> all;
  for (const Shader& shader : Shader::All())
    if (!shader.code.empty()) all.push_back({shader.name, true});
  // They come last because the renderer takes its programs to warm up from the back of the list.
  for (const Brush brush : {Brush::Color, Brush::Picture, Brush::Any})
    all.push_back({"Picture", true, brush});
  return all;
}

Program Link(const ProgramKey& key, std::string_view paint) {
  const ShaderOptions options{
      DrawsOnProcessor(), ChoosesTexturesByNumber(), Batch::MaxTextures, key.masked, paint,
      key.brush};
  Program program;
  std::string error;
  const GLuint vertex = Compile(GL_VERTEX_SHADER, VertexCode(options), error);
  // After a failed vertex stage the fragment stage isn't tried, so `error` keeps the first reason.
  const GLuint fragment = vertex ? Compile(GL_FRAGMENT_SHADER, FragmentCode(options), error) : 0;
  if (vertex && fragment) {
    program.id = glCreateProgram();
    glAttachShader(program.id, vertex);
    glAttachShader(program.id, fragment);
    glLinkProgram(program.id);
    GLint ok = 0;
    glGetProgramiv(program.id, GL_LINK_STATUS, &ok);
    if (!ok) {
      error = "it doesn't link";
      glDeleteProgram(program.id);
      program.id = 0;
    }
  }
  // The program keeps attached shaders alive until it is deleted itself, and deleting 0 does
  // nothing.
  glDeleteShader(vertex);
  glDeleteShader(fragment);
  if (!program.id) {
    LogError("the shader \"{}\" can't be used: {}", key.name, error);
    return program;
  }
  glUseProgram(program.id);
  const auto find = [&](const char* uniform) { return glGetUniformLocation(program.id, uniform); };
  program.toPixels = find("ToPixels");
  program.clips = find("Clips");
  program.masks = find("Masks");
  program.textures = find("Textures");
  program.used = find("Used");
  program.toLocal = find("ToLocal");
  program.size = find("Size");
  // Sampler `i` reads unit `i`. A uniform that the program lacks has the location -1, which OpenGL
  // skips silently, so no lookup here needs a check.
  GLint units[Batch::MaxTextures];
  for (int i = 0; i < Batch::MaxTextures; ++i) units[i] = i;
  glUniform1iv(find("Pictures"), Batch::MaxTextures, units);
  glUniform1i(find("MaskTexture"), kMaskUnit);
  glUniform1i(find("OnlyPicture"), kOnlyPictureUnit);
  FindSettings(program);
  return program;
}
