"""Paints pictures by calling the SVG library directly. This is faster than starting a program for each picture,
and JPEG files can be saved without a PNG file as an intermediate step."""
import ctypes
import functools
import os
from ctypes import POINTER, byref, c_char_p, c_double, c_int, c_ubyte, c_uint, c_ulong, c_void_p

QUALITY = 73  # of JPEGs

os.environ["TJ_OPTIMIZE"] = "1"  # makes libjpeg-turbo write smaller JPEGs


class Area(ctypes.Structure):
    _fields_ = [(side, c_double) for side in ("x", "y", "width", "height")]


class Error(ctypes.Structure):
    _fields_ = [("domain", c_int), ("code", c_int), ("message", c_char_p)]


@functools.cache
def library(file, **return_types):
    """Loads a library. `return_types` is only for functions that don't return an int."""
    found = ctypes.CDLL(file)
    for function, kind in return_types.items():
        getattr(found, function).restype = kind
    return found


gio = library("libgio-2.0.so.0", g_memory_input_stream_new_from_data=c_void_p)
rsvg = library("librsvg-2.so.2", rsvg_handle_new_from_stream_sync=c_void_p)
cairo = library("libcairo.so.2", cairo_image_surface_create=c_void_p, cairo_create=c_void_p,
                cairo_image_surface_get_data=POINTER(c_ubyte))
jpeg = library("libturbojpeg.so.0", tjInitCompress=c_void_p, tjGetErrorStr2=c_char_p)
VERSION = ".".join(str(c_uint.in_dll(rsvg, f"rsvg_{part}_version").value) for part in ("major", "minor", "micro"))


def save(picture, target, scale=1):
    """Saves a PNG or JPEG file, depending on the extension."""
    paint(picture, scale, lambda *painted: (save_jpeg if target.suffix == ".jpg" else save_png)(target, *painted))


def opacity(picture):
    """Returns the alpha of each pixel, row by row."""
    return paint(picture, 1, lambda surface, width, height:
                 ctypes.string_at(cairo.cairo_image_surface_get_data(surface), 4 * width * height)[3::4])


def paint(picture, scale, use):
    width, height, svg = picture.width * scale, picture.height * scale, picture.svg().encode()
    surface = c_void_p(cairo.cairo_image_surface_create(0, width, height))
    pen = c_void_p(cairo.cairo_create(surface))
    stream = c_void_p(gio.g_memory_input_stream_new_from_data(svg, len(svg), None))
    error, unlimited = POINTER(Error)(), 1
    drawing = c_void_p(rsvg.rsvg_handle_new_from_stream_sync(stream, None, unlimited, None, byref(error)))
    try:
        if not drawing or not rsvg.rsvg_handle_render_document(drawing, pen, byref(Area(0, 0, width, height)), byref(error)):
            raise SystemExit(f"pictures: {picture.path} can't be painted: {error.contents.message.decode()}")
        cairo.cairo_surface_flush(surface)
        return use(surface, width, height)
    finally:
        for thing in filter(None, (drawing, stream)):
            gio.g_object_unref(thing)
        cairo.cairo_destroy(pen)
        cairo.cairo_surface_destroy(surface)


def save_png(target, surface, *_):
    if cairo.cairo_surface_write_to_png(surface, str(target).encode()):
        raise SystemExit(f"pictures: {target} can't be written")


def save_jpeg(target, surface, width, height):
    packed, size = POINTER(c_ubyte)(), c_ulong()
    blue_first, halved_colours = 3, 2
    tool = c_void_p(jpeg.tjInitCompress())
    if jpeg.tjCompress2(tool, cairo.cairo_image_surface_get_data(surface), width, 0, height, blue_first, byref(packed), byref(size),
                        halved_colours, QUALITY, 0):
        raise SystemExit(f"pictures: {target}: {jpeg.tjGetErrorStr2(tool).decode()}")
    target.write_bytes(ctypes.string_at(packed, size.value))
    jpeg.tjFree(packed)
    jpeg.tjDestroy(tool)
