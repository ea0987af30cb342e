"""The logo of the school in a new installation."""
from kit import *

picture("schoollogo.png", 120, 80, put("school", 60, 40, 76))
