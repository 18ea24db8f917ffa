/*
 * Masks addresses with one regular expression, compiled at the first call.
 */
#include "core/WithoutEmails.h"

#include <re2/re2.h>

std::string WithoutEmails(std::string text) {
  static const RE2 address(R"([^\s@<>"']+@[^\s@<>"']+)");
  RE2::GlobalReplace(&text, address, "***");
  return text;
}
