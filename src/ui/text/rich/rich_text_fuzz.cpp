// A player's line of the chat: its markup is read, laid out in a wide and in a narrow label, shown in part, and tapped.
#include "engine/assets/register.h"
#include "engine/assets/sprite.h"
#include "engine/data/text.h"
#include "engine/render/register.h"
#include "engine/scene/engine.h"
#include "engine/scene/template.h"
#include "engine/ui/register.h"
#include "src/ui/text/register.h"
#include "src/ui/text/rich/reference_patterns.h"
#include "src/ui/text/rich/ui_rich_text.h"
#include "tests/fixtures/fuzzing.h"

using namespace tessel;

namespace {

// Both labels get the same line, and at font size 20 a width of 30 forces breaks that 600 does
// not. With ReadFromStringTable off the input is used as it is, not as a key.
constexpr const char* kScreen = R"({ "rect": {}, "components": [ { "type": "Canvas" } ], "children": [
    { "rect": { "SizeDelta": [600, 200] },
      "components": [ { "type": "UIRichText", "ReadFromStringTable": false, "FontSize": 20 } ] },
    { "rect": { "SizeDelta": [30, 50] },
      "components": [ { "type": "UIRichText", "ReadFromStringTable": false, "Alignment": 4 } ] } ] })";

// Built once and used for each input, so a label goes from one text straight to the next.
SceneObject* s_Screen;

} // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    Engine::Start({.m_VirtualClock = true});
    // The types have to be described before the template below names them.
    RegisterAssets();
    RegisterRender();
    RegisterUi();
    RegisterUiText();
    auto* coin = new Sprite;
    coin->SetRect({0, 0, 24, 24});
    // Any name but "coin" gives no sprite, so the input also reaches the path of a missing
    // picture.
    UIRichText::funLoadSprite = [coin](const std::string& name) { return name == "coin" ? coin : nullptr; };
    s_Screen = Clone(*Template::FromText("screen", kScreen)->Root());

    std::vector<std::string> seeds{"<b>Ann</b> <sprite=coin size=32 /> <a href=x>a <anim type=Wave>gift</anim></a>"};
    // The generator has its default seed, so each run starts from the same 99 random lines after
    // the written one.
    for (std::mt19937 random; seeds.size() < 100;)
        seeds.push_back(ToUtf8(RandomMarkup(random)));
    // Among the words are numbers at the edge: 2147483647 is the greatest 32-bit integer, and 1e39
    // is beyond the range of a float.
    Fuzzing::Begin(argc, argv, seeds,
                   {"<sprite=coin",
                    " size=",
                    " width=",
                    " />",
                    "%",
                    "<a href=x>",
                    "</a>",
                    "<anim type=Shake>",
                    "</anim>",
                    "<quad material=1",
                    "<color=#FF000080>",
                    "</color>",
                    "<size=",
                    "</size>",
                    "<i>",
                    "</i>",
                    "<link=a>",
                    "</link>",
                    "2147483647",
                    "1e39",
                    "nan",
                    "\u00A0",
                    "\u3000",
                    "😀",
                    "\\n"});
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const std::vector<UIRichText*> labels = s_Screen->AllInChildren<UIRichText>();
    for (UIRichText* label : labels)
        label->SetText(std::string(data, data + size));
    // Runs from -1 to 14 with the length of the input: 37 bytes give 5 - 1 = 4. The narrow label
    // alone is shown in part.
    labels.back()->SetShowCharCount(int32_t(size % 16) - 1);
    // The frame comes before the taps and the check, so that both meet the new text laid out.
    Engine::RunFrame();
    for (UIRichText* label : labels) {
        label->OnPointerClick({});
        // m_End lies past the link's last unit, so it may equal the size of the text, and an empty
        // link is allowed.
        for (const UIRichText::HrefInfo& link : label->HrefInfos())
            Fuzzing::Require(link.m_Begin <= link.m_End && link.m_End <= label->GetText().size(),
                             "every link lies within the text");
    }
    return 0;
}
