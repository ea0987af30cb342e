// A development aid: records printed lines and shows them on a panel; shaking the device opens and closes it.
// The app itself doesn't use it.
#pragma once

#include "app/globals.h"

namespace app::debugconsole {

void enableDebugPrint();  // starts recording printed lines
void disableDebugPrint();

void setBufferLength(double lines = 100);
void setFontSize(double size = 32);
void setBackgroundColor(double r = 1, double g = 1, double b = 1);
void setConsoleWidth(double width = canvasWidth);

Group showDebugConsole();
void hideDebugConsole();

void enableDebugPrintConsole();  // shaking the device shows or hides the panel
void disableDebugPrintConsole();

}  // namespace app::debugconsole
