// Random faults of the network, the disk and the battery. The same seed causes the same faults.
#pragma once

#include <random>

#include "tests/support/app.h"
#include "tests/support/cloud.h"

class RandomFaults {
 public:
  RandomFaults(Cloud& cloud, unsigned seed) : cloud_(cloud), random_(seed) {}

  int randomUpTo(int n) { return int(random_() % n) + 1; }  // 1 to n

  // Chooses a fault, or none, for what `app` does next.
  void prepare(App& app) {
    const char* kinds[] = {"503", "cut", "refused", "lost"};
    const int fault = randomUpTo(4);
    hasDiskFault = fault == 2;
    if (fault == 1)
      cloud_.fail({{.service = randomUpTo(2) == 1 ? "web" : "storage",
                    .how = kinds[randomUpTo(4) - 1],
                    .first = randomUpTo(5),
                    .count = 1}});
    if (const int n = fault == 2 ? randomUpTo(60) : 0)
      n % 2 ? app.fillDiskAtOperation(n) : app.failDiskOperation(n);
    if (fault == 3) app.dieAtDiskOperation(randomUpTo(60));
  }
  // Whether the last `prepare` has chosen a fault of the disk: it is full, or one of its operations fails.
  bool hasDiskFault = false;
  void removeFrom(App& app) {
    cloud_.heal();
    if (app.running()) app.clearDiskFault();
  }

 private:
  Cloud& cloud_;
  std::mt19937 random_;
};
