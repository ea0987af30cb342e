"""The pack that every book starts with: a child touches one of these to write a text of that size or width."""
from kit import *

HERE = "creator/Assets/Abc/"

for number, size in enumerate((34, 50, 68, 88)):
    picture(f"{HERE}Text/input_text{number or ''}.png", 160, 120, paper(160, 120, "#ffffff", 20),
            text("Abc", 80, 62, 150, 100, size, ("#1d6bb8", "#2c7f3a", "#c2451d", "#7a3fa0")[number]))

LINE = "#8a6f4d"
for number, width in enumerate((70, 130, 190), 1):
    picture(f"{HERE}Paragraph/para{number}.png", 220, 120, paper(220, 120, "#ffffff", 20),
            *(box(110 - width / 2, 24 + row * 20, width * (0.6 if row == 3 else 1), 9, 4.5, LINE) for row in range(4)))
