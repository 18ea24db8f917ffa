#pragma once

#include "engine/scene/Component.h"

// Marks on parts of the match screen, by which the tutorial finds what it hides or points at.

/// The button that opens a side's pack.
class DeckButton : public Component {
  BOOST_DESCRIBE_CLASS(DeckButton, (Component), (), (), ())
};

/// The button that opens the emotes.
class EmoteOpenButton : public Component {
  BOOST_DESCRIBE_CLASS(EmoteOpenButton, (Component), (), (), ())
};

/// A side's portrait with the meter around it.
class ProfessionalSidebar : public Component {
  BOOST_DESCRIBE_CLASS(ProfessionalSidebar, (Component), (), (), ())
};

/// The sparks at a meter when it gains.
class SuperpowerFlashFX : public Component {
  BOOST_DESCRIBE_CLASS(SuperpowerFlashFX, (Component), (), (), ())
};

/// The line across the house along which the beam runs at night.
class EnergizerBarBackground : public Component {
  BOOST_DESCRIBE_CLASS(EnergizerBarBackground, (Component), (), (), ())
};
