#pragma once

#include <functional>

#include "engine/scene/Component.h"

class BusyGroup;
class DataSubject;
class JourneyNodeDetails;
class OverlayScreen;
class Text;

/// After a match of the journey: its challenge, and one button. That claims the rewards of a win,
/// then leads on to the challenge's place; after a loss it tries again. While rewards wait, the
/// screen can't be closed, unless claiming them has failed.
class JourneyNodeDetailsScreen : public Component {
 public:
  void Init(int32_t nodeId, bool won);
  void SetOnClose(std::function<void()> inAction) { _actionClosed = std::move(inAction); }
  void Open();
  void Close();
  void OnAction();

  void Enabled() override;

 private:
  void Refresh();
  /// The server hasn't told yet what his first win there has brought.
  bool IsWinUnheard() const;
  void Claim();
  void Continue();

  // Set in the template.
  Ref<JourneyNodeDetails> _nodeDetailsScreen;
  Ref<OverlayScreen> _screen;
  Ref<DataSubject> _subject;
  Ref<BusyGroup> _button;
  Ref<Text> _buttonText;

  int32_t _nodeId = 0;
  bool _won = false;
  std::function<void()> _actionClosed;

  BOOST_DESCRIBE_CLASS(JourneyNodeDetailsScreen, (Component), (Close, OnAction), (),
                       (_nodeDetailsScreen, _screen, _subject, _button, _buttonText))
};
