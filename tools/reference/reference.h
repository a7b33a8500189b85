// The reference for authors of scripts and templates, made from the class tables.
#pragma once
#include <string>
#include <vector>

struct Reference {
    static const char* const c_Legend;

    // The described classes whose names hold `word`, in any letter case, by name.
    static std::string Of(const std::string& word);

    // "Shop.Buy: Basket" for each member that gives or takes a class without a description: no script can use it.
    static std::vector<std::string> Unusable();
};
