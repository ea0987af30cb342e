"""The preview, which plays a child's book. Its title page is in creator.py."""
from kit import *

HERE = "creator/"

button(HERE + "edit.png", 64, 64, CHILD, icon="ph:pencil-simple-fill")
button(HERE + "snap.png", 64, 64, CHILD, icon="ph:camera-fill")

# The stamp on photos, with a rim for dark backgrounds. It is translucent, since a page may have text in this corner.
picture(HERE + "snap_copyright.png", 190, 62,
        '<g opacity=".6" stroke="#ffffff" stroke-width="3" stroke-linejoin="round" paint-order="stroke">',
        '<g stroke-width="38">', put("ph:book-open-fill", 90, 51, 20, GREEN), "</g>", text("Storymint", 144, 51, 84, 24, 17, GREEN), "</g>")

# The buttons for the child's own voice. The two buttons of a pair have the same position.
for name, colour, icon in (("rec_btn", CHILD, "ph:microphone-fill"), ("play_btn", GO, "ph:play-fill"),
                           ("stop_btn", STOP, "ph:stop-fill")):
    badge(f"{HERE}assets/{name}.png", 72, colour, icon)
picture(HERE + "assets/recording.png", 72, 72, key(72, 72, STOP, 35.5), put("ph:microphone-fill", 36, 34.5, 36, "#ffffff"),
        '<path d="M17 23Q11 34 17 46M55 23Q61 34 55 46" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round"/>')
bubble(HERE + "assets/record_help.png", 400, 170, "Hold the microphone while you tell your story!", "parrot", (46, 2))
