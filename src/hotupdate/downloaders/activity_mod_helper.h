// Which timed activities the player has downloaded, by number. Activity 0 stands for everything that belongs to none.
#pragma once
#include <cstdint>
#include <set>
#include <string>
#include <vector>

struct ActivityModHelper {
    static std::string GetDownloadActivityDBKey(); // by the language at the first call
    static std::set<uint16_t> GetDownloadedActivityModSet();
    static std::vector<uint16_t> GetDownloadedActivityModList(); // in the order they were finished; 0 first
    static void NotifyDownloadedActivityModFlag(uint16_t id, bool flag);
    static std::vector<uint16_t> ActivityModCollection(const std::string& text); // "12|7|"
};
