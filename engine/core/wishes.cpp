#include "engine/core/wishes.h"

#include <vector>

namespace tessel {

namespace {
std::vector<AWishesOf*>& AllWishes() // lives longer than any of them
{
    static auto* all = new std::vector<AWishesOf*>;
    return *all;
}
} // namespace

AWishesOf::AWishesOf()
{
    AllWishes().push_back(this);
}

AWishesOf::~AWishesOf()
{
    std::erase(AllWishes(), this);
}

void AWishesOf::LeaveOutOf(const CopyMap& copies)
{
    for (size_t i = 0; i < AllWishes().size(); ++i) // a setting that is written may bring new kinds
        AllWishes()[i]->GiveOriginals(copies);
}

} // namespace tessel
