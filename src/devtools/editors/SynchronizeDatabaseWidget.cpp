/*
 * Offers two dropdowns for a source and a target environment and asks the server to copy the card
 * database between them. Started fills both from one list, and Confirm uses their values as
 * positions in that same list, so its order has to stay fixed in between.
 */
#include "devtools/editors/SynchronizeDatabaseWidget.h"

#include "engine/reflect/Register.h"
#include "engine/ui/controls/Dropdown.h"
#include "net/Ask.h"
#include "protocol/devtools/DeveloperCommands.h"

REGISTER_COMPONENT(SynchronizeDatabaseWidget);

void SynchronizeDatabaseWidget::Started() {
  _fromEnvSelect->SetOptions(_serverOptions);
  _toEnvSelect->SetOptions(_serverOptions);
}

void SynchronizeDatabaseWidget::Confirm() {
  // With the first dropdown at 0 and the second at 1, this asks for a copy from dev to staging.
  SendDatabaseSynchronizationCommand(_serverOptions[size_t(_fromEnvSelect->Value())],
                                     _serverOptions[size_t(_toEnvSelect->Value())]);
}

void SynchronizeDatabaseWidget::SendDatabaseSynchronizationCommand(const std::string& from,
                                                                   const std::string& to) {
  LogError("SendDatabaseSynchronization");
  Ask<SynchronizeCardDatabaseResponse>(
      *this, SynchronizeCardDatabaseRequest{.FromEnv = from, .ToEnv = to},
      {.IsPatient = true,
       .OnAnswer = [this](const auto&) { copied.Raise(); },
       .OnFailure =
           [](const auto& reply) {
             LogError("[DatabaseSync] Failed with error={}", reply.Answer.Err);
           }});
}
