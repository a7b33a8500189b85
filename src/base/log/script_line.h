// Marks a line that a script writes, so that its author finds it among the client's own.
#pragma once

class ScriptLine {
public:
    ScriptLine() { ++s_Depth; }
    ~ScriptLine() { --s_Depth; }
    ScriptLine(const ScriptLine&) = delete;
    static bool IsBeingWritten() { return s_Depth > 0; } // for sinks

private:
    inline static thread_local int s_Depth = 0;
};
