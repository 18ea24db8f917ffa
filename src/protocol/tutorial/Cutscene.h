#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "protocol/CommandConverter.h"
#include "protocol/session/StartupBatch.h"

struct Dialog;

struct CutsceneMusic {
  std::string AssetKey;       ///< the event that plays; empty: silence
  std::string ParameterName;  ///< may be empty
  int32_t ParameterValue = 0;
};

/// One line of a dialogue.
struct CutsceneFrame {
  std::string BackgroundAssetKey;  ///< empty: none
  std::string CharacterAssetKey;
  std::string DialogueSpeaker;  ///< the same name is the same character on the stage
  std::string DialogueText;
  CutsceneMusic MusicData;
  std::string AudioKey;   ///< a sound that comes with the line, or empty
  bool Localize = false;  ///< the text is a key
};

struct CutsceneMetadata {
  std::string Title;
  std::string Thumbnail;
  std::string SkipText;        ///< what has happened, for those who skip it
  bool OverrideMusic = false;  ///< it plays music of its own
  std::vector<std::string> AudioBanks;
};

/// A part of the story, told by characters who talk to each other.
struct CutsceneData {
  uint32_t Id = 0;  ///< 0: there is none
  bool Skippable = false;
  std::vector<CutsceneFrame> Frames;
  CutsceneMetadata Metadata;
};

struct GetCutscenesRequest : ICommand, VersionedRequest {};
struct GetCutscenesResponse : IImmediateCommand, VersionedResponse {
  std::map<uint32_t, CutsceneData> Cutscenes;
  OperationResult Result;
};

namespace CutsceneExtensionMethods {
/// A dialogue of the news feed or of a tutorial, as the same screen shows it.
CutsceneData ParseCutsceneData(const Dialog& dialog);
}  // namespace CutsceneExtensionMethods
