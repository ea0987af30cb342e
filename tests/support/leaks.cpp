// Tells the leak checker to ignore leaks in libraries. For example, libcrypto allocates memory for each
// thread of the test. The app runs in a forked process, which gets a copy of this memory, but not the threads
// that refer to it. So the checker takes the memory for lost.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libdbus\nleak:CRYPTO_zalloc\n";
}
