"""Draws the buttons and the hint for the preview, in which children read the books that they have made."""
from kit import *

HERE = "creator/"

button(HERE + "edit.png", 64, 64, CHILD, icon="ph:pencil-simple-fill")
button(HERE + "snap.png", 64, 64, CHILD, icon="ph:camera-fill")

# With the button `snap`, children take a photo of a frame or of the title page. The app puts this stamp into
# a corner of each photo. The stamp has a rim, so that it is visible on dark pages. It is translucent, so that
# text behind it stays readable.
picture(HERE + "snap_copyright.png", 190, 62,
        '<g opacity=".6" stroke="#ffffff" stroke-width="3" stroke-linejoin="round" paint-order="stroke">',
        '<g stroke-width="38">', put("ph:book-open-fill", 90, 51, 20, GREEN), "</g>", text("Storymint", 144, 51, 84, 24, 17, GREEN), "</g>")

# With these buttons, children record and play their own voice. While a child records, the app shows
# `recording` in place of `rec_btn`. While the voice plays, it shows `stop_btn` in place of `play_btn`.
for name, colour, icon in (("rec_btn", CHILD, "ph:microphone-fill"), ("play_btn", GO, "ph:play-fill"),
                           ("stop_btn", STOP, "ph:stop-fill")):
    badge(f"{HERE}assets/{name}.png", 72, colour, icon)
picture(HERE + "assets/recording.png", 72, 72, key(72, 72, STOP, 35.5), put("ph:microphone-fill", 36, 34.5, 36, "#ffffff"),
        '<path d="M17 23Q11 34 17 46M55 23Q61 34 55 46" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round"/>')
bubble(HERE + "assets/record_help.png", 400, 170, "Hold the microphone while you tell your story!", "parrot", (46, 2))
