// The running client as scripts see it: its speed and memory, what is loaded, and switches for diagnosis.
#pragma once
#include "src/resource/loaders/game_object_loader.h"
#include "src/resource/resource_manager.h"

struct App {
    // Nothing happens when a switch is in that state already.
    static bool Profiler();
    static void SetProfiler(bool on);
    static bool ShowFps() { return showFps; }
    static void SetShowFps(bool on); // adds the overlay, which then stays
    static bool SpeedStatistics();
    static void SetSpeedStatistics(bool on);

    static float Fps(); // of the latest frame
    // There is one heap for all but the scripts.
    static float CMem();         // KiB in use
    static float CReservedMem(); // KiB, the heap's size
    static float ProcessMem();   // KiB
    static float LuaMem();       // KiB of the game's scripts; 0 while there are none
    static void ClearMemory();

    // Milliseconds of each copy of a template.
    static ResourceManager::LoadTimes GetGameObjectLoadTimes();

    // The native objects that scripts were shown and still hold.
    static std::string GetObjects();
    static std::string GetBackUpObjects(); // by reference number, with the number of destroyed ones
    static void ClearNullObjects();        // forgets those

private:
    inline static bool showFps = false;
};

void DescribeApp();
