#include "engine/paint/surface.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>

#include <QBuffer>
#include <QImage>
#include <stdexcept>

#include "engine/stage/node.h"

namespace engine {
namespace {

std::unique_ptr<GlPainter>& current() {
  static std::unique_ptr<GlPainter> painter;
  return painter;
}

// OpenGL without a display or window: Mesa offers it on any machine.
std::function<void()> contextInMemory() {
  EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
  EGLContext context = EGL_NO_CONTEXT;
  if (eglInitialize(display, nullptr, nullptr) && eglBindAPI(EGL_OPENGL_API)) {
    const EGLint wishes[] = {EGL_CONTEXT_MAJOR_VERSION,
                             3,
                             EGL_CONTEXT_MINOR_VERSION,
                             3,
                             EGL_CONTEXT_OPENGL_PROFILE_MASK,
                             EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT,
                             EGL_NONE};
    context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, wishes);
  }
  if (context == EGL_NO_CONTEXT)
    throw std::runtime_error("There is no OpenGL 3.3 to paint with (libgl1-mesa-dri has it)");
  return [=] { eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context); };
}

}  // namespace

GlPainter& painter() {
  if (!current()) current() = openGlPainter(contextInMemory());
  return *current();
}

void setPainter(std::unique_ptr<GlPainter> painter) { current() = std::move(painter); }

Pixels paintPixels(const Box& part, int width, int height, const std::function<void(Painter&)>& draw,
                   Colour ground) {
  Pixels pixels{width, height, std::vector<std::uint32_t>(std::size_t(width) * height)};
  GlPainter& painter = engine::painter();
  painter.makeCurrent();
  unsigned framebuffer = 0, texture = 0;
  glGenFramebuffers(1, &framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glGenRenderbuffers(1, &texture);
  glBindRenderbuffer(GL_RENDERBUFFER, texture);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, texture);

  double x = width / part.width(), y = height / part.height();
  painter.begin({framebuffer, width, height, {x, 0, 0, y, -part.left * x, -part.top * y}, ground});
  draw(painter);
  painter.end();
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.rgba.data());
  glDeleteFramebuffers(1, &framebuffer);
  glDeleteRenderbuffers(1, &texture);
  return pixels;
}

Pixels screenPixels(double pixelsPerUnit) {
  return paintPixels({0, 0, canvasWidth, canvasHeight}, int(canvasWidth * pixelsPerUnit),
                     int(canvasHeight * pixelsPerUnit), paintStage, black);
}

Bytes pngOf(const Pixels& pixels) {
  QImage image(reinterpret_cast<const uchar*>(pixels.rgba.data()), pixels.width, pixels.height,
               pixels.width * 4, QImage::Format_RGBA8888_Premultiplied);
  QByteArray bytes;
  QBuffer buffer(&bytes);
  image.save(&buffer, "PNG");
  return bytes.toStdString();
}

}  // namespace engine
