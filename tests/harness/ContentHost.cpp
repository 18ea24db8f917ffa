/*
 * Answers the application's web questions from the built content folder, with changes laid over it
 * in memory. Each change rewrites the catalogue and publishes it with its hash as the new version.
 * Questions wait as errands until Step has given them all their bytes and passes the answer to the
 * line. The hook into Http is static, so one host serves at a time, and the destructor takes it
 * out again.
 */
#include "tests/harness/ContentHost.h"

#include <boost/json.hpp>

#include "core/settings/ServerEnvironment.h"
#include "engine/device/Crypto.h"
#include "engine/device/Files.h"

namespace json = boost::json;

namespace harness {
namespace {
void Describe(json::value& file, std::string_view bytes) {
  file.as_object()["size"] = bytes.size();
  file.as_object()["sha256"] = Sha256(bytes);
}
}  // namespace

ContentHost::ContentHost(Line& line) : _line(line) {
  json::value catalogue = json::parse(Read("catalogue.json"));
  for (auto& [name, about] : catalogue.at("files").as_object()) {
    // Read adds bytes to pictures, so the size and hash in the built catalogue no longer fit them.
    if (name.ends_with(".png")) Describe(about, Read(name));
  }
  Publish(json::serialize(catalogue));
  Http::standIn = [this](const Http::Question& question) { return Ask(question); };
}

ContentHost::~ContentHost() {
  Http::standIn = {};
  CDN::Variables::SessionSuppliedRemoteLoadPath.clear();
}

std::string ContentHost::Read(const std::string& file) const {
  if (const auto changed = _changed.find(file); changed != _changed.end()) return changed->second;
  std::string bytes = ReadWholeFile("build/content/" + file).value();
  // After its end a picture may have anything.
  return file.ends_with(".png") ? bytes + "newer" : bytes;
}

void ContentHost::Publish(const std::string& catalogue) {
  _changed["catalogue.json"] = catalogue;
  _changed["catalogue.version"] = Sha256(catalogue);
}

void ContentHost::Change(const std::string& key, const std::string& members) {
  json::value catalogue = json::parse(Read("catalogue.json"));
  json::object& keys = catalogue.at("keys").as_object();
  json::object& files = catalogue.at("files").as_object();
  // A new key first gets its two entries and an empty page, so that the steps below can treat it
  // like an existing one.
  if (!keys.contains(key)) {
    const std::string file = "templates/" + key + ".jsonc";
    keys[key] = {{"kind", "Template"}, {"file", file}};
    files[file] = {{"labels", {"asap"}}};
    _changed[file] = "{}";
  }
  const std::string file(keys.at(key).at("file").as_string());
  json::value page =
      json::parse(Read(file), {}, {.allow_comments = true, .allow_trailing_commas = true});
  const json::value newer = json::parse(members);
  // Members are replaced whole at the top level; those not named stay as they are.
  for (const auto& [name, value] : newer.as_object()) page.as_object()[name] = value;
  _changed[file] = json::serialize(page);
  Describe(files[file], _changed[file]);
  Publish(json::serialize(catalogue));
}

void ContentHost::Drop(const std::string& key) {
  json::value catalogue = json::parse(Read("catalogue.json"));
  json::object& keys = catalogue.at("keys").as_object();
  // The file goes first, because its name is read from the key's entry.
  catalogue.at("files").as_object().erase(keys.at(key).at("file").as_string());
  keys.erase(key);
  Publish(json::serialize(catalogue));
}

Future<std::string> ContentHost::Ask(const Http::Question& question) {
  Errand& errand = _errands.emplace_back();
  errand.question = question;
  const std::string file = question.url.substr(std::string(kAddress).size() + 1);
  // Anything from the question mark on is cut off before the lookup, and then only the part asked
  // for is kept. A start beyond the file's end makes substr throw.
  errand.bytes =
      Read(file.substr(0, file.find('?'))).substr(size_t(question.from), size_t(question.most));
  errand.left = double(errand.bytes.size());
  return errand.answer->GetFuture();
}

void ContentHost::Step(Seconds length) {
  // An answer may lead to the next question.
  std::deque<Errand> underWay = std::exchange(_errands, {});
  double given = bytesPerSecond * length;
  for (Errand& each : underWay) {
    if (!each.question.isWanted()) continue;
    // Older errands are served first: with 100 bytes to give and 80 and 50 left, the first gets 80
    // and is done, the second gets 20 and keeps 30.
    const double part = std::min(given, each.left);
    given -= part;
    each.left -= part;
    // Silence is counted only while the host gives nothing at all; an errand that merely queues
    // behind others doesn't time out.
    each.waited = bytesPerSecond > 0 ? 0 : each.waited + length;
    if (each.left <= 0) {
      _line.Bring(double(each.bytes.size()),
                  [answer = each.answer, bytes = each.bytes] { answer->Complete(bytes); });
    } else if (each.waited >= each.question.silence) {
      each.answer->Fail("no answer in time");
    } else {
      _errands.push_back(std::move(each));
    }
  }
}

}  // namespace harness
