/*
 * Checks that a picture comes back from PNG unchanged and that cut, broken or empty input gives
 * none, using a JPEG that libjpeg compresses in memory.
 */
#include "engine/assets/image_file.h"

#include <cstdio>

#include <gtest/gtest.h>
#include <jpeglib.h>

namespace tessel {
namespace {

std::string Jpeg(int side) // with something to store in every line
{
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    // Creating the compressor may already report an error, so the handler must be in place first.
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &bytes, &size);
    jpeg.image_width = jpeg.image_height = JDIMENSION(side);
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_start_compress(&jpeg, TRUE);
    std::vector<JSAMPLE> line(size_t(side) * 3);
    for (int y = 0; y < side; ++y) {
        for (size_t x = 0; x < line.size(); ++x)
            line[x] = JSAMPLE(x * y * 7);
        JSAMPROW row = line.data();
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    // Finishing writes the final address and length to bytes and size. The buffer is not released
    // by the destroy, so it is freed here after the copy.
    jpeg_finish_compress(&jpeg);
    const std::string file(reinterpret_cast<char*>(bytes), size);
    jpeg_destroy_compress(&jpeg);
    std::free(bytes);
    return file;
}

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
    const std::string jpeg = Jpeg(32);
    EXPECT_TRUE(ImageFile::Decode(jpeg));
    // libjpeg itself only warns at an early end and fills up what is missing, so the refusal has
    // to come from Decode.
    EXPECT_FALSE(ImageFile::Decode(jpeg.substr(0, jpeg.size() * 9 / 10)));
    EXPECT_FALSE(ImageFile::Decode("\xff\xd8 no picture"));
    EXPECT_FALSE(ImageFile::Decode(""));
}

} // namespace
} // namespace tessel
