#pragma once

#include "engine/scene/Component.h"

class GroupFade;
class Text;

/// Tells developers which build is running: what the build itself has noted about it. Hidden until
/// the debug options show it.
class BuildManifestText : public Component {
 public:
  /// There is one at most.
  static void Create();

  void Show() { SetVisible(true); }
  void Hide() { SetVisible(false); }
  bool IsVisible() const;

  void Created() override;

 private:
  void SetVisible(bool visible);

  // Set in the template.
  Ref<GroupFade> _group;
  Ref<Text> _text = MayBeMissing;

  BOOST_DESCRIBE_CLASS(BuildManifestText, (Component), (Show, Hide), (), (_group, _text))
};
