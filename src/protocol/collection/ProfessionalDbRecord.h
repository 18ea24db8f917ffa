#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Math.h"
#include "protocol/collection/CardDbRecord.h"

/// Nothing yet.
struct MeetProInfo {};

/// One of a pro's colours: red, green and blue up to 255. The alpha means nothing.
struct ProfessionalColor {
  float r = 0;
  float g = 0;
  float b = 0;
  float a = 0;
};

/// A pro: the character that a deck is built around, with superpowers of one class and colours for
/// the board. The default one, with id 0, means that there is none.
struct ProfessionalDbRecord {
  int32_t id = 0;
  std::string DisplayName;
  std::string Name;  ///< the internal one, from which asset keys are made
  std::string description;
  std::vector<int32_t> superpower_card_templates;
  std::vector<int32_t> DefaultSuperpowers;
  ::CardClass CardClass = CardClassNil;
  uint32_t TavoCost = 0;
  std::string FlavorText1;
  std::string FlavorText2;
  MeetProInfo MeetProMetadata;
  // See `GetColor`.
  ProfessionalColor ColorHomeA;
  ProfessionalColor ColorHomeB;
  ProfessionalColor ColorAwayA;
  ProfessionalColor ColorAwayB;

  /// Stands in while nobody has chosen a pro.
  static ProfessionalDbRecord GetEditorTestPro();

  int32_t GetId() const { return id; }
  const std::string& GetAssetName() const { return Name; }
  ::CardClass GetClass() const { return CardClass; }
  /// "Cosmic"
  std::string GetCanonicalClassName() const;
  /// The opponent shows the away colours when both play the same pro.
  Color GetColor(bool home, bool primary) const;
};
