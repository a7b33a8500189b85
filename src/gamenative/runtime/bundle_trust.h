// Which bundle files the runtime may open. Every bundle can bring scripts, and its path comes from outside.
#pragma once
#include <string>

struct BundleTrust {
    // One of the application package, or one in the storage folder that is undamaged and, where the game asks for that,
    // signed (src/app/code_signature.h). The log says why not.
    static bool Allows(const std::string& path);
    static bool LiesInStorage(const std::string& path); // wherever its links and parent steps lead
};
