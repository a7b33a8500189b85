// nalvora-reference: prints what scripts and templates see of the client.
#include "engine/scene/engine.h"
#include "src/boot/register.h"
#include "tools/reference/reference.h"

#include <cstdio>

int main(int count, char** arguments)
{
    // Without an argument the word is empty, which matches every class and also turns on the
    // introduction and the two lists of gaps.
    const std::string word = count > 1 ? arguments[1] : "";
    if (count > 2 || word.starts_with('-')) {
        std::puts(
            "usage: nalvora-reference [WORD]\n  prints all classes for scripts, or those with WORD in their name");
        // Asking for help is a success; a second word or an unknown option is an error and gives
        // 2.
        return word == "--help" || word == "-h" ? 0 : 2;
    }
    tessel::Engine::Start({});
    // The classes have to be registered before Reference looks at them.
    RegisterClient();
    const std::string classes = Reference::Of(word);
    std::printf("%s%s", word.empty() ? Reference::Beginning().c_str() : "", classes.c_str());
    // The gaps go to stderr, so that the reference on stdout can be sent into a file without them.
    if (word.empty())
        for (const std::string& line : Reference::Unusable())
            std::fprintf(stderr, "needs a description: %s\n", line.c_str());
    if (word.empty())
        for (const std::string& line : Reference::Untold())
            std::fprintf(stderr, "not told in the sources: %s\n", line.c_str());
    if (classes.empty())
        std::fprintf(stderr, "no class has \"%s\" in its name\n", word.c_str());
    tessel::Engine::Stop();
    // True becomes exit code 1, for a word that no class has in its name.
    return classes.empty();
}
