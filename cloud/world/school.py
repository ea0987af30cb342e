"""The logo of the school that a new service starts with."""
from kit import *

picture("schoollogo.png", 120, 80, put("school", 60, 40, 76))
