/*
 * Turns PNG and JPEG bytes into pixels and pixels into PNG. Decode looks at the first four bytes:
 * without the PNG mark, everything is tried as JPEG, whose library then refuses what is none. Both
 * ways check the sides before they reserve memory for pixels, and a failure gives an empty result.
 */
#include "engine/assets/image_file.h"

#include <csetjmp>
#include <cstdio>

#include <jpeglib.h>
#include <png.h>

#include <jerror.h> // needs the first

namespace tessel {

namespace {

// A side of exactly 8192 is allowed; at four bytes a pixel, the largest picture takes 256 MiB.
constexpr unsigned kMostPixels = 8192; // a side
// libpng reads and writes the colors directly as four bytes each, so padding would shift every
// pixel.
static_assert(sizeof(Color32) == 4);

// Starts with the library's own error record, so the handlers can cast `err` back and reach the
// jump target.
struct JpegFailure : jpeg_error_mgr {
    std::jmp_buf m_Back;
};

// The library reports errors by jumping: nothing with a destructor may live in this frame.
bool ReadJpeg(jpeg_decompress_struct& jpeg, std::string_view bytes, std::vector<uint8_t>& rgb)
{
    JpegFailure failure;
    jpeg.err = jpeg_std_error(&failure);
    // The library expects this handler not to return, and its default one ends the process.
    failure.error_exit = [](j_common_ptr any) { std::longjmp(static_cast<JpegFailure*>(any->err)->m_Back, 1); };
    failure.emit_message = [](j_common_ptr any, int) {
        if (any->err->msg_code == JWRN_HIT_MARKER) // cut off: it would go on, in grey
            any->err->error_exit(any);
    };
    // Has to be set before the first call that may fail. It gives 0 now and 1 after a jump, which
    // lands here again.
    if (setjmp(failure.m_Back))
        return false;
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    if (jpeg.image_width > kMostPixels || jpeg.image_height > kMostPixels)
        return false;
    // Three bytes a pixel are counted on below, so grey pictures are converted as well.
    jpeg.out_color_space = JCS_RGB;
    jpeg_start_decompress(&jpeg);
    rgb.resize(size_t(jpeg.output_width) * jpeg.output_height * 3);
    // jpeg_read_scanlines moves output_scanline on, which ends the loop. With a width of 10, row 2
    // begins at byte 60.
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW row = rgb.data() + size_t(jpeg.output_scanline) * jpeg.output_width * 3;
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    return true;
}

std::optional<Pixels> DecodeJpeg(std::string_view bytes)
{
    // Both live here, outside the frame that is jumped into, so they are released after a failure
    // too. The zeros let the destroy call work even if creating failed early.
    jpeg_decompress_struct jpeg = {};
    std::vector<uint8_t> rgb;
    const bool read = ReadJpeg(jpeg, bytes, rgb);
    const int width = int(jpeg.output_width), height = int(jpeg.output_height);
    jpeg_destroy_decompress(&jpeg);
    if (!read)
        return std::nullopt;
    Pixels pixels(width, height);
    for (size_t i = 0; i < pixels.m_Colors.size(); ++i)
        pixels.m_Colors[i] = Color32(rgb[i * 3], rgb[i * 3 + 1], rgb[i * 3 + 2]);
    return pixels;
}

} // namespace

std::string ImageFile::EncodePng(const Pixels& pixels)
{
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(pixels.m_Width);
    image.height = png_uint_32(pixels.m_Height);
    image.format = PNG_FORMAT_RGBA;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, '\0');
    // `size` goes in as the upper bound and comes out as the bytes written; a failure leaves an
    // empty string.
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels.m_Colors.data(), 0, nullptr))
        size = 0;
    bytes.resize(size);
    return bytes;
}

std::optional<Pixels> ImageFile::Decode(std::string_view bytes)
{
    if (!bytes.starts_with("\x89PNG"))
        return DecodeJpeg(bytes);
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    std::optional<Pixels> pixels;
    if (png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()) && image.width <= kMostPixels &&
        image.height <= kMostPixels) {
        image.format = PNG_FORMAT_RGBA;
        pixels.emplace(int(image.width), int(image.height));
        // Damage in the pixel data shows only here, after the header was accepted, so the
        // half-filled picture is dropped.
        if (!png_image_finish_read(&image, nullptr, pixels->m_Colors.data(), 0, nullptr))
            pixels.reset();
    }
    // Needed when the sides are too large: reading has begun then, but nothing has finished it.
    png_image_free(&image);
    return pixels;
}

} // namespace tessel
