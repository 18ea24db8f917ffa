/*
 * Carries one named value with its labels; the answer brings no data.
 */
#pragma once

#include <map>

#include "protocol/Command.h"

struct LogMetricGaugeRequest : ICommand {
  std::string Name;
  double Value = 0;
  std::map<std::string, std::string> Labels;
};
struct LogMetricGaugeResponse : IImmediateCommand {};
