// Shows what a player reads on the screen to whoever runs the program: a line whenever it has changed.
#pragma once
#include <string>

class TerminalScreen {
public:
    void Update(); // every frame

private:
    std::string m_Shown;
    double m_ShownAt = -1;
};
