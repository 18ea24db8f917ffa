#include "tests/harness/ContentHost.h"

#include <boost/json.hpp>

#include "core/settings/ServerEnvironment.h"
#include "engine/device/Crypto.h"
#include "engine/device/Files.h"
#include "engine/net/Http.h"

namespace json = boost::json;

namespace harness {
namespace {
std::string Read(std::string_view file) {
  std::string bytes = ReadWholeFile(fmt::format("build/content/{}", file)).value();
  // Behind its end a picture may have anything.
  return file.ends_with(".png") ? bytes + "newer" : bytes;
}
}  // namespace

ContentHost::ContentHost() {
  json::value catalogue = json::parse(Read("catalogue.json"));
  for (auto& [name, about] : catalogue.at("files").as_object()) {
    if (!name.ends_with(".png")) continue;
    const std::string bytes = Read(name);
    about.at("size") = bytes.size();
    about.at("sha256") = Sha256(bytes);
  }
  _catalogue = json::serialize(catalogue);
  _version = Sha256(_catalogue);
  Http::standIn = [this](const auto& url, Seconds patience) { return Ask(url, patience); };
}

ContentHost::~ContentHost() {
  Http::standIn = {};
  CDN::Variables::SessionSuppliedRemoteLoadPath.clear();
}

Future<std::string> ContentHost::Ask(const std::string& url, Seconds patience) {
  const std::string_view file = std::string_view(url).substr(std::string(kAddress).size() + 1);
  std::string bytes = file == "catalogue.json"      ? _catalogue
                      : file == "catalogue.version" ? _version
                                                    : Read(file);
  Errand& errand = _errands.emplace_back();
  errand.left = double(bytes.size());
  errand.bytes = std::move(bytes);
  errand.patience = patience;
  return errand.answer.GetFuture();
}

void ContentHost::Step(Seconds length) {
  // An answer may lead to the next question.
  std::deque<Errand> underWay = std::exchange(_errands, {});
  double given = bytesPerSecond * length;
  for (Errand& each : underWay) {
    const double part = std::min(given, each.left);
    given -= part;
    each.left -= part;
    each.waited = bytesPerSecond > 0 ? 0 : each.waited + length;
    if (each.left <= 0) {
      each.answer.Complete(std::move(each.bytes));
    } else if (each.waited >= each.patience) {
      each.answer.Fail("no answer in time");
    } else {
      _errands.push_back(std::move(each));
    }
  }
}

}  // namespace harness
