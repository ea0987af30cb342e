"""Draws the panels on which users sign in or up, change their password, and see their own page and orders."""
from kit import *
from kit.friends import friend

HERE = "assets/registration/"

# On the panel for signing in, the first three of these buttons are in a row. Their centres are 120 units
# apart, so they can't be wider than that.
button(HERE + "signin.png", 114, 52, GO, "Sign in")
button(HERE + "signup.png", 114, 52, INFO, "Sign up")
button(HERE + "reset_password.png", 114, 52, INFO, "Reset password")
button(HERE + "change_password.png", 130, 52, INFO, "Change password")
button(HERE + "signout.png", 114, 52, STOP, "Sign out")
button("assets/contact_us.png", 124, 52, GO, "Write to us")
button("assets/sales_status_btn.png", 124, 52, INFO, "Order status")
button("assets/reviewer_btn.png", 200, 70, INFO, "Review", "ph:magnifying-glass-bold", 32)

MEADOW = "#a9dc9a"

panel(HERE + "login_page_global.png", 520, 540, "Sign in or sign up",
      hill([(240, 500), (400, 478), (600, 506), (790, 480)], MEADOW),
      reader("fox", 412, 522, 124, BLUE), reader("rabbit-face", 600, 522, 124, YELLOW),
      fields=[(582, 227, 330, 60, "Username"), (582, 307, 330, 60, "Password")])

panel(HERE + "register_page.png", 640, 650, "Come and join us!",
      hill([(180, 530), (360, 500), (600, 540), (850, 510)], MEADOW),
      reader("bear", 290, 600, 140, GREEN), reader("cat-face", 440, 604, 130, RED),
      stand("hatching-chick", 550, 612, 64),
      fields=[(642, 142, 330, 60, "Full name"), (642, 212, 330, 60, "E-mail"), (642, 282, 330, 60, "Username"),
              (642, 352, 330, 60, "Password")])

panel(HERE + "reset_password_page_global.png", 480, 420, "Forgot it?",
      text("Or type your e-mail address: that’s where the new password goes.", 512, 362, 400, 60, 21),
      put("locked-with-key", 400, 470, 110),
      fields=[(577, 282, 300, 60, "Username")])

panel(HERE + "change_password_page.png", 520, 540, "A new password",
      put("key", 334, 548, 84, turn=-10),
      fields=[(607, 252, 270, 60, "Old password"), (607, 362, 270, 60, "New password"),
              (607, 458, 270, 60, "New password again")])

panel(HERE + "change_password_page_upgrade.png", 660, 670, "Choose a new password",
      text("Storymint has grown. Please choose a new password, so that your books come along.", 512, 172, 560, 70, 22),
      text("Username", 370, 262, 150, 50, 23, align="end"), text("Age", 370, 582, 150, 50, 23, align="end"), reader("panda", 786, 298, 80, RED),
      fields=[(567, 342, 350, 60, "New password"), (567, 422, 350, 60, "And again"), (567, 502, 350, 60, "School")])

panel(HERE + "user_info_page.png", 720, 530, "My page",
      text("Name", 268, 245, 90, 30, 22, align="end"), text("Post for you", 256, 417, 88, 70, 22, align="end"), content_area(557, 417, 580, 152),
      hill([(150, 540), (330, 522), (560, 546), (880, 520)], MEADOW), stand("tulip", 186, 536, 30), stand("sunflower", 842, 532, 38),
      reader("panda", 770, 336, 130, RED), put("love-letter", 226, 360, 50, turn=-8), stand("hatching-chick", 796, 586, 50))
picture(HERE + "referral_code_txt.png", 110, 30, text("Referral code", 109, 15, 108, 30, 17, align="end"))

panel(HERE + "referal_code_info.png", 700, 500, "Your referral code",
      *(put(drawing, 262, y, 78) + text(words, 330, y, 480, 84, 25, align="start") for y, drawing, words in (
          (246, "clipboard", "Copy the code of your school with the button beside it."),
          (364, "incoming-envelope", "Send it to a friend who teaches at another school."),
          (482, "school", "Your friend gives us the code when the school joins Storymint."))),
      colour=INFO)

panel("assets/sales_status_bg.png", 940, 620, "My orders",
      text("Book", 86, 160, 300, 40, 28, align="start"),
      text("Where it is now", 602, 160, 300, 40, 28, align="start"), content_area(512, 402, 876, 436),
      colour=INFO)

# The app adds a list of roles on the right of "I am a". It also adds the button "Sign up", with its centre at
# (662, 542) on the screen.
panel(HERE + "get_user_role_bg.png", 480, 480, "Who are you?",
      hill([(272, 470), (400, 440), (560, 476), (760, 446)], MEADOW), text("I am a", 456, 374, 150, 40, 27, align="end"),
      put("school", 360, 264, 130), put("house-with-garden", 660, 268, 116), text("or", 512, 276, 80, 40, 27),
      reader("fox", 356, 564, 120, BLUE), reader("rabbit-face", 496, 566, 116, YELLOW))

# On this panel, users write to the administrators of the services. The app adds, at these positions on the
# screen:
# - the heading: centre (342, 100)
# - the close button: centre (779, 92)
# - the text field: centre (487, 270), 450 wide and 300 high
# - the button "Send": centre (712, 534)
picture("assets/message_page.png", 594, 560, paper(594, 560, radius=28),
        f'<clipPath id="letter">{box(6, 6, 582, 548, 22, "#fff")}</clipPath><g clip-path="url(#letter)">',
        *(f'<path d="M{x} 0h26l-18 20h-26Z" fill="{RED if x % 96 else BLUE}"/>' for x in range(0, 640, 48)),
        '<g transform="translate(-215 -62)">',
        hill([(215, 556), (380, 530), (560, 552), (810, 520)], "#a9dc9a"),
        put("love-letter", 764, 190, 50, turn=10), put("envelope", 756, 282, 46, turn=-12), put("love-letter", 770, 372, 42, turn=8),
        stand("postbox", 300, 590, 110), friend("fox", 410, 594, 140, "wave", BLUE), friend("rabbit-face", 520, 594, 140, "hold", RED),
        put("envelope", 520, 556, 44), "</g></g>")
# The colour picker has a wooden frame. This picture decorates the frame, beside the chosen colour.
picture("assets/pick_colour.png", 270, 92, friend("fox", 226, 88, 88, "point", BLUE), stand("artist-palette", 150, 88, 62),
        put("crayon", 88, 60, 50, turn=20), put("paintbrush", 36, 58, 56))
