/*
 * Handles vector art as text until the moment it becomes pixels. `ReadSvg` splits a file into its
 * frame and its inner shapes, `Recolored` and `Placed` rework such shapes as strings, and
 * `Rasterized` wraps them in a new SVG root for librsvg. Nothing before that last step parses the
 * shapes, so a mistake in them shows only there.
 */
#include "Drawing.h"

#include <fmt/format.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <stdexcept>

Drawing ReadSvg(std::string_view text) {
  size_t start = text.find("<svg");
  size_t inside = start == text.npos ? text.npos : text.find('>', start);
  // The last closing tag, so that SVG elements nested in the shapes stay whole.
  size_t end = text.rfind("</svg>");
  if (inside == text.npos || end == text.npos || end < inside) {
    throw std::runtime_error("isn't an SVG file");
  }
  std::string_view head = text.substr(start, inside - start);
  size_t box = head.find("viewBox=\"");
  Drawing drawing;
  Frame& frame = drawing.frame;
  // The 9 skips `viewBox="`. The numbers must be parted by spaces: "0 0 400 400" gives four, while
  // "0,0,400,400" stops after the first and is refused.
  if (box == head.npos || std::sscanf(std::string(head.substr(box + 9)).c_str(), "%lf %lf %lf %lf",
                                      &frame.x, &frame.y, &frame.width, &frame.height) != 4) {
    throw std::runtime_error("has no view box");
  }
  drawing.shapes = text.substr(inside + 1, end - inside - 1);
  return drawing;
}

std::string Recolored(std::string_view shapes, const Recoloring& colors) {
  std::string result;
  result.reserve(shapes.size());
  size_t done = 0;
  for (size_t at; (at = shapes.find('#', done)) != shapes.npos;) {
    // Near the end of the text this is shorter than 7, which the size check turns down.
    std::string color(shapes.substr(at, 7));
    bool isColor = color.size() == 7 && std::all_of(color.begin() + 1, color.end(), [](char c) {
                     return std::isxdigit(static_cast<unsigned char>(c));
                   });
    if (!isColor) {
      // A reference to another shape, as "url(#edge)".
      result += shapes.substr(done, at + 1 - done);
      done = at + 1;
      continue;
    }
    // The table's keys must therefore be in capitals. A colour that isn't in it is written in
    // capitals too: "#14213d" comes out as "#14213D".
    for (char& c : color) c = char(std::toupper(c));
    auto found = colors.find(color);
    result += shapes.substr(done, at - done);
    result += found == colors.end() ? color : found->second;
    done = at + 7;
  }
  result += shapes.substr(done);
  return result;
}

std::string Placed(const Drawing& drawing, double x, double y, double width, double degrees) {
  const Frame& frame = drawing.frame;
  // Keeps the frame's proportions: a frame of 400 by 200 placed 100 wide is 50 high and turns
  // about (x + 50, y + 25). The frame's width must not be 0.
  double height = width * frame.height / frame.width;
  std::string turned = degrees == 0 ? ""
                                    : fmt::format(" transform=\"rotate({} {} {})\"", degrees,
                                                  x + width / 2, y + height / 2);
  return fmt::format(
      "<g{}><svg x=\"{}\" y=\"{}\" width=\"{}\" height=\"{}\" viewBox=\"{} {} {} {}\">{}</svg></g>",
      turned, x, y, width, height, frame.x, frame.y, frame.width, frame.height, drawing.shapes);
}

Picture Rasterized(const Drawing& drawing, double scale) {
  const Frame& frame = drawing.frame;
  double width = frame.width * scale, height = frame.height * scale;
  // A hair more than whole pixels is rounding, not a picture that needs another column.
  Picture picture(int(std::ceil(width - 0.01)), int(std::ceil(height - 0.01)));

  // The root has to name the namespace again, as `ReadSvg` cut off the file's own root. Without
  // "none" the frame would be fitted and centred instead of filling the viewport.
  std::string svg = fmt::format(
      "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"{} {} {} {}\" "
      "preserveAspectRatio=\"none\">{}</svg>",
      frame.x, frame.y, frame.width, frame.height, drawing.shapes);
  GError* error = nullptr;
  RsvgHandle* handle =
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error);
  if (handle) {
    // Cairo draws right into the picture's memory, four bytes for each pixel and no gap between
    // rows.
    int stride = picture.width * 4;
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        picture.pixels.data(), CAIRO_FORMAT_ARGB32, picture.width, picture.height, stride);
    cairo_t* cairo = cairo_create(surface);
    // The exact size, not the rounded one, so that the scale stays true: 100.5 pixels fill half of
    // column 101.
    RsvgRectangle viewport{0, 0, width, height};
    rsvg_handle_render_document(handle, cairo, &viewport, &error);
    cairo_destroy(cairo);
    // Ends cairo's work on the pixels, which must be complete before they are converted below.
    cairo_surface_finish(surface);
    cairo_surface_destroy(surface);
    g_object_unref(handle);
  }
  // Set by either call, loading or drawing; by now the handle and the surface are released.
  if (error) {
    std::string reason = error->message;
    g_error_free(error);
    throw std::runtime_error("can't be drawn: " + reason);
  }

  // From blue, green, red multiplied by alpha to plain red, green, blue.
  for (size_t i = 0; i < picture.pixels.size(); i += 4) {
    uint8_t* p = &picture.pixels[i];
    unsigned a = p[3];
    std::swap(p[0], p[2]);
    // Nothing to divide by at 0 and nothing to change at 255. Between them, a stored 64 with alpha
    // 128 becomes (64 * 255 + 64) / 128 = 128; adding half of alpha rounds to the nearest.
    if (a == 0 || a == 255) continue;
    for (int c = 0; c < 3; ++c) p[c] = uint8_t(std::min(255u, (p[c] * 255u + a / 2) / a));
  }
  return picture;
}
