// Looking for faults that no story leads to.

#include "tests/harness/Flow.h"
#include "tests/harness/Sight.h"
#include "tests/harness/TemplateCheck.h"

namespace harness {
namespace {
// Matches the template keys against a pattern, hands those left to CheckTemplates, and fails with
// its faults joined into one message, one to a line.
const Verb check("check templates", "[PATTERN]", "all, or those like Shop/*, have no fault",
                 [](Flow& flow, Step& step) {
                   const std::string pattern = step.AtEnd() ? "*" : step.Word();
                   std::vector<std::string> keys = AllTemplateKeys();
                   std::erase_if(keys, [&](const auto& key) { return !Matches(key, pattern); });
                   // Otherwise a mistyped pattern would leave nothing to check and the step would
                   // pass.
                   if (keys.empty()) throw Failure("no template has such a key");
                   const std::vector<std::string> faults = CheckTemplates(flow.GetGame(), keys);
                   if (!faults.empty()) throw Failure(fmt::format("{}", fmt::join(faults, "\n")));
                 });

}  // namespace
}  // namespace harness
