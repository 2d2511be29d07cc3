// What the graphics driver and the font configuration keep until the program ends is not ours to free.
extern "C" {
const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libSDL2-2.0\nleak:_dri.so\nleak:libEGL\nleak:libGLX\n";
}
// The leak checker misjudges some memory that libraries keep for each thread and reads where nothing is:
// "Tracer caught signal 11". It finds that memory without being told as well.
const char* __asan_default_options();
const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
// It tells libraries by their names, which it only knows while they are loaded.
int dlclose(void*) { return 0; }
// Only tests/fuzz wants to know which code has run.
void __sanitizer_cov_trace_pc();
void __sanitizer_cov_trace_pc() {}
}
