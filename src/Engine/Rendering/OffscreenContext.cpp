/*
 * Makes an OpenGL ES 3 context through EGL for drawing without a window. The constructor opens a
 * display, chooses a format, makes the context with a tiny surface and makes it current. Failures
 * of the checked steps are thrown as an Error, which MakeOffscreenContext turns into a warning and
 * a null result.
 */
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/GlContext.h"

namespace Engine {
namespace {

// EGL keeps only the result of the thread's latest call, so this must come right after the call it
// judges.
void Check(bool worked, const char* what) {
  if (!worked) throw Error(std::string(what) + " failed with EGL error " + std::to_string(eglGetError()));
}

EGLDisplay OpenDisplay() {
  // Asked without a display, EGL lists the extensions of the library itself, or returns null if it
  // cannot. The surfaceless platform needs no window system; otherwise the default display has to
  // do.
  const char* extensions = eglQueryString(EGL_NO_DISPLAY, EGL_EXTENSIONS);
  if (extensions &&
      std::string_view(extensions).find("EGL_MESA_platform_surfaceless") != std::string_view::npos)
    if (EGLDisplay display =
            eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr))
      return display;
  return eglGetDisplay(EGL_DEFAULT_DISPLAY);
}

// Everything is drawn into frame buffers of our own, so it needs no surface.
class OffscreenContext : public GlContext {
 public:
  OffscreenContext() : _display(OpenDisplay()) {
    Check(_display != EGL_NO_DISPLAY, "Opening a display");
    Check(eglInitialize(_display, nullptr, nullptr), "Starting EGL");
    Check(eglBindAPI(EGL_OPENGL_ES_API), "Choosing OpenGL ES");
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT,
                             EGL_NONE};
    EGLConfig config;
    EGLint count = 0;
    Check(eglChooseConfig(_display, wanted, &config, 1, &count) && count > 0,
          "Finding an OpenGL ES 3 format");
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    _context = eglCreateContext(_display, config, EGL_NO_CONTEXT, version);
    Check(_context != EGL_NO_CONTEXT, "Making an OpenGL ES 3 context");
    const EGLint size[] = {EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE};
    // Not checked on purpose of the flow below: without a surface the context is made current with
    // EGL_NO_SURFACE, which works where EGL supports it, and MakeCurrent throws where it does not.
    _surface = eglCreatePbufferSurface(_display, config, size);
    MakeCurrent();
  }
  // The display stays open: other contexts may use it.
  ~OffscreenContext() override {
    // EGL puts off destroying a context or surface while it is current, so it is released first.
    eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (_surface != EGL_NO_SURFACE) eglDestroySurface(_display, _surface);
    eglDestroyContext(_display, _context);
  }

  void MakeCurrent() override {
    // The current context belongs to the thread, so the test holds only for the calling one.
    if (eglGetCurrentContext() != _context)
      Check(eglMakeCurrent(_display, _surface, _surface, _context), "Using an OpenGL ES 3 context");
  }

 private:
  EGLDisplay _display;
  EGLContext _context = EGL_NO_CONTEXT;
  EGLSurface _surface = EGL_NO_SURFACE;
};

}  // namespace

std::unique_ptr<GlContext> MakeOffscreenContext() try {
  return std::make_unique<OffscreenContext>();
} catch (const Error& error) {
  Log::Warning(std::string("Nothing can be drawn: ") + error.what());
  return nullptr;
}

}  // namespace Engine
