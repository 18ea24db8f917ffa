/*
 * Describes and registers the pro record, turns its stored colours into the engine's, and builds a
 * placeholder pro. GetColor picks one of four colours by side and rank and scales it.
 */
#include "protocol/collection/ProfessionalDbRecord.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(MeetProInfo, (), ())
BOOST_DESCRIBE_STRUCT(ProfessionalColor, (), (r, g, b, a))
BOOST_DESCRIBE_STRUCT(ProfessionalDbRecord, (),
                      (id, DisplayName, Name, description, superpower_card_templates,
                       DefaultSuperpowers, CardClass, TavoCost, FlavorText1, FlavorText2,
                       MeetProMetadata, ColorHomeA, ColorHomeB, ColorAwayA, ColorAwayB))
REGISTER_RECORD(MeetProInfo);
REGISTER_RECORD(ProfessionalColor);
REGISTER_RECORD(ProfessionalDbRecord);

std::string ProfessionalDbRecord::GetCanonicalClassName() const {
  return ShortNameOf(CardClass);
}

// For example, home false and primary true give ColorAwayA.
Color ProfessionalDbRecord::GetColor(bool home, bool primary) const {
  const ProfessionalColor& color =
      home ? (primary ? ColorHomeA : ColorHomeB) : (primary ? ColorAwayA : ColorAwayB);
  // Scales 0 to 255 down to 0 to 1, so 127.5 becomes 0.5. The stored alpha is ignored and the
  // result is opaque.
  return {color.r / 255, color.g / 255, color.b / 255, 1};
}

// The id stays 0, as in a default record, so the id doesn't tell the two apart.
ProfessionalDbRecord ProfessionalDbRecord::GetEditorTestPro() {
  constexpr ProfessionalColor kWhite{255, 255, 255, 255};
  constexpr ProfessionalColor kGrey{127.5f, 127.5f, 127.5f, 255};
  ProfessionalDbRecord pro;
  pro.DisplayName = pro.Name = "FakePro";
  pro.description = "For editor use only";
  pro.CardClass = CardClassDuvo;
  // Home and away have white and grey swapped, so the two sides differ in both colours.
  pro.ColorHomeA = pro.ColorAwayB = kWhite;
  pro.ColorHomeB = pro.ColorAwayA = kGrey;
  return pro;
}
