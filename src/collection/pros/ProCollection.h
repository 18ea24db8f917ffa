#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "engine/scene/Template.h"
#include "protocol/collection/ProfessionalDbRecord.h"

/// Lets any node open a pro's details.
class ProTouchFunctions : public Component {
 public:
  void OpenProFullDetails(const ProfessionalDbRecord& record);

  BOOST_DESCRIBE_CLASS(ProTouchFunctions, (Component), (), (), ())
};

/// A pro's tile, which opens his details: a shadow until the player has him, with a gift while
/// rewards wait. Template: `Collection/Pros/Tile`.
class ProWidget : public ProTouchFunctions {
 public:
  void Initialize(const ProfessionalDbRecord& record);
  void OnClick() { OpenProFullDetails(_record); }

 private:
  ProfessionalDbRecord _record;

  BOOST_DESCRIBE_CLASS(ProWidget, (ProTouchFunctions), (OnClick), (), ())
};

/// The collection's page with the tiles of all pros.
class ProCollection : public Component {
 public:
  /// As soon as pros and milestones are loaded, and the page is on.
  void Refresh();
  void Enabled() override;

 private:
  Task Fill();

  // Set in the template.
  Template<ProWidget> _proWidget;
  Ref<Object> _prosContainer;

  TaskHandle _refreshing;

  BOOST_DESCRIBE_CLASS(ProCollection, (Component), (), (), (_proWidget, _prosContainer))
};
