#include "engine/assets/image_file.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

TEST(ImageFile, PngKeepsEveryPixelAndDamageIsRefused)
{
    Pixels pixels(3, 2, Color32(1, 2, 3, 4));
    pixels.m_Colors[5] = Color32(255, 0, 9);
    const std::string png = ImageFile::EncodePng(pixels);
    auto back = ImageFile::Decode(png);
    ASSERT_TRUE(back);
    EXPECT_EQ(back->m_Width, 3);
    EXPECT_EQ(back->m_Colors, pixels.m_Colors);
    EXPECT_FALSE(ImageFile::Decode(png.substr(0, png.size() / 2)));
    EXPECT_FALSE(ImageFile::Decode("\xff\xd8 no picture"));
    EXPECT_FALSE(ImageFile::Decode(""));
}

} // namespace
} // namespace tessel
