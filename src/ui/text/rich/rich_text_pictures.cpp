/*
 * Manages a pool of child images whose index is the slot. Fill gives a slot its sprite and size
 * and grows the pool as far as needed, ShowFirst switches images by count, and Place moves one to
 * its spot once the layout is known. Both keep an image without a sprite switched off. References
 * may go dead between the calls, so each method checks for that.
 */
#include "src/ui/text/rich/rich_text_pictures.h"

#include "engine/data/text.h"

using namespace tessel;

namespace {

constexpr double kMostSize = 4096; // as the layout has it for a mark

Image* MakeImage(SceneObject& owner)
{
    auto* object = new SceneObject("Image");
    object->SetLayer(owner.GetLayer());
    object->Add<UiTransform>()->SetParent(owner.GetTransform(), false);
    auto* image = object->Add<Image>();
    image->SetTakesHits(false); // the text takes them, or wants none
    return image;
}

// "50%" of a sprite 24 wide gives 12, and 0 without a sprite. What does not parse counts as 0.
float SizeFrom(std::u16string_view written, const Sprite* sprite)
{
    const bool isPercentage = written.ends_with('%');
    const double number = ToNumber<double>(ToUtf8(written.substr(0, written.size() - isPercentage))).value_or(0);
    return float(std::min(kMostSize, isPercentage ? number / 100 * (sprite ? sprite->GetRect().width : 0) : number));
}

} // namespace

Sprite* RichTextPictures::SpriteAt(size_t slot) const
{
    return slot < m_ImagesPool.size() && m_ImagesPool[slot] ? m_ImagesPool[slot]->GetSprite() : nullptr;
}

float RichTextPictures::Fill(SceneObject& owner, size_t slot, Sprite* sprite, std::u16string_view size)
{
    // Erasing closes the gaps, so images behind a lost one move down a slot.
    std::erase_if(m_ImagesPool, [](const Ref<Image>& image) { return !image || !image->GetRect(); });
    if (m_ImagesPool.empty()) // a template may bring its own
        for (Image* image : owner.AllInChildren<Image>(true))
            if (image->GetOwner() != &owner && image->GetOwner()->GetActive() && image->GetRect())
                m_ImagesPool.emplace_back(image);
    while (m_ImagesPool.size() <= slot)
        m_ImagesPool.emplace_back(MakeImage(owner));

    Image& image = *m_ImagesPool[slot];
    image.SetSprite(sprite);
    if (size.empty() && sprite)
        image.SetNativeSize();
    else // nothing of unknown size takes no room
        image.GetRect()->SetSizeDelta(Vec2(SizeFrom(size, sprite)));
    // The caller writes this width into the placeholder, so that the text leaves that much room.
    return image.GetRect()->GetSizeDelta().x;
}

void RichTextPictures::ShowFirst(size_t count)
{
    for (size_t slot = 0; slot < m_ImagesPool.size(); ++slot)
        if (Image* image = m_ImagesPool[slot].Get())
            image->SetEnabled(slot < count && image->GetSprite());
}

void RichTextPictures::Place(size_t slot, std::optional<Vec2> bottomLeft)
{
    Image* image = slot < m_ImagesPool.size() ? m_ImagesPool[slot].Get() : nullptr;
    if (!image)
        return;
    // The position is that of the pivot: a 24 by 24 image with its pivot in the middle and its
    // corner at (20, -24) goes to (32, -12).
    if (UiTransform* rect = image->GetRect(); rect && bottomLeft)
        rect->SetLocalPosition(Vec3(*bottomLeft + rect->GetSizeDelta() * rect->GetPivot(), 0));
    image->SetEnabled(bottomLeft && image->GetSprite());
}
