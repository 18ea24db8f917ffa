#pragma once

#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/CommandConverter.h"

struct FtueSlideContent {
  std::string AssetKey;
  std::string Text;
};

/// A hint for those who see something for the first time, told in slides.
struct FtueRecord {
  std::string ID;
  std::string Title;
  std::vector<FtueSlideContent> Slides;
};

struct GetFtueRecordsRequest : ICommand {};
struct GetFtueRecordsResponse : IImmediateCommand {
  OperationResult Result;
  std::vector<FtueRecord> Records;
};
