"""The account overlays: sign in, sign up, passwords, the user's page."""
from kit import *

HERE = "assets/registration/"

button(HERE + "signin.png", 114, 52, GO, "Sign in")
button(HERE + "signup.png", 114, 52, INFO, "Sign up")
button(HERE + "reset_password.png", 114, 52, PLAIN, "Reset password")

panel(HERE + "login_page_global.png", 520, 540, "Welcome back!",
      put("fox", 420, 440, 110), put("rabbit-face", 560, 440, 110),
      fields=[(567, 227, 200, "Username"), (567, 307, 200, "Password")])
badge("Reader/assets/close_button.png", 44, STOP, "ph:x-bold")
