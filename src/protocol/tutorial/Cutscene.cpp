/*
 * Describes the cutscene messages to the reflection layer and converts a Dialog into a cutscene,
 * so that both kinds of story end up in the same types.
 */
#include "protocol/tutorial/Cutscene.h"

#include "engine/reflect/Register.h"
#include "protocol/menu/Articles.h"

// The request and the response have two bases each, and both must be named for inherited fields to
// be found.
BOOST_DESCRIBE_STRUCT(CutsceneMusic, (), (AssetKey, ParameterName, ParameterValue))
BOOST_DESCRIBE_STRUCT(CutsceneFrame, (),
                      (BackgroundAssetKey, CharacterAssetKey, DialogueSpeaker, DialogueText,
                       MusicData, AudioKey, Localize))
BOOST_DESCRIBE_STRUCT(CutsceneMetadata, (), (Title, Thumbnail, SkipText, OverrideMusic, AudioBanks))
BOOST_DESCRIBE_STRUCT(CutsceneData, (), (Id, Skippable, Frames, Metadata))
BOOST_DESCRIBE_STRUCT(GetCutscenesRequest, (ICommand, VersionedRequest), ())
BOOST_DESCRIBE_STRUCT(GetCutscenesResponse, (IImmediateCommand, VersionedResponse),
                      (Cutscenes, Result))
REGISTER_RECORD(CutsceneMusic);
REGISTER_RECORD(CutsceneFrame);
REGISTER_RECORD(CutsceneMetadata);
REGISTER_RECORD(CutsceneData);
REGISTER_RECORD(GetCutscenesRequest);
REGISTER_RECORD(GetCutscenesResponse);

// Makes one frame per dialogue line, in order; a dialogue without lines gives a cutscene without
// frames. What isn't set here keeps its default: Skippable stays false, and the frames have no
// background and no music.
CutsceneData CutsceneExtensionMethods::ParseCutsceneData(const Dialog& dialog) {
  CutsceneData cutscene{.Id = dialog.Id, .Metadata = {.AudioBanks = dialog.Data.AudioBanks}};
  for (const DialogLine& line : dialog.Data.Lines) {
    cutscene.Frames.push_back({.CharacterAssetKey = line.ImageKey,
                               .DialogueSpeaker = line.Name,
                               .DialogueText = line.Text,
                               .AudioKey = line.AudioKey,
                               .Localize = line.Localize});
  }
  return cutscene;
}
