// The child images that show the pictures of a rich text, one a slot. They stay for later texts, switched off.
#pragma once
#include "engine/ui/image.h"
#include "src/resource/renew.h"

struct RichTextPictures {
    tessel::Sprite* SpriteAt(size_t slot) const; // none when there is no such slot
    // Gives the slot, which is at most one behind the last, its sprite or none. Answers its width: `size` is a number,
    // a percentage of the sprite's own width, or empty for the sprite's own size.
    float Fill(tessel::SceneObject& owner, size_t slot, tessel::Sprite* sprite, std::u16string_view size);
    void ShowFirst(size_t count);
    void Place(size_t slot, std::optional<tessel::Vec2> bottomLeft); // none: it is hidden

    std::vector<tessel::Ref<tessel::Image>> m_ImagesPool;
    ResRequestPtr m_Atlas; // keeps their sprites, also for a clone that outlives its source
};
