#include "engine/paint/gl_painter.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <tuple>

#include "engine/paint/shaders.h"
#include "engine/paint/textures.h"

namespace engine {
namespace {

struct Vertex {  // of a plain quad or a picture
  float x, y, u, v;
  std::uint32_t colour;
};

struct ShapeVertex {
  float x, y, fromCentreX, fromCentreY, halfWidth, halfHeight, radius, halfStroke;
  std::uint32_t fill, stroke;
};

constexpr std::size_t maxQuads = 16384;  // per batch, since vertex indices have 16 bits

std::uint32_t packed(Colour colour, double alpha = 1) {
  double a = std::clamp(colour.a * alpha, 0.0, 1.0);
  auto byte = [](double value) { return std::uint32_t(std::clamp(value, 0.0, 1.0) * 255 + 0.5); };
  return byte(colour.r * a) | byte(colour.g * a) << 8 | byte(colour.b * a) << 16 | byte(a) << 24;
}

std::uint32_t faded(std::uint32_t colour, double part) {
  std::uint32_t result = 0;
  for (int shift = 0; shift < 32; shift += 8)
    result |= std::uint32_t((colour >> shift & 255) * part + 0.5) << shift;
  return result;
}

Colour colourAt(const Fill& fill, double across, double down) {
  return fill.from == fill.to ? fill.from : between(fill.from, fill.to, fill.down ? down : across);
}

class BatchPainter : public GlPainter {
 public:
  explicit BatchPainter(std::function<void()> makeCurrent) : makeCurrent_(std::move(makeCurrent)) {
    prepare();
  }

  ~BatchPainter() override {
    makeCurrent_();
    for (auto& kind : shaders_)
      for (auto& row : kind)
        for (Shader& shader : row) glDeleteProgram(shader.id);
    for (Layer& layer : layers_) {
      glDeleteFramebuffers(1, &layer.framebuffer);
      textures_.drop(layer.texture);
    }
    textures_.drop(white_);
    textures_.deleteDropped();
    glDeleteSamplers(3, samplers_);
    glDeleteBuffers(3, buffers_);
    glDeleteVertexArrays(2, arrays_);
  }

  void makeCurrent() override { makeCurrent_(); }

  void begin(const Target& target) override {
    makeCurrent_();
    textures_.beginFrame();
    target_ = target;
    masks_.clear();
    pushed_.clear();
    openLayers_ = 0;
    vertices_.clear();
    shapeVertices_.clear();
    clip_ = {0, 0, target.width, target.height};
    bindTarget(target.framebuffer, target.fromTop);
    glEnable(GL_SCISSOR_TEST);
    for (unsigned unit = 1; unit <= maxMasks; ++unit) glBindSampler(unit, samplers_[masking]);
    bound_ = {};
    glBindSampler(0, samplers_[bound_.sampler]);
    glEnable(GL_BLEND);
    blendAs(Blend::normal);
    clearTo(target.background);
  }

  bool end() override {
    flush();
    return textures_.needsNextFrame();
  }

  void picture(Source& source, const Matrix& transform, Colour tint, Blend blend, const Box* part) override {
    Matrix toPixels = target_.toPixels * transform;
    Box box{0, 0, part ? part->width() : source.width, part ? part->height() : source.height};
    if (tint.a <= 0 || isOutside(boundingBox(toPixels, box))) return;
    Texture& texture = textures_.textureFor(source, toPixels, target_.still);
    if (!texture.id) return;
    const auto& resolution = texture.resolution;
    Box inTexture{0, 0, 1, 1};
    if (part)
      inTexture = partOf(texture, *part, toPixels);
    else
      box = {-resolution.dx / resolution.x, -resolution.dy / resolution.y,
             (texture.width - resolution.dx) / resolution.x, (texture.height - resolution.dy) / resolution.y};
    const State state{Paint::picture, texture.id, blend, samplerFor(texture)};
    std::uint32_t colour = packed(tint);
    // Leaves out the transparent corners of a rotated picture, to paint fewer pixels. In a small picture,
    // that would save less than the additional vertices cost. With mipmaps, the corners may not be
    // transparent, because mipmaps also blend pixels from further away.
    const bool cutsCorners = !part && texture.outline && state.sampler == smooth && !isStraight(toPixels) &&
                             std::abs(toPixels.determinant()) * box.width() * box.height() > 64 * 64;
    if (cutsCorners) return addWithoutCorners(state, toPixels, box, *texture.outline, colour);
    addQuad(state, toPixels, box, {colour, colour, colour, colour}, texture.opaque,
            part || !texture.clearEdges, inTexture);
  }

  void shape(const Shape& shape, const Matrix& transform, double alpha, Blend blend) override {
    Matrix toPixels = target_.toPixels * transform;
    double halfStroke = shape.stroke.a > 0 ? shape.strokeWidth / 2 : 0;
    Box box{-halfStroke, -halfStroke, shape.width + halfStroke, shape.height + halfStroke};
    const Box pixels = boundingBox(toPixels, box);
    if (alpha <= 0 || isOutside(pixels)) return;

    if (shape.radius <= 0 && halfStroke <= 0 && !shape.picture) {
      const Fill& fill = shape.fill;
      std::array colours{packed(colourAt(fill, 0, 0), alpha), packed(colourAt(fill, 1, 0), alpha),
                         packed(colourAt(fill, 1, 1), alpha), packed(colourAt(fill, 0, 1), alpha)};
      bool opaque = std::ranges::all_of(colours, [](std::uint32_t colour) { return colour >> 24 == 255; });
      if (std::ranges::all_of(colours, [](std::uint32_t colour) { return colour == 0; })) return;
      return addQuad({Paint::plain, 0, blend, smooth}, atLeastOnePixel(toPixels, box, colours), box, colours,
                     opaque, true);
    }

    State state{Paint::shape, 0, blend, smooth};
    if (shape.picture) {
      Source& source = *shape.picture;
      if (!source.width || !source.height) return;
      const auto stretch = Matrix::stretch(shape.width / source.width, shape.height / source.height);
      Texture& texture = textures_.textureFor(source, toPixels * stretch, target_.still);
      if (!texture.id) return;
      state = {Paint::texturedShape, texture.id, blend, samplerFor(texture)};
    }
    state.coversCorner = coversCorner(pixels);
    use(state);
    // One more pixel on each side, for antialiasing.
    double across = std::hypot(toPixels.a, toPixels.b), down = std::hypot(toPixels.c, toPixels.d);
    if (!across || !down) return;
    box = {box.left - 1 / across, box.top - 1 / down, box.right + 1 / across, box.bottom + 1 / down};
    std::uint32_t stroke = packed(shape.stroke, alpha);
    double radius = std::min({shape.radius, shape.width / 2, shape.height / 2});
    for (auto [right, bottom] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}}) {
      double x = right ? box.right : box.left, y = bottom ? box.bottom : box.top;
      auto [px, py] = toPixels(x, y);
      shapeVertices_.push_back({float(px), float(py), float(x - shape.width / 2), float(y - shape.height / 2),
                                float(shape.width / 2), float(shape.height / 2), float(radius),
                                float(halfStroke), packed(colourAt(shape.fill, right, bottom), alpha),
                                stroke});
    }
  }

  void pushMask(Source* mask, double width, double height, const Matrix& transform) override {
    flush();
    Matrix toPixels = target_.toPixels * transform;
    Box box = boundingBox(toPixels, {0, 0, width, height});
    pushed_.push_back({clip_, masks_.size()});
    bool straightCut = !mask && isStraight(toPixels);
    // A rectangle that isn't rotated clips sharply, to the pixels whose centres are inside. All other masks
    // have soft edges, so the clip rectangle has to include every pixel that the mask touches.
    auto from = [&](double edge) {
      return int(std::clamp(straightCut ? std::ceil(edge - 0.5) : std::floor(edge), -1e6, 1e6));
    };
    auto to = [&](double edge) {
      return int(std::clamp(std::ceil(straightCut ? edge - 0.5 : edge), -1e6, 1e6));
    };
    clip_ = {std::max(clip_.left, from(box.left)), std::max(clip_.top, from(box.top)),
             std::min(clip_.right, to(box.right)), std::min(clip_.bottom, to(box.bottom))};
    if (straightCut || clip_.empty()) return;

    if (masks_.size() == maxMasks) openLayer();
    Matrix inMask = (toPixels * Matrix::stretch(width, height)).inverse();
    unsigned texture = white_;
    if (mask) {
      // Masks are soft, so the canvas's resolution is enough at any scale.
      Texture* cachedTexture = textures_.findTexture(*mask);
      if (!cachedTexture)
        cachedTexture =
            textures_.makeTexture(*mask, mask->supported({target_.toPixels.a, target_.toPixels.d}));
      texture = cachedTexture->id;
    }
    masks_.push_back({texture,
                      {float(inMask.a), float(inMask.b), float(inMask.c), float(inMask.d), float(inMask.tx),
                       float(inMask.ty)}});
    ++masksVersion_;
  }

  Source::Resolution canvasResolution() const override {
    return {target_.toPixels.a, target_.toPixels.d, 0, 0};
  }

  void paintInto(Source& source, const std::function<void()>& draw) override {
    flush();
    std::shared_ptr<void> keepAlive = textures_.findTexture(source) ? source.cachedTexture : nullptr;
    auto* old = static_cast<Texture*>(keepAlive.get());
    Source::Resolution wished = source.supported({});
    Texture& texture = old && old->resolution == wished ? *old : *textures_.makeTexture(source, wished);
    texture.opaque = texture.clearEdges = texture.hasMipmaps = false;
    texture.outline = {};

    auto saved = std::tuple(target_, clip_, framebuffer_, fromTop_);
    auto masks = std::exchange(masks_, {});
    auto pushed = std::exchange(pushed_, {});
    target_.width = texture.width;
    target_.height = texture.height;
    target_.toPixels = {texture.resolution.x, 0, 0, texture.resolution.y, 0, 0};
    target_.still = true;
    clip_ = {0, 0, texture.width, texture.height};
    unsigned framebuffer = 0;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.id, 0);
    bindTarget(framebuffer, true);
    ++masksVersion_;
    if (old && old != &texture)
      addQuad({Paint::picture, old->id, Blend::normal, smooth}, target_.toPixels,
              {0, 0, source.width, source.height}, {~0u, ~0u, ~0u, ~0u}, false, false);
    draw();
    flush();
    glDeleteFramebuffers(1, &framebuffer);

    std::tie(target_, clip_, framebuffer_, fromTop_) = saved;
    masks_ = masks;
    pushed_ = pushed;
    ++masksVersion_;
    bindTarget(framebuffer_, fromTop_);
  }

  void popMask() override {
    flush();
    if (pushed_.back().layered) closeLayer();
    clip_ = pushed_.back().clip;
    masks_.resize(pushed_.back().masks);
    pushed_.pop_back();
    ++masksVersion_;
  }

 private:
  enum Sampler { smooth, mipmapped, masking };  // ways to read a texture

  struct State {
    Paint paint = Paint::kinds;
    unsigned texture = 0;
    Blend blend = Blend::normal;
    Sampler sampler = smooth;
    bool isBlendingOff = false;  // for large opaque areas
    bool coversCorner = false;
    bool operator==(const State&) const = default;
  };
  struct ClipRect {  // in pixels
    int left = 0, top = 0, right = 0, bottom = 0;
    bool empty() const { return left >= right || top >= bottom; }
  };
  struct Mask {
    unsigned texture;
    float transform[6];  // transforms pixels to texture coordinates
  };
  struct Pushed {  // the state before a pushMask()
    ClipRect clip;
    std::size_t masks;
    // If this pushMask() has opened a layer: the masks that apply to the whole layer.
    std::vector<Mask> outside{};
    unsigned framebuffer = 0;
    bool fromTop = true, layered = false;
  };
  struct Layer {
    unsigned framebuffer = 0, texture = 0;
    int width = 0, height = 0;
  };

  void prepare() {
    makeCurrent_();
    glGenVertexArrays(2, arrays_);
    glGenBuffers(3, buffers_);
    std::vector<std::uint16_t> order;
    for (std::size_t quad = 0; quad < maxQuads; ++quad)
      for (int corner : {0, 1, 2, 0, 2, 3}) order.push_back(std::uint16_t(quad * 4 + corner));
    struct Attribute {
      int size;
      std::size_t offset;
      bool isColour = false;
    };
    auto setAttributes = [&](int which, int vertexSize, std::initializer_list<Attribute> attributes) {
      glBindVertexArray(arrays_[which]);
      glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers_[2]);
      glBindBuffer(GL_ARRAY_BUFFER, buffers_[which]);
      unsigned location = 0;
      for (const Attribute& attribute : attributes) {
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location++, attribute.size, attribute.isColour ? GL_UNSIGNED_BYTE : GL_FLOAT,
                              attribute.isColour, vertexSize, reinterpret_cast<void*>(attribute.offset));
      }
    };
    setAttributes(0, sizeof(Vertex), {{2, 0}, {2, offsetof(Vertex, u)}, {4, offsetof(Vertex, colour), true}});
    setAttributes(1, sizeof(ShapeVertex),
                  {{2, 0},
                   {2, offsetof(ShapeVertex, fromCentreX)},
                   {4, offsetof(ShapeVertex, halfWidth)},
                   {4, offsetof(ShapeVertex, fill), true},
                   {4, offsetof(ShapeVertex, stroke), true}});
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, order.size() * sizeof order[0], order.data(), GL_STATIC_DRAW);

    glGenSamplers(3, samplers_);
    for (Sampler sampler : {smooth, mipmapped, masking}) {
      unsigned id = samplers_[sampler];
      // The border colour is black. So a mask hides everything that is outside of its picture.
      int edge = sampler == masking ? GL_CLAMP_TO_BORDER : GL_CLAMP_TO_EDGE;
      glSamplerParameteri(id, GL_TEXTURE_WRAP_S, edge);
      glSamplerParameteri(id, GL_TEXTURE_WRAP_T, edge);
      glSamplerParameteri(id, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
      glSamplerParameteri(id, GL_TEXTURE_MIN_FILTER,
                          sampler == mipmapped ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    }
    // A mask without a picture is this white texture, stretched to the size of the mask. Its border is
    // blurred by one texel. With so many texels, the blur is thin.
    constexpr int side = 256;
    white_ = textures_.upload({side, side, std::vector<std::uint32_t>(side * side, ~0u)});
  }

  // Returns the texture coordinates of a part of a picture. If the part is scaled, rotated, or not aligned
  // with the target's pixels, filtering would blend its edges with what is beside it in the picture. To
  // prevent that, the coordinates are then half a pixel further inside.
  static Box partOf(const Texture& texture, const Box& part, const Matrix& toPixels) {
    const auto& resolution = texture.resolution;
    auto whole = [](double pixels) { return std::abs(pixels - std::round(pixels)) < 0.01; };
    bool exact = isStraight(toPixels) && std::abs(toPixels.a - resolution.x) < 1e-4 &&
                 std::abs(toPixels.d - resolution.y) < 1e-4 && whole(toPixels.tx) && whole(toPixels.ty);
    double inset = exact ? 0 : 0.5;
    return {(part.left * resolution.x + inset) / texture.width,
            (part.top * resolution.y + inset) / texture.height,
            (part.right * resolution.x - inset) / texture.width,
            (part.bottom * resolution.y - inset) / texture.height};
  }

  // Pictures that are painted at half their resolution or less need mipmaps, otherwise they flicker.
  Sampler samplerFor(Texture& texture) {
    if (texture.resolution.x < 2 * texture.wished.x && texture.resolution.y < 2 * texture.wished.y)
      return smooth;
    if (!texture.hasMipmaps) {
      if (!target_.still && !textures_.mayAddMipmaps(texture)) return smooth;
      flush();
      textures_.addMipmaps(texture);
    }
    return mipmapped;
  }

  bool isOutside(const Box& pixels) const {
    return pixels.right < clip_.left - 1 || pixels.left > clip_.right + 1 || pixels.bottom < clip_.top - 1 ||
           pixels.top > clip_.bottom + 1 || clip_.empty() || !std::isfinite(pixels.width() + pixels.height());
  }

  bool coversCorner(const Box& pixels) const {
    return (pixels.left < 0 || pixels.right > target_.width) &&
           (pixels.top < 0 || pixels.bottom > target_.height);
  }

  // A line thinner than a pixel can fall between the pixels' centres. It is drawn one pixel wide and
  // fainter instead.
  static Matrix atLeastOnePixel(Matrix m, const Box& box, std::array<std::uint32_t, 4>& colours) {
    if (!isStraight(m) || m.b || m.c) return m;
    auto widen = [&](double& scale, double& start, double size) {
      double pixels = std::abs(scale * size);
      if (pixels >= 1 || pixels <= 0) return;
      start -= (1 / pixels - 1) * scale * size / 2;
      scale /= pixels;
      for (auto& colour : colours) colour = faded(colour, pixels);
    };
    widen(m.a, m.tx, box.width());
    widen(m.d, m.ty, box.height());
    return m;
  }

  // Adds a quad to the batch. `colours` are those of its corners, clockwise from the top left. Rotated edges
  // are antialiased by a border of one pixel that fades out.
  void addQuad(State state, const Matrix& toPixels, const Box& box,
               const std::array<std::uint32_t, 4>& colours, bool opaque, bool hasEdges,
               const Box& inTexture = {0, 0, 1, 1}) {
    // The point (x, y) is the quad's upper left corner. The vector (ax, ay) leads from there to the upper
    // right corner, and (dx, dy) to the lower left corner.
    auto [x, y] = toPixels(box.left, box.top);
    double ax = toPixels.a * box.width(), ay = toPixels.b * box.width();
    double dx = toPixels.c * box.height(), dy = toPixels.d * box.height();
    double surface = std::abs(ax * dy - ay * dx);
    if (surface <= 0) return;
    bool soft = hasEdges && !isStraight(toPixels);
    // Turning off blending is only worthwhile for large areas.
    state.isBlendingOff = opaque && !soft && state.blend == Blend::normal && masks_.empty() &&
                          colours[0] >> 24 == 255 && surface > 0.1 * target_.width * target_.height;
    state.coversCorner = coversCorner(boundingBox(toPixels, box));
    use(state);
    auto add = [&](double across, double down, std::uint32_t colour) {
      vertices_.push_back({float(x + ax * across + dx * down), float(y + ay * across + dy * down),
                           float(inTexture.left + across * inTexture.width()),
                           float(inTexture.top + down * inTexture.height()), colour});
    };
    if (!soft) {
      add(0, 0, colours[0]);
      add(1, 0, colours[1]);
      add(1, 1, colours[2]);
      add(0, 1, colours[3]);
      return;
    }
    // Half a pixel, as a fraction of the quad's width and height.
    double across = 0.5 * std::hypot(dx, dy) / surface, down = 0.5 * std::hypot(ax, ay) / surface;
    double innerAcross = std::min(across, 0.5), innerDown = std::min(down, 0.5);
    double strength = innerAcross / across * innerDown / down;  // a quad thinner than a pixel is fainter
    double sides[4][4] = {{innerAcross, innerDown, -across, -down},
                          {1 - innerAcross, innerDown, 1 + across, -down},
                          {1 - innerAcross, 1 - innerDown, 1 + across, 1 + down},
                          {innerAcross, 1 - innerDown, -across, 1 + down}};
    std::uint32_t inner[4];
    for (int i = 0; i < 4; ++i) inner[i] = strength < 1 ? faded(colours[i], strength) : colours[i];
    for (int i = 0; i < 4; ++i) add(sides[i][0], sides[i][1], inner[i]);
    for (int i = 0; i < 4; ++i) {
      int next = (i + 1) % 4;
      add(sides[i][0], sides[i][1], inner[i]);
      add(sides[next][0], sides[next][1], inner[next]);
      add(sides[next][2], sides[next][3], 0);
      add(sides[i][2], sides[i][3], 0);
    }
  }

  // Adds a picture to the batch without its transparent corners, which can be a third of its area.
  void addWithoutCorners(State state, const Matrix& toPixels, const Box& box, const Outline& outline,
                         std::uint32_t colour) {
    state.coversCorner = coversCorner(boundingBox(toPixels, box));
    use(state);
    for (int corner : {0, 1, 2, 3, 0, 3, 4, 7, 7, 4, 5, 6}) {
      auto [u, v] = outline[std::size_t(corner)];
      auto [x, y] = toPixels(box.left + u * box.width(), box.top + v * box.height());
      vertices_.push_back({float(x), float(y), float(u), float(v), colour});
    }
  }

  void use(const State& state) {
    constexpr std::size_t limit = maxQuads * 4 - 20;  // one call adds up to 20 vertices
    if (state == state_ && vertices_.size() < limit && shapeVertices_.size() < limit) return;
    flush();
    state_ = state;
  }

  void flush() {
    bool shapes = !shapeVertices_.empty();
    std::size_t corners = shapes ? shapeVertices_.size() : vertices_.size();
    if (!corners) return;
    Shader& shader = shaderFor(state_);
    glUseProgram(shader.id);
    textures_.bind(state_.texture);
    if (state_.sampler != bound_.sampler) glBindSampler(0, samplers_[state_.sampler]);
    if (state_.isBlendingOff != bound_.isBlendingOff)
      state_.isBlendingOff ? glDisable(GL_BLEND) : glEnable(GL_BLEND);
    if (state_.blend != bound_.blend) blendAs(state_.blend);
    bound_ = state_;
    applyClip();
    glBindVertexArray(arrays_[shapes]);
    glBindBuffer(GL_ARRAY_BUFFER, buffers_[shapes]);
    if (shapes)
      glBufferData(GL_ARRAY_BUFFER, corners * sizeof(ShapeVertex), shapeVertices_.data(), GL_STREAM_DRAW);
    else
      glBufferData(GL_ARRAY_BUFFER, corners * sizeof(Vertex), vertices_.data(), GL_STREAM_DRAW);
    glDrawElements(GL_TRIANGLES, int(corners / 4 * 6), GL_UNSIGNED_SHORT, nullptr);
    vertices_.clear();
    shapeVertices_.clear();
  }

  // Returns the shader for this state, with the uniforms of the target and the masks up to date.
  Shader& shaderFor(const State& state) {
    Shader& shader = shaders_[int(state.paint)][masks_.size()][state.coversCorner];
    if (!shader.id) shader = makeShader(state.paint, int(masks_.size()), state.coversCorner);
    glUseProgram(shader.id);
    if (shader.targetVersion != targetVersion_) {
      glUniform2f(shader.sizeLocation, 2.0f / target_.width, (fromTop_ ? 2.0f : -2.0f) / target_.height);
      shader.targetVersion = targetVersion_;
    }
    if (shader.masksVersion != masksVersion_) {
      for (std::size_t i = 0; i < masks_.size(); ++i)
        glUniformMatrix3x2fv(shader.maskTransformLocations[i], 1, false, masks_[i].transform);
      shader.masksVersion = masksVersion_;
    }
    for (std::size_t i = 0; i < masks_.size(); ++i) {
      glActiveTexture(GL_TEXTURE1 + unsigned(i));
      glBindTexture(GL_TEXTURE_2D, masks_[i].texture);
    }
    return shader;
  }

  void blendAs(Blend blend) {
    switch (blend) {
      case Blend::normal:
        return glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
      case Blend::add:
        return glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
      case Blend::multiply:
        return glBlendFunc(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA);
      case Blend::erase:
        return glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
    }
  }

  void bindTarget(unsigned framebuffer, bool fromTop) {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, target_.width, target_.height);
    framebuffer_ = framebuffer;
    fromTop_ = fromTop;
    ++targetVersion_;
  }

  void applyClip() {
    int width = std::max(0, clip_.right - clip_.left), height = std::max(0, clip_.bottom - clip_.top);
    glScissor(clip_.left, fromTop_ ? clip_.top : target_.height - clip_.bottom, width, height);
  }

  void clearTo(const Colour& colour) {
    applyClip();
    glClearColor(float(colour.r * colour.a), float(colour.g * colour.a), float(colour.b * colour.a),
                 float(colour.a));
    glClear(GL_COLOR_BUFFER_BIT);
  }

  // Called when there are more masks than a shader supports. Everything inside the newest masks is painted to
  // an offscreen layer. The other masks are applied to this layer as a whole when it is closed.
  void openLayer() {
    if (openLayers_ == layers_.size()) layers_.emplace_back();
    Layer& layer = layers_[openLayers_++];
    if (layer.width != target_.width || layer.height != target_.height) {
      if (!layer.framebuffer)
        glGenFramebuffers(1, &layer.framebuffer);
      else
        textures_.drop(layer.texture);
      layer.width = target_.width;
      layer.height = target_.height;
      layer.texture = textures_.upload({layer.width, layer.height, {}});
      glBindFramebuffer(GL_FRAMEBUFFER, layer.framebuffer);
      glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, layer.texture, 0);
    }
    Pushed& pushed = pushed_.back();
    pushed.layered = true;
    pushed.outside = std::exchange(masks_, {});
    pushed.framebuffer = framebuffer_;
    pushed.fromTop = fromTop_;
    bindTarget(layer.framebuffer, true);
    clearTo(clear);
  }

  void closeLayer() {
    Pushed& pushed = pushed_.back();
    masks_ = pushed.outside;
    ++masksVersion_;
    bindTarget(pushed.framebuffer, pushed.fromTop);
    addQuad({Paint::picture, layers_[--openLayers_].texture, Blend::normal, smooth}, {},
            {0, 0, double(target_.width), double(target_.height)}, {~0u, ~0u, ~0u, ~0u}, false, false);
    flush();
  }

  std::function<void()> makeCurrent_;
  Target target_;
  long targetVersion_ = 0, masksVersion_ = 0;
  bool fromTop_ = true;
  unsigned framebuffer_ = 0;

  // `state_` is the state of the current batch, and `bound_` the state that is set in OpenGL.
  State state_, bound_;
  std::vector<Vertex> vertices_;
  std::vector<ShapeVertex> shapeVertices_;
  ClipRect clip_;
  std::vector<Mask> masks_;
  std::vector<Pushed> pushed_;
  std::vector<Layer> layers_;
  std::size_t openLayers_ = 0;

  Shader shaders_[int(Paint::kinds)][maxMasks + 1][2];
  // Index 0 is for `vertices_`, 1 for `shapeVertices_`; buffers_[2] contains the vertex indices.
  unsigned arrays_[2] = {}, buffers_[3] = {};
  unsigned samplers_[3] = {}, white_ = 0;  // white_: the texture of masks without a picture
  TextureCache textures_;
};

}  // namespace

std::unique_ptr<GlPainter> makeGlPainter(std::function<void()> makeCurrent) {
  return std::make_unique<BatchPainter>(std::move(makeCurrent));
}

}  // namespace engine
