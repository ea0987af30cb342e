// Tells the leak checker which leaks to ignore: those in libraries. libcrypto has memory for each thread of
// the test. The app runs in a fork of the test, which doesn't have these threads, so there the memory looks
// lost.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libdbus\nleak:CRYPTO_zalloc\n";
}
