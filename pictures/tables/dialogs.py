"""Draws the panels on which users of the reader and the creator register, sign in and rate books.

The app adds buttons to these panels. The comments above the panels say where on the screen."""
from kit import *

for half in ("Reader", "creator"):
    here = f"{half}/assets/registration/"
    high = 80 if half == "Reader" else 60  # the app reserves this height for each entry field

    # The parental gate has this heading.
    picture(f"{half}/assets/text1.png", 320, 50, put("ph:lock-key-fill", 40, 25, 38, INFO), text("For grown-ups", 182, 25, 240, 50, 32))

    # The app adds:
    # - the button "Register": centre (402, 516)
    # - the button "Login": centre (622, 516)
    panel(here + "features_page.png", 700, 480, "Join us!",
          *(put(drawing, x, 262, 110) + text(words, x, 374, 214, 100, 24) for x, drawing, words in (
              (292, "artist-palette", "Make books of your own"),
              (512, "books", "Publish them for other children"),
              (732, "school", "Join your class"))))
    button(here + "register_button.png", 190, 64, GO, "Register", size=30)
    button(here + "login_button1.png", 190, 64, INFO, "Login", size=30)

    # The app adds:
    # - the button "Sign up": centre (512, 606)
    # - in the creator, two info buttons: on the right of the fields
    labels = (("Full name", "E-mail", "Username", "Password", "Password again") if half == "Reader" else
              ("E-mail", "Full name", "Child’s age", "Username", "Password", "Password again"))
    panel(here + "register_page.png", 720, 672, "Register",
          hill([(150, 628), (340, 604), (640, 636), (880, 606)], "#a9dc9a"), reader("fox", 236, 660, 100, BLUE),
          reader("bear", 326, 664, 106, GREEN), reader("rabbit-face", 782, 660, 100, YELLOW),
          fields=[(630, 138 + i * (high + 9), 320, high, label) for i, label in enumerate(labels)])
    button(here + "signup_button.png", 190, 60, GO, "Sign up", size=30)

    # The app adds:
    # - the button "Reset password": centre (402, 490)
    # - the button "Login": centre (622, 490)
    panel(here + "login_page.png", 580, 460, "Login",
          hill([(220, 452), (380, 424), (620, 456), (810, 430)], "#a9dc9a"), reader("fox", 272, 548, 80, BLUE), reader("rabbit-face", 752, 548, 80, YELLOW),
          fields=[(610, 252, 300, high, "Username"), (610, 252 + high + 12, 300, high, "Password")])
    button(here + "login_button.png", 170, 60, GO, "Login", size=28)
    button(here + "reset_password_btn.png", 170, 60, PLAIN, "Reset password", size=22)

    # The app adds the button "OK", with its centre at (512, 452).
    panel(here + "reset_password_page.png", 580, 360, "Reset password",
          hill([(220, 452), (380, 430), (620, 458), (810, 432)], "#a9dc9a"), put("locked-with-key", 300, 462, 70), put("love-letter", 724, 462, 60, turn=8),
          text("We’ll send a new password to this address.", 512, 396, 500, 30, 21),
          fields=[(600, 318, 320, high, "E-mail")])

panel("Reader/assets/registration/user_stat_page.png", 580, 420, "You are signed in",
      text("Happy reading!", 512, 258, 500, 50, 32),
      hill([(220, 470), (400, 440), (620, 476), (810, 450)], "#a9dc9a"),
      reader("fox", 400, 520, 130, BLUE), reader("bear", 540, 524, 140, GREEN),
      reader("rabbit-face", 670, 520, 124, YELLOW))

# The app adds:
# - a message from the administrators of the services: between x 212 and 812, and between y 196 and 326
# - the button "Write to us": centre (512, 376)
panel("creator/assets/registration/user_stat_page.png", 700, 500, "You are signed in",
      hill([(160, 530), (340, 492), (620, 536), (870, 500)], "#a9dc9a"),
      reader("fox", 300, 584, 130, BLUE), reader("bear", 512, 588, 136, GREEN),
      reader("rabbit-face", 724, 584, 124, YELLOW), put("love-letter", 236, 400, 54, turn=-10), put("artist-palette", 786, 400, 58, turn=10))

# The app adds:
# - five stars in a row: centres between (320, 330) and (704, 330)
# - the button "Rate": centre (512, 462)
panel("Reader/assets/registration/rate_page.png", 620, 400, "How did you like it?",
      hill([(200, 490), (380, 458), (640, 484), (830, 452)], "#a9dc9a"), reader("fox", 290, 532, 118, BLUE), reader("rabbit-face", 736, 532, 112, YELLOW),
      *(put("star", x, y, size, turn=turn, alpha=0.55) for x, y, size, turn in (
          (250, 250, 26, -12), (790, 264, 30, 14), (236, 396, 20, 8), (796, 400, 22, -8))))
button("Reader/assets/registration/rate.png", 190, 64, GO, "Rate", size=30)
