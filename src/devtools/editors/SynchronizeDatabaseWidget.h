#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Event.h"

class Dropdown;

/// Asks the server to copy all cards from one of its environments to another. Only a failure is
/// reported, in the log.
class SynchronizeDatabaseWidget : public Component {
 public:
  void Started() override;
  void Confirm();
  void SendDatabaseSynchronizationCommand(const std::string& from, const std::string& to);
  Event<> copied;

 private:
  std::vector<std::string> _serverOptions{"dev", "staging", "production"};
  Ref<Dropdown> _fromEnvSelect, _toEnvSelect;

  BOOST_DESCRIBE_CLASS(SynchronizeDatabaseWidget, (Component), (copied, Confirm), (),
                       (_fromEnvSelect, _toEnvSelect))
};
