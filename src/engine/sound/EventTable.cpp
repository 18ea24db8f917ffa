/*
 * Reads the event table from JSON and works out what parameters do to a sound. ParseSoundEvents
 * takes the text as a whole, or line by line if its JSON is broken, and gives each event to an
 * EventReader of its own, which fills in the fields and notes the first fault; an event with a
 * fault is logged and left out. ResultAt and Combine lean on this checking: they expect at least
 * one point in each parameter, with values that rise.
 */
#include "engine/sound/EventTable.h"

#include <boost/json.hpp>

#include "engine/Log.h"

namespace json = boost::json;

namespace {

/// Semitones of a note of the game's scale, counted from its first one. Negative notes lie below
/// it.
float SemitonesOfStep(int step) {
  constexpr int kScale[] = {0, 2, 4, 7, 9};
  // Division rounds towards zero, so negative steps are shifted by 4 to round down. Step 7 is
  // octave 1 and index 2, which gives 16 semitones; step -1 is octave -1 and index 4, which gives
  // -3.
  const int octave = step >= 0 ? step / 5 : (step - 4) / 5;
  return 12.f * octave + kScale[step - octave * 5];
}

/// Takes one event's fields. The first fault counts, the rest is skipped.
class EventReader {
 public:
  // Empty means that the event can be used. After a fault reading goes on with makeshift values,
  // which are dropped with the event.
  std::string fault;

  SoundEvent Read(std::string_view path, const json::value& value) {
    SoundEvent event;
    event.path = path;
    const json::object* fields = value.if_object();
    if (!fields) {
      Fail("", "an object with fields");
      return event;
    }
    for (const auto& [name, field] : *fields) ReadField(event, name, field);
    if (event.bank.empty()) Fail("bank", "there");
    // Equal when both are there or both are missing: an event has either files or layers.
    if (event.files.empty() == event.layers.empty()) Fail("files", "there, or \"layers\" instead");
    return event;
  }

 private:
  void Fail(std::string_view field, std::string_view expected) {
    if (!fault.empty()) return;
    fault = field.empty() ? fmt::format("must be {}", expected)
                          : fmt::format("\"{}\" must be {}", field, expected);
  }

  void ReadField(SoundEvent& event, std::string_view name, const json::value& value) {
    if (name == "bank") {
      event.bank = Text(name, value);
    } else if (name == "bus") {
      event.bus = Bus(value);
    } else if (name == "files") {
      for (const json::value& file : Items(name, value)) event.files.push_back(Text(name, file));
    } else if (name == "layers") {
      for (const json::value& layer : Items(name, value)) event.layers.push_back(Layer(layer));
    } else if (name == "volume") {
      event.volume = Number(name, value, 0, 1);
    } else if (name == "pitch") {
      event.pitch = Number(name, value, -48, 48);
    } else if (name == "vary") {
      event.vary = Number(name, value, 0, 48);
    } else if (name == "voices") {
      // Cuts off a fraction: 2.7 becomes 2. The lower bound of 1 leaves room for the voice that is
      // starting.
      event.voices = static_cast<int>(Number(name, value, 1, 1000));
    } else if (name == "gap") {
      event.gap = Number(name, value, 0, 3600);
    } else if (name == "loop") {
      if (!value.is_bool()) return Fail(name, "true or false");
      event.loop = value.get_bool();
    } else if (name == "fade") {
      event.fade = Number(name, value, 0, 3600);
    } else if (name == "hush") {
      event.hush = Number(name, value, 0, 1);
    } else if (name == "parameters") {
      event.parameters = Parameters(value);
    } else {
      // An unknown name is a fault, so that a misspelt field is reported instead of quietly
      // keeping its default.
      Fail(name, "left out: there is no such field");
    }
  }

  std::string Text(std::string_view field, const json::value& value) {
    if (value.is_string() && !value.get_string().empty()) return std::string(value.get_string());
    Fail(field, "a text");
    return {};
  }

  float Number(std::string_view field, const json::value& value, double least, double most) {
    // Anything but a number becomes NAN, which fails both comparisons and so ends up as a fault.
    // The range is checked before narrowing to float.
    const double number = value.is_number() ? value.to_number<double>() : NAN;
    if (number >= least && number <= most) return static_cast<float>(number);
    Fail(field, fmt::format("a number from {} to {}", least, most));
    return 0;
  }

  const json::array& Items(std::string_view field, const json::value& value) {
    // Static, because a reference to it is returned.
    static const json::array kNone;
    if (value.is_array()) return value.get_array();
    Fail(field, "a list");
    return kNone;
  }

  SoundEvent::Bus Bus(const json::value& value) {
    const std::string name = Text("bus", value);
    if (name == "music") return SoundEvent::Bus::Music;
    if (name == "vo") return SoundEvent::Bus::Vo;
    if (name != "sfx") Fail("bus", "music, sfx or vo");
    return SoundEvent::Bus::Sfx;
  }

  SoundEvent::Layer Layer(const json::value& value) {
    const json::object* fields = value.if_object();
    const json::value* file = fields ? fields->if_contains("file") : nullptr;
    if (!file) {
      Fail("layers", "objects with a \"file\"");
      return {};
    }
    SoundEvent::Layer layer{Text("file", *file), {}};
    if (const json::value* parameters = fields->if_contains("parameters")) {
      layer.parameters = Parameters(*parameters);
    }
    for (const SoundParameter& parameter : layer.parameters) {
      // The layers would get out of step with each other.
      if (parameter.effect != SoundParameter::Effect::Volume) {
        Fail(parameter.name, "about volume: a layer can't change its pitch alone");
      }
    }
    return layer;
  }

  std::vector<SoundParameter> Parameters(const json::value& value) {
    std::vector<SoundParameter> parameters;
    const json::object* byName = value.if_object();
    if (!byName) Fail("parameters", "an object");
    for (const auto& [name, effects] : byName ? *byName : json::object()) {
      const json::object* byEffect = effects.if_object();
      if (!byEffect) Fail(name, "an object");
      for (const auto& [effect, points] : byEffect ? *byEffect : json::object()) {
        // One entry for each effect: a parameter with both volume and pitch gives two entries of
        // the same name, and Combine applies both.
        parameters.push_back({name, Effect(effect), Points(name, points)});
      }
    }
    return parameters;
  }

  SoundParameter::Effect Effect(std::string_view name) {
    if (name == "volume") return SoundParameter::Effect::Volume;
    if (name == "pitch") return SoundParameter::Effect::Pitch;
    if (name != "steps") Fail(name, "volume, pitch or steps");
    return SoundParameter::Effect::Steps;
  }

  std::vector<Vec2> Points(std::string_view parameter, const json::value& value) {
    std::vector<Vec2> points;
    for (const json::value& each : Items(parameter, value)) {
      const json::array* pair = each.if_array();
      if (!pair || pair->size() != 2) {
        Fail(parameter, "made of points like [0, 1]");
        break;
      }
      const Vec2 point{Number(parameter, pair->at(0), -1e6, 1e6),
                       Number(parameter, pair->at(1), -1e6, 1e6)};
      // Compared after narrowing, so that two numbers that become the same float are refused as
      // well: ResultAt divides by the distance between neighbours.
      if (!points.empty() && point.x <= points.back().x)
        Fail(parameter, "made of points in rising order");
      points.push_back(point);
    }
    if (points.empty()) Fail(parameter, "made of one point at least");
    return points;
  }
};

json::parse_options Lenient() {
  json::parse_options options;
  options.allow_comments = true;
  options.allow_trailing_commas = true;
  return options;
}

size_t LineAt(std::string_view text, size_t position) {
  // Lines count from 1. A position of npos, from a search that found nothing, is cut to the text's
  // length and gives the last line.
  return 1 + std::count(text.begin(), text.begin() + std::min(position, text.size()), '\n');
}

/// Each event stands on a line of its own, so a slip in one needn't silence the others.
json::object SalvageLines(std::string_view text, const std::filesystem::path& file) {
  json::object events;
  for (size_t start = 0; start < text.size();) {
    const size_t end = std::min(text.find('\n', start), text.size());
    const std::string_view line = text.substr(start, end - start);
    // A blank line gives npos, which is cut to the line's length, as substr would throw beyond it.
    // Lines that don't start with an event's path, such as a lone brace, are passed over.
    if (const size_t quote = line.find_first_not_of(" \t");
        line.substr(std::min(quote, line.size())).starts_with("\"event:")) {
      boost::system::error_code error;
      // The added braces make the line an object of its own, and the comma at its end passes as a
      // trailing one. An event spread over several lines fails here.
      const json::value one = json::parse(fmt::format("{{{}}}", line), error, {}, Lenient());
      if (error) {
        LogError("{}:{}: this event can't be read: {}", file.string(), LineAt(text, start),
                 error.message());
      } else {
        for (const auto& [path, fields] : one.get_object()) events.insert_or_assign(path, fields);
      }
    }
    start = end + 1;
  }
  return events;
}

}  // namespace

float SoundParameter::ResultAt(float value) const {
  float result = points.back().y;
  if (value <= points.front().x) {
    result = points.front().y;
  } else if (value < points.back().x) {
    // The first point beyond the value. The two tests above make sure that it exists and has a
    // neighbour on its left. With points [0, 0] and [10, 1], the value 4 lies between both and
    // gives 0.4.
    const auto right =
        std::find_if(points.begin(), points.end(), [&](Vec2 p) { return p.x > value; });
    const Vec2 left = right[-1];
    result = Lerp(left.y, right->y, (value - left.x) / (right->x - left.x));
  }
  // A hair more, so that a note reached exactly isn't missed by rounding.
  return effect == Effect::Steps ? SemitonesOfStep(static_cast<int>(std::floor(result + 1e-3f)))
                                 : result;
}

SoundMix Combine(const std::vector<SoundParameter>& parameters,
                 const SoundParameterValues& values) {
  SoundMix mix;
  for (const SoundParameter& parameter : parameters) {
    const auto set = std::find_if(values.begin(), values.end(),
                                  [&](const auto& value) { return value.first == parameter.name; });
    // A parameter that was never set stands at its first point.
    const float result =
        parameter.ResultAt(set == values.end() ? parameter.points.front().x : set->second);
    if (parameter.effect == SoundParameter::Effect::Volume) {
      mix.volume *= result;
    } else {
      mix.semitones += result;
    }
  }
  return mix;
}

std::vector<SoundEvent> ParseSoundEvents(std::string_view text, const std::filesystem::path& file) {
  // Declared before the parsed value, which lives in it and must go first.
  json::monotonic_resource memory;
  boost::system::error_code error;
  const json::value whole = json::parse(text, error, &memory, Lenient());
  const json::object* root = whole.if_object();
  const json::value* found = root ? root->if_contains("Events") : nullptr;
  json::object salvaged;
  if (error) salvaged = SalvageLines(text, file);
  // After a parse error the salvaged events take the table's place, even if there are none, so the
  // message below is for readable text that lacks the object.
  const json::object* table = error ? &salvaged : found ? found->if_object() : nullptr;
  if (!table) {
    LogError("{}: there is no \"Events\" object", file.string());
    return {};
  }
  std::vector<SoundEvent> events;
  events.reserve(table->size());
  for (const auto& [path, fields] : *table) {
    // A new reader for each event, since a fault sticks.
    EventReader reader;
    SoundEvent event = reader.Read(path, fields);
    if (reader.fault.empty()) {
      events.push_back(std::move(event));
    } else {
      // Looks for the path in quotes, as the parsed values no longer know their place in the text.
      const size_t line = LineAt(text, text.find(fmt::format("\"{}\"", std::string_view(path))));
      LogError("{}:{}: {}: {}", file.string(), line, std::string_view(path), reader.fault);
    }
  }
  return events;
}
