// Leaks in libraries, which the leak checker has to ignore. The memory of libcrypto belongs to threads
// that don't exist in a forked app.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libdbus\nleak:CRYPTO_zalloc\n";
}
