/*
 * Asks the server what can be edited of one card and keeps the answer in the service's fields, in
 * place of the former card's. The request runs as a task, so the caller learns of the answer
 * through its action and reads the fields there.
 */
#include "devtools/editors/CardEditorMetadataService.h"

#include "net/Ask.h"
#include "protocol/devtools/CardEditorCommands.h"

void CardEditorMetadataService::RequestCardData(int32_t cardTemplateId, Component& asker,
                                                std::function<void()> onAnswer) {
  Run(Fetch(cardTemplateId, asker, std::move(onAnswer)));
}

Task CardEditorMetadataService::Fetch(int32_t cardTemplateId, Ref<Component> asker,
                                      std::function<void()> onAnswer) {
  // An answer doesn't say which card it is about, so one is asked for at a time.
  co_await Until([this] { return !IsAsking(*this, typeid(GetCardMetaDataRequest)); });
  const auto reply =
      (co_await Ask<GetCardMetaDataResponse>(
           *this, GetCardMetaDataRequest{.CardId = cardTemplateId}, {.IsPatient = true}))
          .Value();
  if (!reply) {
    LogError("the server didn't describe card {}", cardTemplateId);
    co_return;
  }
  fieldMetadata = reply.Answer.CardMetadata;
  abilityMetadata = reply.Answer.AbilityMetadata;
  defaultObjects = reply.Answer.DefaultObjects;
  defaultAbilities = reply.Answer.DefaultAbilities;
  // The asker may have gone during the wait. All four fields are set before the action runs,
  // because it may read them.
  if (asker && onAnswer) onAnswer();
}
