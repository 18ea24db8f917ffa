#pragma once

#include <string>

/// For log lines: every e-mail address in the text becomes "***".
std::string WithoutEmails(std::string text);
