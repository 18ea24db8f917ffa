#pragma once

#include <boost/json/fwd.hpp>
#include <string>

#include "protocol/Command.h"

namespace harness {
class Flow;
class Step;

/// JSON as it is written by hand; nothing is an empty object. Dates may be written as in the
/// server's data, from now: "+26h".
boost::json::value ParseJson(const std::string& text);
/// The record of this name, with the rest of the line as its fields. A field that it doesn't have
/// fails the flow.
AnyCommand ReadCommand(Flow& flow, const std::string& name, Step& step);

}  // namespace harness
