// A development aid: keeps the printed lines, and shows them on a panel that a shake opens and closes.
// No module of the app loads it; it is switched on by code that calls it.
#pragma once

#include "app/fields.h"

namespace app::debugconsole {

void enableDebugPrint();  // from here on printed lines are kept
void disableDebugPrint();

void setBufferLength(double lines = 100);
void setFontSize(double size = 32);
void setBackgroundColor(double r = 1, double g = 1, double b = 1);
void setConsoleWidth(double width = canvasWidth);

Group showDebugConsole();
void hideDebugConsole();

void enableDebugPrintConsole();  // a shake shows or hides the panel
void disableDebugPrintConsole();

}  // namespace app::debugconsole
