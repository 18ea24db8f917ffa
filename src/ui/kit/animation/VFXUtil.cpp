/*
 * Requests a template and instantiates it from the success callback. That callback holds the
 * parent as a `Ref` and tests it, since a plain reference could dangle by then.
 */
#include "ui/kit/animation/VFXUtil.h"

#include "core/assets/AssetLoader.h"
#include "engine/scene/Template.h"

void VFXUtil::PlayVFX(Component& context, Object& parent, const std::string& vfxAddress) {
  context.GetService<AssetLoader>()->Load<TemplateFile>(
      {.RequestingContext = context,
       .AssetKey = vfxAddress,
       .OnLoadSuccessAction = [parent = Ref(parent)](std::shared_ptr<const TemplateFile> effect) {
         if (parent) Instantiate(Template<>(std::move(effect)), parent);
       }});
}
