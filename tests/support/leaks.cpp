// What the libraries below us never give back, and the leak checker shall not count as ours. libcrypto's is
// that of threads which a forked app doesn't have.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libdbus\nleak:CRYPTO_zalloc\n";
}
