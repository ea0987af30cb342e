// A day on which network, disk and batteries fail now and then; the same one for the same seed.
#pragma once

#include <random>

#include "tests/support/app.h"
#include "tests/support/cloud.h"

class Mishaps {
 public:
  Mishaps(Cloud& cloud, unsigned seed) : cloud_(cloud), random_(seed) {}

  int upTo(int n) { return int(random_() % n) + 1; }

  // Something of what `app` does next may fail.
  void prepare(App& app) {
    const char* hows[] = {"503", "cut", "refused", "lost"};
    const int fault = upTo(4);
    isDiskFull = fault == 2;
    if (fault == 1)
      cloud_.fail({{.service = upTo(2) == 1 ? "web" : "storage",
                    .how = hows[upTo(4) - 1],
                    .first = upTo(5),
                    .count = 1}});
    if (const int n = fault == 2 ? upTo(60) : 0) n % 2 ? app.fillDisk(n) : app.failOperation(n);
    if (fault == 3) app.dieAtOperation(upTo(60));
  }
  bool isDiskFull = false;  // for what was prepared last
  void end(App& app) {
    cloud_.heal();
    if (app.running()) app.failOperation(0);
  }

 private:
  Cloud& cloud_;
  std::mt19937 random_;
};
