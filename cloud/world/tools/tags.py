"""Writes the XML elements of the app's files."""
from xml.sax.saxutils import quoteattr


def tag(name, values, *inside):
    given = "".join(f" {key}={quoteattr(str(value))}" for key, value in values.items())
    return f"<{name}{given}>{''.join(inside)}</{name}>" if inside else f"<{name}{given}/>"
