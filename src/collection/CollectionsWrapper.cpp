#include "collection/CollectionsWrapper.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(CollectionsWrapper);

void CollectionsWrapper::OnOpen() {}
