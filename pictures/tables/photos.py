"""Draws the pictures for photo slots, which are places in a book where children add a photo of their face."""
from kit import *

HERE = "Reader/assets/"

# When a child touches a slot without a photo, this panel opens with the buttons "Camera" and "My photos".
# When a child touches a photo, the panel opens with the buttons "Move it", "Remove" and "Remove all", and is
# 1.3 times as large.
panel(HERE + "image_page.png", 460, 280, "Your photo")
button(HERE + "snap.png", 160, 130, GO, "Camera", "ph:camera-fill", 28)
button(HERE + "gallery_pick.png", 160, 130, INFO, "My photos", "ph:images-fill", 28)

button(HERE + "edit_user_img.png", 150, 140, GO, "Move it", "ph:hand-grabbing-fill", 26)
button(HERE + "delete_user_img.png", 150, 140, STOP, "Remove", "ph:trash-fill", 26)
button(HERE + "delete_all_button.png", 150, 140, STOP, "Remove all", "ph:user-minus-fill", 26)

# The app adds the buttons "Yes" and "No" to these panels, with their centres at y 446 on the screen.
for name, question in (("delete_page", "Take this photo out of the book?"),
                       ("delete_all_page", "Take all photos of this person out of the book?")):
    panel(f"{HERE}{name}.png", 520, 320, "Are you sure?", text(question, 512, 326, 440, 90, 30))
button(HERE + "yes.png", 150, 60, STOP, "Yes", size=30)
button(HERE + "no.png", 150, 60, PLAIN, "No", size=30)

# The ring marks the part of the photo that is kept.
picture(HERE + "crop_area.png", 240, 240,
        '<path d="M0 20Q0 0 20 0H220Q240 0 240 20V220Q240 240 220 240H20Q0 240 0 220ZM120 5A115 115 0 1 0 120 235A115 115 0 '
        '1 0 120 5Z" '
        'fill="#000" opacity=".45"/>'
        '<circle cx="120" cy="120" r="115" fill="none" stroke="#47301c" stroke-width="9"/>'
        '<circle cx="120" cy="120" r="115" fill="none" stroke="#ffc93c" stroke-width="5" stroke-dasharray="20 8.9"/>',
        put("ph:arrows-out-cardinal-bold", 120, 120, 40, "#ffffff", alpha=0.7))
button(HERE + "crop_button.png", 130, 60, GO, "OK", "ph:crop-bold", 30)
button(HERE + "cancel_crop_btn.png", 130, 60, PLAIN, "Cancel", size=28)

# A slot without a photo shows this face, unless the book has another picture for the slot. The name of the
# face in books is "res/face". The picture of the page covers everything that is outside of the face's ring.
picture(HERE + "face.png", 200, 200,
        '<circle cx="100" cy="100" r="96" fill="#fff3d6" stroke="#b07a3c" stroke-width="5" stroke-dasharray="14 9"/>'
        '<g fill="#c79a62"><circle cx="68" cy="84" r="9"/><circle cx="132" cy="84" r="9"/></g>'
        '<path d="M66 112Q100 146 134 112" fill="none" stroke="#c79a62" stroke-width="8" stroke-linecap="round"/>',
        f'<g transform="translate(121 119)">{key(56, 56, CHILD, 27.5)}</g>', put("ph:camera-plus-fill", 149, 145, 34, INK))

# These two hints are below a slot, and their tails point at it.
bubble(HERE + "take_pic_help.png", 360, 176, "Touch the face, and put your photo here!", "camera-with-flash", (200, 0), ok=True)
bubble(HERE + "adjust_pic_help.png", 360, 126, "Touch your photo to move it or to change it.", "backhand-index-pointing-up",
       (180, 0))
# The app adds the button "OK" to this hint, 46 units below the hint's centre.
picture(HERE + "adjust_crop_mask_help.png", 440, 190, box(2, 6, 436, 182, 28, "#3a2610", 'opacity=".3"'),
        box(2, 2, 436, 182, 28, "#ffffff"),
        put("selfie", 62, 66, 84), text("Move the ring with one finger. Make it larger or smaller with two.", 268, 66, 310,
                                        100, 24))
