// What may happen to packets on their way: lost, sent twice, overtaken or late. By chance, but the same in every run.
#pragma once
#include <cstdint>
#include <functional>
#include <random>
#include <vector>

struct Odds { // 0…1 each
    double m_Lost = 0, m_Repeated = 0, m_Overtaken = 0;
    uint32_t m_Delay = 0; // milliseconds, for all

    bool operator==(const Odds&) const = default;
};

class Mishaps {
public:
    explicit Mishaps(Odds odds = {}) : m_Odds(odds) {}

    void Pass(std::function<void()> deliver); // inside the call when nothing happens to it
    void Update();                            // delivers what is due

private:
    struct Late {
        uint32_t m_Tick;
        std::function<void()> m_Deliver;
    };
    bool Happens(double odds) { return std::uniform_real_distribution<>()(m_Random) < odds; }

    Odds m_Odds;
    std::mt19937 m_Random;
    std::vector<Late> m_Late;
};
