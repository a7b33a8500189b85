#include "src/ui/text/localized_image.h"

#include "src/base/tasks/task_manager.h"
#include "src/ui/core/ui_helper.h"

void LocalizedImage::OnCreate()
{
    if (TaskManager* tasks = TaskManager::Instance(); tasks && !spriteName.empty())
        tasks->StartTask(LoadImage(this));
}

tessel::Routine LocalizedImage::LoadImage(tessel::Ref<LocalizedImage> self)
{
    self->request = std::make_shared<ResRequest>();
    const tessel::Ref<tessel::Sprite> before = self->GetSprite();
    co_await UIHelper::AsyncLoadAsset(self->spriteName, LoadType::Sprite, self->request);
    if (self && self->request && self->GetSprite() == before.Get()) // else a script has set its own meanwhile
        self->SetSprite(self->request->ObjAs<tessel::Sprite>());
}

void LocalizedImage::ReplaceSprite(tessel::Sprite* sprite)
{
    if (GetOwner()->IsInScene()) // else a template fills it
        spriteName.clear();
    SetSprite(sprite);
}

void LocalizedImage::OnDestroy()
{
    if (const ResRequestPtr held = std::move(request))
        held->Dispose();
}

void DescribeLocalizedImage()
{
    tessel::Describe<LocalizedImage, tessel::Image>("LocalizedImage")
        .Data("spriteName", &LocalizedImage::spriteName)
        .Property("Sprite", &LocalizedImage::GetSprite, &LocalizedImage::ReplaceSprite);
}
