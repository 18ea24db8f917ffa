/*
 * Turns a compact table of hints into finished speech bubble commands, once, and looks them up by
 * hint key. The table holds heights, dimming and the odd command to dispatch; the words are left
 * as localization keys. FtueService asks here twice for the same hint: first to learn whether it
 * can be told at all, later to fill the bubble.
 */
#include "tutorial/EFTUEBubblesScript.h"

#include <map>
#include <string>
#include <vector>

#include "protocol/match/SpeechBubbleCommands.h"
#include "protocol/tutorial/FtueRecord.h"
#include "ui/kit/LocalizationUtilities.h"

namespace {
struct Line {
  float height;  ///< of the bubble, so that it leaves free what it is about
  const char* dispatches = "";
};
struct Hint {
  const char* id;
  float darkness;
  std::vector<Line> lines;
};

SpeechBubbleCommand Speech(const Hint& hint) {
  SpeechBubbleCommand speech{
      .CharacterName = "Zora", .DarkenOpacity = hint.darkness, .Localize = true};
  const FtueRecord record{.ID = hint.id};
  const bool isOne = hint.lines.size() == 1;
  for (const Line& line : hint.lines) {
    // A hint with a single line asks for its text with -1, one with several counts from 0:
    // "FtueEditDeck" gets 0, 1 and 2. The index is the number of lines already added, so it must
    // be taken before the push.
    const int index = isOne ? -1 : int(speech.Lines.size());
    speech.Lines.push_back({.Text = LocalizationUtilities::GetFtueTextLocKey(record, index),
                            .yAnchorPosition = line.height,
                            .onAppearDispatchCommand = line.dispatches});
  }
  return speech;
}

// The transparent comparison lets Find search by string_view without building a string.
std::map<std::string, SpeechBubbleCommand, std::less<>> Write() {
  const Hint hints[] = {
      {"FtueOpenByteZone",
       0.2f,
       {{0.3f}, {0.5f}, {0.235f, EFTUEBubblesScript::ByteZoneShowPage1}, {0.58f}}},
      {"FtueCollectionCards", 0.2f, {{0.3f}}},
      {"FtueCollectionPros", 0.1f, {{0.381f}, {0.381f}}},
      {"FtueCollectionEmotes", 0, {{0.3f}, {0.233f}}},
      {"FtueOpenMissions", 0.2f, {{0.3f}}},
      {"FtuePlayerProfile", 0, {{0.796f}, {0.796f}}},
      {"FtueMyStuff", 0, {{0.71f}, {0.5f}}},
      {"FtueEditDeck", 0, {{0.7f}, {0.6f}, {0.6f}}},
      {"FtuePreviewDeck", 0.2f, {{0.5f}}},
      {"FtueCollectionProLevel", 0, {{0.75f}, {0.75f}}},
      {"FtueResearchedCard", 0, {{0.489f, EFTUEBubblesScript::ScrollToResearchedCard}, {0.489f}}},
  };
  std::map<std::string, SpeechBubbleCommand, std::less<>> speeches;
  for (const Hint& hint : hints) speeches[hint.id] = Speech(hint);
  return speeches;
}
}  // namespace

const SpeechBubbleCommand* EFTUEBubblesScript::Find(std::string_view hint) {
  // Written at the first call and not changed afterwards, so the pointers handed out stay good.
  static const auto speeches = Write();
  const auto found = speeches.find(hint);
  return found == speeches.end() ? nullptr : &found->second;
}
