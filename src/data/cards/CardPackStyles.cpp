/*
 * Finds the look of a place's research packs; the first entry with the id wins.
 */
#include "data/cards/CardPackStyles.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(PackStyleInfo, (),
                      (JourneyLocationId, PackAssetKey, LocTagColor, LocTagOutlineColor,
                       CardCounterColor))
BOOST_DESCRIBE_STRUCT(CardPackStyles, (), (packStyles))
REGISTER_RECORD(PackStyleInfo);
REGISTER_RECORD(CardPackStyles);

const PackStyleInfo* CardPackStyles::GetStyle(uint32_t journeyLocationId) const {
  for (const PackStyleInfo& style : packStyles) {
    // Both are widened first, as a plain comparison would turn an id of -1 into 4294967295 and
    // match it.
    if (int64_t(style.JourneyLocationId) == int64_t(journeyLocationId)) return &style;
  }
  return nullptr;
}
