// Shows what a player reads on the screen to whoever runs the program: a line with the texts that are new.
#pragma once
#include <string>
#include <vector>

class TerminalScreen {
public:
    void Update();            // every frame
    static void TellSounds(); // a line for each sound or movie when it is first heard or seen, until the engine stops

private:
    std::vector<std::u16string> m_Shown;
    double m_ShownAt = -1;
};
