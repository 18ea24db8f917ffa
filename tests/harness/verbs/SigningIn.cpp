// The identity provider, which is somebody else's server: how long it takes, and what it does
// unasked.

#include "engine/device/Device.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {
// Each of these verbs but the last assigns the whole identityLine, so settings don't add up:
// `provider takes 5` after `provider fails` leaves a delay of 5 s and isBroken at its default.
const Verb providerTakes("provider takes", "SECONDS", "the identity provider answers so late",
                         [](Flow& flow, Step& step) {
                           flow.GetPhone().identityLine = {.delay = step.Number()};
                         });
const Verb providerIgnores("provider ignores", "", "the identity provider doesn't answer",
                           [](Flow& flow, Step&) {
                             flow.GetPhone().identityLine = {.isSilent = true};
                           });
const Verb providerFails("provider fails", "", "the identity provider can't be reached",
                         [](Flow& flow, Step&) {
                           flow.GetPhone().identityLine = {.isBroken = true};
                         });
// Puts each setting back to its default, whichever verb had changed it.
const Verb providerAnswers("provider answers", "", "also what he was asked meanwhile",
                           [](Flow& flow, Step&) { flow.GetPhone().identityLine = {}; });
const Verb providerSignsOut("provider signs out", "",
                            "as when the account was deleted on another phone",
                            [](Flow& flow, Step&) {
                              // Goes straight to the device's identity and leaves identityLine as
                              // it is, so the other verbs' setting still stands afterwards.
                              flow.GetPhone().GetDevice().identity->SignOut();
                            });
}  // namespace
}  // namespace harness
