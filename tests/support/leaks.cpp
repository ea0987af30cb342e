// Leaks in libraries, which the leak checker has to ignore. libcrypto's belong to threads that a forked app
// doesn't have.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libdbus\nleak:CRYPTO_zalloc\n";
}
