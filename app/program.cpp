// The program: opens the app in a window.
#include "engine/window/window.h"

int main() {
  return engine::runApp({.title = "Storymint", .start = [] {}});
}
