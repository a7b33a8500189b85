// What the program is told on its command line.
#pragma once
#include <optional>
#include <string>
#include <vector>

// Plain data, filled by one call of Parse and read by the caller afterwards. The fields hold what
// was read up to a fault, so they are complete only after an empty error text.
struct Options {
    static constexpr const char* c_Usage =
        "usage: nalvora --package FILE [--storage FOLDER] [--frames N | --seconds S] [--speed X] [--facts FILE]\n"
        "               [--picture FILE] [--texts] [--story]\n"
        "  --package  the application package, as nalvora-pack makes it\n"
        "  --storage  where the client keeps its files; \"storage\" beside the package by default\n"
        "  --frames   ends after so many frames\n"
        "  --seconds  ends after so many seconds of the game's clock\n"
        "  --speed    of that clock: 2 is twice as fast, 0 as fast as the machine allows, which outruns servers;\n"
        "             1 by default\n"
        "  --facts    JSON file with what the phone tells, and what happens to it when\n"
        "  --picture  leaves the last screen there, as PNG\n"
        "  --texts    prints what a player sees and hears instead of the log, which is a file in the storage too\n"
        "  --story    ends when the finger of the facts file has done its last step; any other end is a failure,\n"
        "             and so is a script that fails on the way\n"
        "Without an end it runs until the game quits or Ctrl-C is pressed. A finger that waits in vain ends it too,\n"
        "and leaves the last screen in the storage. Exit codes: 0 a clean end, 1 the client could not start,\n"
        "2 a wrong option or package, 3 the story did not reach its end, or something failed in it.\n";

    // An error text, or empty. Of a repeated option the last one counts, also between --frames and --seconds.
    std::string Parse(int count, char** arguments);

    // Parse makes the first two absolute; m_Facts and m_Picture stay as they were typed, so a
    // relative one depends on the current folder.
    std::string m_Package, m_Storage, m_Facts, m_Picture;
    // After Parse at most one of the two limits is set, because each option clears the other. A
    // set 0 differs from an unset limit.
    std::optional<int64_t> m_Frames;
    std::optional<double> m_Seconds;
    // Parse accepts 0 here as a speed of its own, so it must not be taken for "not given".
    double m_Speed = 1;
    bool m_Help = false, m_Texts = false, m_Story = false;
    // Filled before the first option is checked, so it is complete even when Parse fails or stops
    // at --help. The program's own name is left out.
    std::vector<std::string> m_Arguments; // all, as they were given
};
