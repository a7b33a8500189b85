// The publisher's signature on downloaded code: script patches, and the bundles of the publisher's panels.
//
// When the game configuration has a "PatchPublicKey" (Ed25519, 32 bytes in Base64), such a file must end with a line
// "--signature:<Base64>" over everything before that line.
#pragma once
#include <string_view>

bool IsSignedByPublisher(std::string_view file); // true for every file while there is no key
