/*
 * Gives the request for a loading screen its text form.
 */
#include "protocol/session/LoadingScreenCommands.h"

#include "engine/scene/Object.h"

std::string ShowLoadingScreenCommand::ToString() const {
  // The test keeps a null `Context` from being dereferenced.
  return "Show: " + (Context ? Context->GetObject().Name() : std::string("null"));
}
