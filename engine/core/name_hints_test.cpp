/*
 * Checks which slips still find a name, and when the list of names takes the place of a hint.
 */
#include "engine/core/name_hints.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

TEST(NameHints, TheNearestNameOrThoseThatThereAre)
{
    const std::vector<std::string> names{"m_Title", "Image", "RawImage", "OnClick", "Row"};
    struct Case {
        const char *wrong, *hint;
    };
    // "Click" gets no hint: "OnClick" is 2 letters away, and 5 letters allow 1 slip. "Ro" is too
    // short for any.
    for (auto& [wrong, hint] :
         {Case{"Imgae", "; did you mean \"Image\"?"}, Case{"image", "; did you mean \"Image\"?"},
          Case{"RawImgae", "; did you mean \"RawImage\"?"}, Case{"title", "; did you mean \"m_Title\"?"},
          Case{"Titel", "; did you mean \"m_Title\"?"}, Case{"Click", ""}, Case{"Ro", ""}, Case{"", ""}})
        EXPECT_EQ(DidYouMean(wrong, names), hint) << wrong;
    EXPECT_EQ(WhatThereIs("Button", {"Row", "Head"}), "; there are \"Row\", \"Head\"");
    EXPECT_EQ(WhatThereIs("Rwo", {"Row", "Head"}), "; did you mean \"Row\"?");
    EXPECT_EQ(WhatThereIs("Row", {}), "; there are none");
    // A hundred names are over the limit for listing, so the text stays empty.
    EXPECT_EQ(WhatThereIs("Button", std::vector<std::string>(100, "Row")), "");
}

} // namespace
} // namespace tessel
