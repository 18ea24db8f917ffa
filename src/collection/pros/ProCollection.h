#pragma once

#include "ui/screens/WidgetOwner.h"

struct ProfessionalDbRecord;

/// Lets any node open a pro's details.
class ProTouchFunctions : public Component {
 public:
  void OpenProFullDetails(int32_t proId);

  BOOST_DESCRIBE_CLASS(ProTouchFunctions, (Component), (), (), ())
};

/// A pro's tile, which opens his details: a shadow until the player has him, with a gift while
/// rewards wait. Template: `Collection/Pros/Tile`.
class ProWidget : public ProTouchFunctions {
 public:
  void Initialize(const ProfessionalDbRecord& record);
  void OnClick() { OpenProFullDetails(_proId); }

 private:
  int32_t _proId = 0;

  BOOST_DESCRIBE_CLASS(ProWidget, (ProTouchFunctions), (OnClick), (), ())
};

/// The collection's page with the tiles of all pros.
class ProCollection : public WidgetOwner {
 public:
  void Enabled() override;

 private:
  void Refresh();

  // Set in the template.
  Template<ProWidget> _proWidget;
  Ref<Object> _prosContainer;

  BOOST_DESCRIBE_CLASS(ProCollection, (WidgetOwner), (), (), (_proWidget, _prosContainer))
};
