// Numbers and colours over time, given by keys. Both are values: { "Keys": [[0, 0, 1, 1], { "Time": 1, "Value": 2 }] }.
#pragma once
#include "engine/core/geometry.h"

#include <vector>

namespace tessel {

class Curve {
public:
    struct Key {
        float Time = 0, Value = 0;
        float InSlope = 0, OutSlope = 0; // an infinite one makes a step: the earlier value holds until the later key
    };

    static Curve Linear(float time0, float value0, float time1, float value1);

    // Keys stay in the order of their times; a new one replaces one of the same time. Add and SetKeys throw,
    // and change nothing, when a time or a value is not finite.
    void Add(Key key);
    void SetKeys(const std::vector<Key>& keys);
    const std::vector<Key>& GetKeys() const { return m_Keys; }
    bool IsEmpty() const { return m_Keys.empty(); } // what a template that gives no curve leaves

    float At(float time) const; // Hermite, clamped at the ends; 0 without keys

private:
    std::vector<Key> m_Keys;
};

class Gradient {
public:
    struct Key {
        float Time = 0;
        Color Value;
    };

    void Add(Key key); // as for curves
    void SetKeys(const std::vector<Key>& keys);
    const std::vector<Key>& GetKeys() const { return m_Keys; }

    Color At(float time) const; // linear, clamped at the ends; all 0 without keys

private:
    std::vector<Key> m_Keys;
};

void DescribeCurves();

} // namespace tessel
