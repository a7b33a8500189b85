/*
 * Looks for the last signature line of a file and checks it against the key from the
 * configuration.
 */
#include "src/app/code_signature.h"

#include "engine/data/digest.h"
#include "src/app/app_config.h"

bool IsSignedByPublisher(std::string_view file)
{
    constexpr std::string_view kHead = "\n--signature:";
    const std::string key = AppConfig::Setting("PatchPublicKey", "");
    if (key.empty())
        return true;
    // Searching from the end lets the same words occur earlier in the code.
    const size_t at = file.rfind(kHead);
    if (at == file.npos)
        return false;
    std::string_view signature = file.substr(at + kHead.size());
    while (signature.ends_with('\n') || signature.ends_with('\r'))
        signature.remove_suffix(1);
    // The line break before the signature line belongs to the signed part: of "a\n--signature:…"
    // that is "a\n".
    return tessel::Digest::IsSignedBy(tessel::Digest::FromBase64(key).value_or(""), file.substr(0, at + 1),
                                      tessel::Digest::FromBase64(signature).value_or(""));
}
