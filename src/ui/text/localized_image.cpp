/*
 * Loads the named sprite in a routine that starts on creation, and gives way to a sprite that a
 * script sets. Before creation m_HasOwnSprite decides this; during the load, a comparison with the
 * sprite at its start does. The request is held until the image is destroyed.
 */
#include "src/ui/text/localized_image.h"

#include "src/base/tasks/task_manager.h"
#include "src/ui/core/ui_helper.h"

void LocalizedImage::OnCreate()
{
    if (TaskManager* tasks = TaskManager::Instance(); tasks && !spriteName.empty() && !m_HasOwnSprite)
        tasks->StartTask(LoadImage(this));
}

tessel::Routine LocalizedImage::LoadImage(tessel::Ref<LocalizedImage> self)
{
    self->request = std::make_shared<ResRequest>();
    const tessel::Ref<tessel::Sprite> before = self->GetSprite();
    co_await UIHelper::AsyncLoadAsset(self->spriteName, LoadType::Sprite, self->request);
    // The image may be gone after the wait, so self is tested before its members.
    if (self && self->request && self->GetSprite() == before.Get()) // else a script has set its own meanwhile
        self->SetSprite(self->request->ObjAs<tessel::Sprite>());
}

void LocalizedImage::ReplaceSprite(tessel::Sprite* sprite)
{
    if (GetOwner()->IsInScene()) // else a template fills it
        m_HasOwnSprite = true;
    SetSprite(sprite);
}

void LocalizedImage::SetSpriteName(std::string name)
{
    m_HasOwnSprite = false;
    spriteName = std::move(name);
}

void LocalizedImage::OnCloned(tessel::Component& copy, tessel::CopyMap&) const
{
    // The flag is not a described field; without this line a clone would load the named sprite
    // over the script's.
    static_cast<LocalizedImage&>(copy).m_HasOwnSprite = m_HasOwnSprite;
}

void LocalizedImage::OnDestroy()
{
    // The move empties request, so a load that resumes later finds none and sets nothing.
    if (const ResRequestPtr held = std::move(request))
        held->Dispose();
}

void DescribeLocalizedImage()
{
    tessel::Describe<LocalizedImage, tessel::Image>("LocalizedImage")
        .Stored("spriteName", &LocalizedImage::SpriteName, &LocalizedImage::SetSpriteName)
        .Property("Sprite", &LocalizedImage::GetSprite, &LocalizedImage::ReplaceSprite);
}
