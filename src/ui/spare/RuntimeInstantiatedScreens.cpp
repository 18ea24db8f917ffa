/*
 * Instantiates the listed screen templates when the component is created and gives those with a
 * UiRoot a camera found from this object's parent; an empty entry is logged and the rest still
 * follow.
 */
#include "ui/spare/RuntimeInstantiatedScreens.h"

#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"

BOOST_DESCRIBE_STRUCT(ScreenRecord, (), (Template, Parent))
REGISTER_RECORD(ScreenRecord);
REGISTER_COMPONENT(RuntimeInstantiatedScreens);

void RuntimeInstantiatedScreens::Created() {
  for (const ScreenRecord& record : _templateRecords) {
    if (record.Template) {
      Make(record);
    } else {
      LogError("Null prefab in ScreenManager list of screen prefabs!");
    }
  }
}

void RuntimeInstantiatedScreens::Make(const ScreenRecord& record) {
  Object& screen = Instantiate(record.Template, record.Parent ? *record.Parent : GetRect());
  auto* root = screen.Get<UiRoot>();
  const Object* parent = GetObject().Parent();
  // Without a UiRoot or a parent there is no search, and no camera is set.
  if (Camera* camera = root && parent ? parent->Find<Camera>(Search::All) : nullptr) {
    LogInfo("[TRACE] Assigned camera {} to runtime instantiated Canvas {}",
            camera->GetObject().Name(), screen.Name());
    root->SetCamera(*camera);
  }
  // A screen that stands under the list itself isn't stretched.
  if (record.Parent) screen.GetRect().FillParent();
}
