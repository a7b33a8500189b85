/*
 * Turns the command line into the fields of Options, going from left to right and stopping at the
 * first fault with a text for the user. A call for help ends the reading early, before a package
 * is demanded. Otherwise the package and storage paths are made absolute in a last step, so they
 * are settled only when the returned text is empty and no help was asked for.
 */
#include "src/boot/options.h"

#include "engine/data/text.h"

#include <filesystem>

namespace {

template <class T>
bool Read(const char* text, T& number)
{
    const auto read = tessel::ToNumber<T>(text);
    number = read.value_or(0);
    // Zero passes, as --speed 0 needs it; negative numbers, NaN and whatever reaches 1e15 do not.
    // The number is written before this check, so after a false it holds 0 or the refused value.
    return read && *read >= 0 && *read < T(1e15);
}

} // namespace

std::string Options::Parse(int count, char** arguments)
{
    m_Arguments.assign(arguments + 1, arguments + count);
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--help" || name == "-h") {
            m_Help = true;
            return "";
        }
        if (name == "--texts" || name == "--story") {
            (name == "--texts" ? m_Texts : m_Story) = true;
            continue;
        }
        std::string* text = name == "--package"   ? &m_Package
                            : name == "--storage" ? &m_Storage
                            : name == "--facts"   ? &m_Facts
                            : name == "--picture" ? &m_Picture
                                                  : nullptr;
        // Asked before the value is fetched, so an unknown option at the very end is called
        // unknown and not short of a value.
        if (!text && name != "--frames" && name != "--seconds" && name != "--speed")
            return "there is no option " + name;
        if (++i == count)
            return name + " needs a value";
        const char* value = arguments[i];
        bool valid = true;
        if (text) {
            *text = value;
        } else if (name == "--frames") {
            // The later limit wins: --seconds 5 --frames 20 leaves 20 frames and no seconds.
            m_Seconds.reset();
            valid = Read(value, m_Frames.emplace());
        } else if (name == "--seconds") {
            m_Frames.reset();
            valid = Read(value, m_Seconds.emplace());
        } else {
            valid = Read(value, m_Speed);
        }
        if (!valid)
            return name + " needs a number, not \"" + value + "\"";
    }
    if (m_Package.empty())
        return "which application package? Name it with --package";
    // As on a phone: whole paths, whatever the folder the program is called in.
    m_Package = std::filesystem::absolute(m_Package).lexically_normal();
    // With /a/game.bin and no --storage this gives /a/storage. The package has to be absolute by
    // now, since the default is derived from it.
    m_Storage = m_Storage.empty() ? std::filesystem::path(m_Package).replace_filename("storage")
                                  : std::filesystem::absolute(m_Storage).lexically_normal();
    return "";
}
