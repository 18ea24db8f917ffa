#pragma once

#include <string>

#include "tests/harness/Phone.h"

namespace harness {

/// The first view that shows an older card, deck, skin or balance than its service has, and both.
/// Empty: none does.
std::string OldView(Phone& phone);

}  // namespace harness
