#include "engine/paint/surface.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>

#include <QBuffer>
#include <QImage>
#include <stdexcept>

#include "engine/stage/background.h"
#include "engine/stage/node.h"

namespace engine {
namespace {

std::unique_ptr<GlPainter>& currentPainter() {
  static std::unique_ptr<GlPainter> painter;
  return painter;
}

// Creates an OpenGL context without a display or window. Mesa supports this on every machine, with
// software rendering.
std::function<void()> offscreenContext() {
  setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);  // GPUs of small and old computers lack OpenGL 3.3
  EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
  EGLContext context = EGL_NO_CONTEXT;
  if (eglInitialize(display, nullptr, nullptr) && eglBindAPI(EGL_OPENGL_API)) {
    const EGLint attributes[] = {EGL_CONTEXT_MAJOR_VERSION,
                                 3,
                                 EGL_CONTEXT_MINOR_VERSION,
                                 3,
                                 EGL_CONTEXT_OPENGL_PROFILE_MASK,
                                 EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT,
                                 EGL_NONE};
    context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
  }
  if (context == EGL_NO_CONTEXT)
    throw std::runtime_error("OpenGL 3.3 is missing (Debian package libgl1-mesa-dri)");
  return [=] { eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context); };
}

// The framebuffer for offscreen rendering. With software rendering, creating it takes longer than painting
// most pictures, so it is kept for the next picture of the same size.
struct Surface {
  int width = 0, height = 0;
  unsigned framebuffer = 0, pixels = 0;

  void clear() {
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteRenderbuffers(1, &pixels);
    *this = {};
  }
  void make(int wide, int high) {
    clear();
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glGenRenderbuffers(1, &pixels);
    glBindRenderbuffer(GL_RENDERBUFFER, pixels);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width = wide, height = high);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, pixels);
  }
} surface;

}  // namespace

GlPainter& painter() {
  if (!currentPainter()) currentPainter() = makeGlPainter(offscreenContext());
  return *currentPainter();
}

void setPainter(std::unique_ptr<GlPainter> painter) {
  if (currentPainter()) {
    currentPainter()->makeCurrent();
    surface.clear();
  }
  currentPainter() = std::move(painter);
}

Pixels paintPixels(const Box& part, int width, int height, const std::function<void(Painter&)>& draw,
                   Colour background) {
  Pixels pixels{width, height, std::vector<std::uint32_t>(std::size_t(width) * height)};
  GlPainter& painter = engine::painter();
  painter.makeCurrent();
  if (surface.width != width || surface.height != height) surface.make(width, height);

  double x = width / part.width(), y = height / part.height();
  painter.begin(
      {surface.framebuffer, width, height, {x, 0, 0, y, -part.left * x, -part.top * y}, background});
  draw(painter);
  painter.end();
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.rgba.data());
  return pixels;
}

Pixels screenPixels(double pixelsPerUnit) {
  return paintPixels({0, 0, canvasWidth, canvasHeight}, int(canvasWidth * pixelsPerUnit),
                     int(canvasHeight * pixelsPerUnit), paintStage, backgroundColour());
}

static Bytes fileOf(const Pixels& pixels, QImage::Format format, const char* kind, int quality) {
  QImage image(reinterpret_cast<const uchar*>(pixels.rgba.data()), pixels.width, pixels.height,
               pixels.width * 4, format);
  QByteArray bytes;
  QBuffer buffer(&bytes);
  image.save(&buffer, kind, quality);
  return bytes.toStdString();
}
Bytes pngOf(const Pixels& pixels) { return fileOf(pixels, QImage::Format_RGBA8888_Premultiplied, "PNG", -1); }
Bytes jpegOf(const Pixels& pixels) { return fileOf(pixels, QImage::Format_RGBX8888, "JPEG", 90); }

}  // namespace engine
