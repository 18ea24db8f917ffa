/*
 * Turns recipes into nine-slice pictures made of SVG shapes. MakePlates reads the numbers and
 * colours of each recipe, and calls MakePlate once for each colour and state. MakePlate works out
 * the borders first, makes the picture just large enough for them, and then stacks the shapes from
 * back to front: shadow, outline, lip, face, streak and shine.
 */
#include "Plates.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

namespace {

// A paint needs only its face: MakePlates uses that for a lip or pressed colour that isn't given.
struct Paint {
  std::string face, lip, pressed;
  /// How strongly light shows on it: 0 on cream, where it would be invisible.
  double shine = 0;
  // Applies to the face alone, so an outline or lip behind it shows through.
  double alpha = 1;
};

// Lengths are in the units of the drawing; a 0 leaves that feature out.
struct Recipe {
  double radius = 0, line = 0, lip = 0, shadow = 0;
  /// How far the shine stands from the corner; 0 is none.
  double shine = 0;
  /// A light line along the upper edge, this thick, as on juice in a glass.
  double streak = 0;
  std::string ink;
};

std::string Rounded(double x, double y, double width, double height, double radius,
                    std::string_view color, double alpha = 1) {
  // The radius is kept between 0 and half the shorter side. The lower limit matters for inner
  // shapes, where radius - line is negative if the line is thicker than the radius.
  return fmt::format("<rect x=\"{}\" y=\"{}\" width=\"{}\" height=\"{}\" rx=\"{}\" fill=\"{}\"{}/>",
                     x, y, width, height, std::clamp(radius, 0.0, std::min(width, height) / 2),
                     color, alpha < 1 ? fmt::format(" fill-opacity=\"{}\"", alpha) : "");
}

/// The curved dash with a dot below it that the light from the upper left leaves.
std::string Shine(double corner, double alpha) {
  // From its origin the dash reaches 14 + 2.75 = 16.75 to the right, and the dot 21 + 3 = 24 down.
  // MakePlate's 20 and 26 must stay above these, or stretching would distort the shine.
  return fmt::format(
      "<g transform=\"translate({0} {0})\" opacity=\"{1}\">"
      "<path d=\"M0 12C1.5 5.5 6.5 1.5 14 0\" fill=\"none\" stroke=\"#FFFFFF\" "
      "stroke-width=\"5.5\" "
      "stroke-linecap=\"round\"/><circle cx=\"-0.5\" cy=\"21\" r=\"3\" fill=\"#FFFFFF\"/></g>",
      corner, alpha);
}

// A pressed plate has no shadow, lip or shine, and its face starts lower by the lip.
Plate MakePlate(std::string name, const Recipe& recipe, const Paint& paint, bool pressed) {
  const double radius = recipe.radius, line = recipe.line;
  // A pressed plate has sunk by its lip.
  const double sunk = pressed ? recipe.lip : 0, lip = pressed ? 0 : recipe.lip;
  const bool shines = recipe.shine > 0 && paint.shine > 0 && !pressed;
  const double corner = shines ? std::max(radius, recipe.shine + 20) : radius;

  Plate plate;
  plate.name = std::move(name);
  Edges& border = plate.border;
  // In the order left, bottom, right, top. Radius 20 and lip 6 without shine give 20, 26, 20, 20,
  // and when pressed 20, 20, 20, 26. The height is the same, so a button doesn't change size under
  // the finger.
  border = {corner, radius + lip, radius, (shines ? recipe.shine + 26 : radius) + sunk};

  // The 2 units between the borders are the middle that gets stretched.
  const double width = border.left + border.right + 2, height = border.top + border.bottom + 2;
  plate.rect = {0, 0, width, height};
  Frame& frame = plate.drawing.frame;
  frame = {0, 0, width, height + (pressed ? 0 : recipe.shadow)};

  std::string& shapes = plate.drawing.shapes;
  if (recipe.shadow > 0 && !pressed) {
    // The frame grows by the shadow but `rect` doesn't, so the shadow doesn't count as size.
    shapes += Rounded(0, recipe.shadow, width, height, radius, recipe.ink, 0.28);
  }
  if (line > 0) shapes += Rounded(0, sunk, width, height - sunk, radius, recipe.ink);
  const double inner = width - 2 * line, innerRadius = radius - line;
  if (lip > 0) shapes += Rounded(line, line, inner, height - 2 * line, innerRadius, paint.lip);
  shapes += Rounded(line, sunk + line, inner, height - sunk - 2 * line - lip, innerRadius,
                    pressed ? paint.pressed : paint.face, paint.alpha);
  if (recipe.streak > 0) {
    shapes += Rounded(radius * 0.5, recipe.streak, width - radius, recipe.streak, recipe.streak / 2,
                      "#FFFFFF", 0.5);
  }
  if (shines) shapes += Shine(recipe.shine, paint.shine);
  return plate;
}

}  // namespace

// A missing number takes its default, but a missing `ink`, `paint` or `face` throws.
std::vector<Plate> MakePlates(const boost::json::object& recipes) {
  auto number = [](const boost::json::object& fields, std::string_view name, double otherwise) {
    const auto* value = fields.if_contains(name);
    return value ? value->to_number<double>() : otherwise;
  };
  auto paint = [&](std::string_view name) {
    const auto* found = recipes.at("paints").as_object().if_contains(name);
    if (!found) throw std::runtime_error(fmt::format("there is no paint \"{}\"", name));
    const auto& fields = found->as_object();
    auto color = [&](std::string_view tone) {
      const auto* value = fields.if_contains(tone);
      return std::string((value ? *value : fields.at("face")).as_string());
    };
    return Paint{color("face"), color("lip"), color("pressed"), number(fields, "shine", 0),
                 number(fields, "alpha", 1)};
  };

  std::vector<Plate> plates;
  for (const auto& [key, value] : recipes.at("plates").as_object()) {
    std::string name(key);
    try {
      const auto& fields = value.as_object();
      Recipe recipe;
      recipe.radius = number(fields, "radius", 0);
      recipe.line = number(fields, "line", 0);
      recipe.lip = number(fields, "lip", 0);
      recipe.shadow = number(fields, "shadow", 0);
      recipe.shine = number(fields, "shine", 0);
      recipe.streak = number(fields, "streak", 0);
      recipe.ink = recipes.at("ink").as_string();

      const auto& paints = fields.at("paint");
      if (paints.is_string()) {
        // A single paint gives one plate under the bare name. `pressed` has no effect here.
        plates.push_back(MakePlate(name, recipe, paint(paints.as_string()), false));
        continue;
      }
      const auto* pressed = fields.if_contains("pressed");
      for (const auto& [kind, color] : paints.as_object()) {
        // With several paints the kind is added to the name: plate "Button" with kind "Red" gives
        // "ButtonRed" and, if asked for, "ButtonRedPressed".
        std::string full = name + std::string(kind);
        plates.push_back(MakePlate(full, recipe, paint(color.as_string()), false));
        if (pressed && pressed->as_bool()) {
          plates.push_back(MakePlate(full + "Pressed", recipe, paint(color.as_string()), true));
        }
      }
    } catch (const std::exception& error) {
      // Also catches what the JSON calls throw, which wouldn't say which plate is wrong.
      throw std::runtime_error(fmt::format("plate {}: {}", name, error.what()));
    }
  }
  return plates;
}
