// The reference for authors of scripts and templates. The class tables tell the members, a new object of each class its
// start values, and read_sources.py the names of arguments and what comments say.
#pragma once
#include <string>
#include <vector>

struct Reference {
    // What holds for all classes: how the reference is written, global functions, and what the client calls.
    static std::string Beginning();

    // The described classes whose names hold `word`, in any letter case, by name.
    static std::string Of(const std::string& word);

    // "Shop.Buy: Basket" for each member that gives or takes a class without a description: no script can use it.
    static std::vector<std::string> Unusable();

    // What the sources forgot to tell: "Shop.Buy(text, integer)" for each operation some of whose arguments have no
    // name, and "calls StarGameNew" for a function of the scripts that no comment explains.
    static std::vector<std::string> Untold();
};
