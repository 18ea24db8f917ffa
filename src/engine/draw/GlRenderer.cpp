/*
 * Collects a frame's canvases and draws them with OpenGL ES at its end. `Draw` merely prepares a
 * canvas as a batch and queues it as a pass; `EndFrame` plans the strokes from the last pass to
 * the first, draws the masks into one shared texture, and then paints the passes in the order of
 * the calls. `BeginFrame` has to come first, since it sets the size that all these steps use.
 * Buffers and programs outlive the frame: buffers are refilled when a batch's revision has
 * changed, and programs are linked at first use.
 */
#include "engine/Log.h"
#include "engine/ThreadTime.h"
#include "engine/draw/Batch.h"
#include "engine/draw/GlProgram.h"
#include "engine/draw/Material.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Shader.h"
#include "engine/draw/Strokes.h"
#include "engine/draw/TextureStore.h"

namespace {
// A processor takes the nearest of a texture's sizes, a graphics card blends two.
constexpr Strokes::Costs kProcessorCosts{.pixelsPerCall = 5000, .fullSizeBelow = 1.42f};
constexpr Strokes::Costs kCardCosts{.pixelsPerCall = 60000, .fullSizeBelow = 1.9f};

/// A canvas's buffers on the graphics card.
struct Buffers {
  // Weak, so that the buffers don't keep a canvas's batch alive; once it has expired, `BeginFrame`
  // deletes them.
  std::weak_ptr<Batch> batch;
  GLuint layout = 0, vertices = 0, indices = 0;
  // What was last uploaded. `Upload` sends vertices and indices separately, each when its number
  // differs from the batch's.
  uint32_t verticesRevision = 0, indicesRevision = 0;
};

/// Where the pixels of a mask's area lie among the masks.
struct MaskRegion {
  int x = 0, y = 0, width = 0, height = 0;  // on the screen
  // A `left` of -1 means that the mask has no place in the texture, because none was needed or
  // there was no room.
  int left = -1, bottom = 0;                // in the mask texture
};

struct Pass {
  std::shared_ptr<Batch> batch;
  Affine toPixels;
  // Indexed like the batch's clips, or empty if the pass needs no mask.
  std::vector<MaskRegion> masks;
  // Points into the renderer's `_plans`; a pass made just for warming up has none.
  Strokes::Plan* plan = nullptr;
};

// Leaves the new layout bound. A layout remembers its index buffer and the buffer of each
// attribute, so drawing later needs nothing but the layout.
Buffers MakeBuffers(const std::shared_ptr<Batch>& batch) {
  Buffers buffers{.batch = batch};
  glGenVertexArrays(1, &buffers.layout);
  glGenBuffers(1, &buffers.vertices);
  glGenBuffers(1, &buffers.indices);
  glBindVertexArray(buffers.layout);
  glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.indices);
  const auto at = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
  constexpr GLsizei Step = sizeof(Vertex);
  glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, Step, at(offsetof(Vertex, position)));
  glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, Step, at(offsetof(Vertex, uv)));
  glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, Step, at(offsetof(Vertex, color)));
  glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, Step, at(offsetof(Vertex, outline)));
  // The `I` variant hands over whole numbers as they are, while the colours above are scaled, so
  // that 255 arrives as 1.
  glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, Step, at(offsetof(Vertex, texture)));
  glVertexAttribIPointer(5, 4, GL_UNSIGNED_BYTE, Step, at(offsetof(Vertex, weight)));
  for (GLuint i = 0; i < 6; ++i) glEnableVertexAttribArray(i);
  return buffers;
}

class GlRenderer : public Renderer {
 public:
  GlRenderer()
      : _textures(TextureStore::Create(_onProcessor)),
        _strokes(_onProcessor ? kProcessorCosts : kCardCosts) {
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &_maskLimit);
    glGenTextures(1, &_maskTexture);
    glGenFramebuffers(1, &_maskTarget);
    // Gives the mask texture and its framebuffer storage from the start, so that the texture can
    // be bound in frames without any mask.
    ReserveMasks(3, 3);
  }

  ~GlRenderer() override {
    for (Buffers& buffers : _buffers) Delete(buffers);
    for (auto& [key, program] : _programs) glDeleteProgram(program.id);
    glDeleteFramebuffers(1, &_maskTarget);
    glDeleteTextures(1, &_maskTexture);
    _textures->Close();
  }

  void BeginFrame(Vec2 size, Color background) override {
    _size = size;
    _background = background;
    _passes.clear();
    _stats = {};
    _textures->DeleteReleased();
    // `Buffers` has no destructor that frees its OpenGL objects, so they are deleted here before
    // the entry goes.
    std::erase_if(_buffers, [](Buffers& buffers) {
      if (!buffers.batch.expired()) return false;
      Delete(buffers);
      return true;
    });
  }

  // Nothing is painted yet. The order of the calls counts: a later canvas lies above an earlier
  // one.
  void Draw(Canvas& canvas, const Affine& toPixels) override {
    _passes.push_back({Prepare(canvas, toPixels, _size, _stats), toPixels, {}});
  }

  void EndFrame() override {
    PlanStrokes();
    // Planning and restoring textures are done by now, so `_stats.driver` leaves them out.
    const Seconds start = ThreadTime();
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_BLEND);
    glBlendEquation(GL_FUNC_ADD);
    // Colours are expected to be multiplied by their alpha already: half-transparent white is 0.5
    // in all four channels, and over black it gives 0.5.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    DrawMasks();
    // `DrawMasks` has moved the viewport to the last mask. It has also switched the scissor off
    // and all channels on again, without which `glClear` would miss parts of the screen.
    PlaceViewport(0, 0);
    glClearColor(_background.r, _background.g, _background.b, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    for (const Pass& pass : _passes) DrawStrokes(pass);
    if (std::exchange(_warmsUp, false)) UseColdProgram();
    glBindVertexArray(0);
    glActiveTexture(GL_TEXTURE0);
    glFlush();  // without a display, showing a frame doesn't do it, and the driver keeps them all
    _stats.driver = ThreadTime() - start;
  }

  // Asks the next `EndFrame` to use one more program, and tells whether one was left. Repeated
  // once per frame until it is false, it works through the list.
  bool WarmUp() override { return _warmsUp = !_cold.empty(); }

  Pixels ReadPixels() override {
    Pixels upwards(int(_size.x), int(_size.y));
    Pixels pixels = upwards;
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, pixels.width, pixels.height, GL_RGBA, GL_UNSIGNED_BYTE,
                 upwards.bytes.data());
    // OpenGL gives the lowest row first, so the rows are turned over: with a height of 100, row 0
    // comes from row 99.
    for (int y = 0; y < pixels.height; ++y)
      std::copy_n(upwards.At(0, pixels.height - 1 - y), size_t(pixels.width) * 4, pixels.At(0, y));
    return pixels;
  }

  const DrawStats& Stats() const override { return _stats; }

 private:
  static void Delete(Buffers& buffers) {
    glDeleteVertexArrays(1, &buffers.layout);
    glDeleteBuffers(1, &buffers.vertices);
    glDeleteBuffers(1, &buffers.indices);
  }

  // Finds or makes the batch's buffers and brings them up to date. The reference holds until
  // `_buffers` next grows or shrinks.
  Buffers& Upload(const std::shared_ptr<Batch>& batch) {
    auto found = std::find_if(_buffers.begin(), _buffers.end(),
                              [&](const Buffers& b) { return b.batch.lock() == batch; });
    if (found == _buffers.end()) found = _buffers.insert(found, MakeBuffers(batch));
    Buffers& buffers = *found;
    const auto fill = [&](GLenum target, const auto& data) {
      // New storage each time: the old one may still be read for the frame before.
      glBufferData(target, GLsizeiptr(data.size() * sizeof data[0]), data.data(), GL_STREAM_DRAW);
    };
    if (buffers.verticesRevision != batch->VerticesRevision()) {
      glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
      fill(GL_ARRAY_BUFFER, batch->Vertices());
      buffers.verticesRevision = batch->VerticesRevision();
    }
    if (buffers.indicesRevision != batch->IndicesRevision()) {
      // The index buffer's binding belongs to the layout, so the layout has to be bound before the
      // data is sent. The vertex buffer above is bound by itself.
      glBindVertexArray(buffers.layout);
      fill(GL_ELEMENT_ARRAY_BUFFER, batch->Indices());
      buffers.indicesRevision = batch->IndicesRevision();
    }
    return buffers;
  }

  // A program that failed is kept as well, with the `id` 0, so it is compiled and logged once and
  // not in every frame. References stay valid as others are added, because a map doesn't move its
  // entries; `_ready` relies on that.
  const Program& Get(const ProgramKey& key, std::string_view paint = {}) {
    const auto found = _programs.find(key);
    if (found != _programs.end()) return found->second;
    return _programs.emplace(key, Link(key, paint)).first->second;
  }

  // A material whose shader can't be used falls back to the plain picture program, so its graphic
  // still shows.
  const Program& ProgramFor(const Batch::Run& run, const Stroke& stroke) {
    if (run.material) {
      const Shader& shader = run.material->GetShader();
      const Program& own = Get({shader.name, true}, shader.code);
      if (own.id) return own;
    }
    return Get({"Picture", stroke.masked, stroke.brush});
  }

  static void Bind(int unit, GLuint texture) {
    glActiveTexture(GL_TEXTURE0 + GLenum(unit));
    glBindTexture(GL_TEXTURE_2D, texture);
  }

  /// Where the canvases' first pixel comes to lie.
  void PlaceViewport(int left, int bottom) const {
    // With a reach of 3 and a screen 100 wide, the viewport starts 100 pixels before `left` and is
    // 300 wide, so the screen is its middle third. A reach of 1 leaves no margin.
    const int reach = _onProcessor ? kProcessorReach : 1, around = reach / 2;
    const int width = int(_size.x), height = int(_size.y);
    glViewport(left - around * width, bottom - around * height, reach * width, reach * height);
  }

  void DrawTriangles(uint32_t firstIndex, uint32_t count) const {
    // A driver on the processor cuts lists of more than 1024 corners itself, in the middle of
    // rectangles, whose two triangles are then drawn slowly, one by one.
    const uint32_t most = _onProcessor ? 1020 : count;
    for (const uint32_t end = firstIndex + count; firstIndex < end; firstIndex += most)
      glDrawElements(GL_TRIANGLES, GLsizei(std::min(most, end - firstIndex)), GL_UNSIGNED_INT,
                     reinterpret_cast<const void*>(size_t(firstIndex) * sizeof(uint32_t)));
  }

  void PlanStrokes() {
    _strokes.BeginFrame(_size);
    // Grown before any pointer into it is taken, as growing moves the plans. It doesn't shrink, so
    // plans are used again in later frames.
    if (_plans.size() < _passes.size()) _plans.resize(_passes.size());
    // From the front canvas to the back, so that what lies in front is known when those behind it
    // are planned.
    for (size_t i = _passes.size(); i-- > 0;) {
      _passes[i].plan = &_plans[i];
      _strokes.PlanBehind(*_passes[i].batch, _passes[i].toPixels, _plans[i]);
    }
    // All are under way before the first is waited for.
    for (const Texture* texture : _strokes.TooCoarse()) TextureStore::Restore(*texture, false);
    for (const Texture* texture : _strokes.TooCoarse()) TextureStore::Restore(*texture, _isPatient);
  }

  void DrawStrokes(const Pass& pass) {
    if (pass.plan->strokes.empty()) return;
    glBindVertexArray(Upload(pass.batch).layout);
    glEnable(GL_SCISSOR_TEST);
    const Batch::Run* last = nullptr;
    for (const Stroke& stroke : pass.plan->strokes) {
      const Batch::Run& run = pass.batch->Runs()[stroke.run];
      // Uniforms stay with their program, so a program is told about a run once, even if strokes
      // take turns between programs. A new run makes that knowledge stale. `last` starts as null
      // in each pass, so the first stroke also clears what was left by the canvas before.
      if (std::exchange(last, &run) != &run) _ready.clear();
      const Program& program = ProgramFor(run, stroke);
      if (!program.id) continue;
      glUseProgram(program.id);
      if (std::ranges::find(_ready, &program) == _ready.end()) {
        SetRun(pass, run, program);
        _ready.push_back(&program);
      }
      // Bound for each stroke and not in `SetRun`, since strokes of the same run may show
      // different textures.
      if (stroke.brush == Brush::Picture)
        Bind(kOnlyPictureUnit, _textures->Upload(*run.textures[stroke.texture]).id);
      const Box screen{0, 0, _size.x, _size.y};
      // A stroke without windows is drawn once over the whole screen; otherwise its triangles are
      // drawn once for each window, cut to it.
      for (const Box& window :
           stroke.windowCount > 0 ? _strokes.Windows(stroke) : std::span(&screen, 1)) {
        glScissor(GLint(window.x), GLint(window.y), GLsizei(window.width), GLsizei(window.height));
        DrawTriangles(stroke.firstIndex, stroke.indexCount);
      }
    }
    glDisable(GL_SCISSOR_TEST);
  }

  /// A corner of the screen is painted with it, clear as air.
  void UseColdProgram() {
    const ProgramKey key = _cold.back();
    // Taken off before anything can fail, so that a program that doesn't link can't hold up the
    // warming.
    _cold.pop_back();
    const auto mesh = std::make_shared<Mesh>();
    mesh->AddPicture(nullptr, {0, 0, 2, 2}, {}, {0, 0, 0, 0});
    const Shader& shader = Shader::Find(key.name);
    Canvas canvas;
    canvas.Begin();
    canvas.Add(mesh, {}, {}, std::make_shared<Material>(shader.name));
    canvas.End();
    // Keeps this canvas out of the frame's numbers.
    DrawStats uncounted;
    const Pass pass{Prepare(canvas, {}, _size, uncounted), {}, {}};
    const Program& program = Get(key, shader.code);
    if (!program.id || pass.batch->Runs().empty()) return;
    glBindVertexArray(Upload(pass.batch).layout);
    glUseProgram(program.id);
    SetRun(pass, pass.batch->Runs()[0], program);
    Bind(kOnlyPictureUnit, _textures->Placeholder().id);
    // The two triangles of the one picture. A real draw makes drivers finish work that they put
    // off when linking.
    DrawTriangles(0, 6);
  }

  /// Binds the run's textures, and tells the program in use about them and the clips.
  void SetRun(const Pass& pass, const Batch::Run& run, const Program& program) {
    const Affine& to = pass.toPixels;
    // Two vectors: the first holds both axes, the second the origin and the screen's size.
    const float toPixels[] = {to.right.x,  to.right.y,  to.up.x, to.up.y,
                              to.origin.x, to.origin.y, _size.x, _size.y};
    glUniform4fv(program.toPixels, 2, toPixels);

    Vec4 clips[Batch::MaxClips], masks[Batch::MaxClips];
    for (int i = 0; i < run.clipCount; ++i) {
      const Batch::Clip& clip = pass.batch->Clips()[run.clips[i]];
      const Box area = Around(to, clip.area);
      // Edges and not a size: left, bottom, right, top, in pixels.
      clips[i] = {area.x, area.y, area.Right(), area.Top()};
      if (clip.mask == 0 || pass.masks.empty()) continue;
      const MaskRegion& region = pass.masks[clip.mask];
      if (region.left >= 0)
        masks[i] = {float(region.left - region.x), float(region.bottom - region.y), 1, 0};
    }
    glUniform4fv(program.clips, run.clipCount, &clips[0].x);
    glUniform4fv(program.masks, run.clipCount, &masks[0].x);

    Vec4 sizes[Batch::MaxTextures];
    Vec2 used[Batch::MaxTextures];
    for (int unit = 0; unit < Batch::MaxTextures; ++unit) {
      const Texture* texture = run.textures[size_t(unit)].get();
      TextureStore::Uploaded uploaded =
          unit == Batch::GlyphUnit ? _textures->NoGlyphs() : _textures->Placeholder();
      if (texture) {
        uploaded = _textures->Upload(*texture);
        sizes[unit] = {float(texture->Width()), float(texture->Height()), texture->spread, 0};
      }
      used[unit] = uploaded.used;
      Bind(unit, uploaded.id);
    }
    glUniform4fv(program.textures, Batch::MaxTextures, &sizes[0].x);
    glUniform2fv(program.used, Batch::MaxTextures, &used[0].x);
    if (run.material) SetSettings(run, program);
  }

  void SetSettings(const Batch::Run& run, const Program& program) {
    const Box box = run.bounds;
    // From the canvas back into the graphic, there from 0 to 1.
    const Affine back =
        Affine::Fit({box.x, box.y, std::max(box.width, 1e-6f), std::max(box.height, 1e-6f)},
                    {0, 0, 1, 1}) *
        run.placement.Inverse();
    const float toLocal[] = {back.right.x,  back.right.y,  back.up.x, back.up.y,
                             back.origin.x, back.origin.y, 0,         0};
    glUniform4fv(program.toLocal, 2, toLocal);
    glUniform2f(program.size, box.width, box.height);

    const Material& material = *run.material;
    for (const Uniform& uniform : program.settings) {
      if (uniform.kind == Uniform::Kind::Number) {
        // Numbers alone fall back to the global values; a vector that isn't set comes from the
        // shader's defaults.
        glUniform1f(uniform.location, material.Has(uniform.name)
                                          ? material.GetFloat(uniform.name)
                                          : Material::GetGlobalFloat(uniform.name));
        continue;
      }
      if (uniform.kind == Uniform::Kind::Vector) {
        const Vec4 value = material.GetVector(uniform.name);
        glUniform4f(uniform.location, value.x, value.y, value.z, value.w);
        continue;
      }
      if (uniform.kind == Uniform::Kind::Place) {
        const Vec2 scale = material.GetTextureScale(uniform.name);
        const Vec2 offset = material.GetTextureOffset(uniform.name);
        glUniform4f(uniform.location, scale.x, scale.y, offset.x, offset.y);
        continue;
      }
      Sprite sprite = material.GetTexture(uniform.name);
      // Without a main texture of its own, the material paints the picture of the graphic it is
      // on.
      if (!sprite && uniform.name == "_MainTex") sprite = {.texture = run.texture, .uv = run.part};
      // How large a program shows its pictures is its own affair.
      if (sprite) TextureStore::Restore(*sprite.texture, _isPatient);
      const TextureStore::Uploaded uploaded =
          sprite ? _textures->Upload(*sprite.texture) : _textures->Placeholder();
      if (uniform.kind == Uniform::Kind::Texture) {
        Bind(uniform.unit, uploaded.id);
      } else {
        // `used` is the share of the stored texture that the picture fills, so coordinates shrink
        // with it: 0.5 with a share of 0.75 becomes 0.375. This branch is for `Part`, as the other
        // kinds are dealt with above.
        const Vec2 used = sprite ? uploaded.used : Vec2{};
        glUniform4f(uniform.location, sprite.uv.x * used.x, sprite.uv.y * used.y,
                    sprite.uv.width * used.x, sprite.uv.height * used.y);
      }
    }
  }

  /// Lays out the masks of all canvases side by side and draws them before anything else, so that
  /// the screen itself is drawn in one go.
  void DrawMasks() {
    // Masks fill rows from the left, and a row is as high as its highest mask. With a width of
    // 1000, masks of 600 by 50 and 300 by 80 share a row; one 200 wide no longer fits and starts
    // the next row at 80.
    int x = 0, y = 0, rowHeight = 0, width = int(_size.x);
    for (Pass& pass : _passes) {
      const Batch& batch = *pass.batch;
      for (size_t clip = 0; clip < batch.Clips().size(); ++clip) {
        const uint32_t mask = batch.Clips()[clip].mask;
        // Clip 0 stands for no mask, and clips that the plan doesn't mark take no room.
        if (mask == 0 || !pass.plan->clips[clip]) continue;
        pass.masks.resize(batch.Clips().size());
        MaskRegion& region = pass.masks[mask];
        // Several clips can share a mask, which is placed once.
        if (region.left >= 0) continue;
        const Box box =
            Overlap(Around(pass.toPixels, batch.Clips()[mask].area), {0, 0, _size.x, _size.y});
        // Rounded outwards to whole pixels: from 10.4 to 20.2 becomes 10 with a width of 11.
        region.x = int(std::floor(box.x));
        region.y = int(std::floor(box.y));
        region.width = int(std::ceil(box.Right())) - region.x;
        region.height = int(std::ceil(box.Top())) - region.y;
        if (x + region.width > width) {
          x = 0;
          y += rowHeight;
          rowHeight = 0;
        }
        if (y + region.height > _maskLimit) {
          if (!std::exchange(_masksFull, true))
            LogWarning("too many masks at once: some are drawn as rectangles");
          // `left` stays -1, so `SetRun` leaves the clip as its plain rectangle. Lower masks that
          // follow may still fit.
          continue;
        }
        region.left = x;
        region.bottom = y;
        x += region.width;
        rowHeight = std::max(rowHeight, region.height);
      }
    }
    Bind(kMaskUnit, _maskTexture);
    if (y + rowHeight == 0) return;
    ReserveMasks(width, y + rowHeight);

    GLint screen = 0;
    // The screen's framebuffer need not be number 0, so it is asked for and bound again
    // afterwards.
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &screen);
    glBindFramebuffer(GL_FRAMEBUFFER, _maskTarget);
    glEnable(GL_SCISSOR_TEST);
    // `masked` stays false: the mask texture is the target here and can't be read at the same
    // time.
    const Program& program = Get({"Mask"}, "vec4 Paint() { return Fill().aaaa; }");
    glUseProgram(program.id);
    for (const Pass& pass : _passes) {
      if (pass.masks.empty() || !program.id) continue;
      glBindVertexArray(Upload(pass.batch).layout);
      for (size_t i = 0; i < pass.masks.size(); ++i)
        if (pass.masks[i].left >= 0) DrawMask(pass, uint32_t(i), program);
    }
    glDisable(GL_SCISSOR_TEST);
    glColorMask(true, true, true, true);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(screen));
    Bind(kMaskUnit, _maskTexture);
  }

  /// A mask within masks has one of the four channels for each of them; what shows is their
  /// product.
  void DrawMask(const Pass& pass, uint32_t mask, const Program& program) {
    const MaskRegion& region = pass.masks[mask];
    const std::vector<Batch::Clip>& clips = pass.batch->Clips();
    glScissor(region.left, region.bottom, region.width, region.height);
    // Shifts the whole screen so that the region's first pixel falls on its place in the texture;
    // the scissor protects the neighbours.
    PlaceViewport(region.left - region.x, region.bottom - region.y);
    glColorMask(true, true, true, true);
    glClearColor(1, 1, 1, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    int channel = 0;
    // For mask 5 inside mask 2, red holds 5 and green 2, while blue and alpha keep the 1 from the
    // first clear and don't change the product.
    for (uint32_t at = mask; at != 0 && channel < 4; at = clips[at].outerMask, ++channel) {
      // Limits both the clear and the draw to this channel, so the shapes before it stay.
      glColorMask(channel == 0, channel == 1, channel == 2, channel == 3);
      glClearColor(0, 0, 0, 0);
      glClear(GL_COLOR_BUFFER_BIT);
      const Batch::Run& shape = pass.batch->Runs()[clips[at].run];
      // Passed without masks, because the nesting is already expressed by the channels.
      SetRun({pass.batch, pass.toPixels, {}}, shape, program);
      DrawTriangles(shape.firstIndex, shape.indexCount);
    }
  }

  // New storage loses its content, so room for all masks of a frame is made before the first is
  // drawn. A height of 100 reserves 125, a width of 1080 reserves 1081.
  void ReserveMasks(int width, int height) {
    if (width <= _maskWidth && height <= _maskHeight) return;
    // Room to grow, so that a scrolling list doesn't ask again and again. Odd sides are never
    // powers of two, for which some drivers compile anew.
    _maskWidth = std::max(width, _maskWidth) | 1;
    _maskHeight = std::max(std::min(height * 5 / 4, _maskLimit - 1), height) | 1;
    GLint screen = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &screen);
    Bind(kMaskUnit, _maskTexture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, _maskWidth, _maskHeight, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 nullptr);
    // Masks match the screen pixel for pixel, so nothing needs blending. The default filter would
    // also want smaller sizes, which this texture doesn't have.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, _maskTarget);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _maskTexture, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(screen));
  }

  // Has to stay above `_textures` and `_strokes`: members are initialised in this order, and both
  // read it.
  const bool _onProcessor = DrawsOnProcessor();
  std::shared_ptr<TextureStore> _textures;
  Strokes _strokes;
  std::vector<Strokes::Plan> _plans;
  std::map<ProgramKey, Program> _programs;
  /// Those that know of the run in hand.
  std::vector<const Program*> _ready;
  std::vector<Buffers> _buffers;
  std::vector<Pass> _passes;
  Vec2 _size;
  Color _background;
  DrawStats _stats;
  std::vector<ProgramKey> _cold = AllPrograms();
  bool _warmsUp = false;
  GLuint _maskTexture = 0, _maskTarget = 0;
  int _maskWidth = 0, _maskHeight = 0;
  GLint _maskLimit = 0;
  bool _masksFull = false;
};
}  // namespace

std::unique_ptr<Renderer> Renderer::Create() {
  return std::make_unique<GlRenderer>();
}
