// What texts cost, each beside something real in the same run: chat lines beside ICU running the patterns of the same
// markup, a hostile text beside one a tenth as long, and a screen of unchanged texts beside one that is built again.
#include "bench/ui_engine.h"
#include "src/ui/text/register.h"
#include "src/ui/text/rich/reference_patterns.h"
#include "src/ui/text/rich/ui_rich_text.h"

#include <chrono>
#include <cstdio>

using namespace tessel;

namespace {

// Times rich texts at three jobs and prints ratios beside the times. ChatLines() sets 10,000 lines
// and has ICU search the same ones, HostileTexts() builds repeated markup at two lengths, and
// UnchangedScreen() compares an idle frame with one in which all texts are dirty. The times come
// from Milliseconds(), which runs the work five times and keeps the shortest, so the work must be
// repeatable. main() provides the engine and a sprite first, and only the last job decides the
// exit code.
template <class F>
double Milliseconds(F work) // the best of five
{
    double best = 1e9;
    for (int round = 0; round < 5; ++round) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best =
            std::min(best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

UIRichText& MakeText()
{
    auto* object = new SceneObject("Line");
    object->Add<UiTransform>()->SetSizeDelta({400, 100});
    return *object->Add<UIRichText>();
}

void ChatLines()
{
    std::vector<std::u16string> lines;
    for (int i = 0; i < 10'000; ++i)
        lines.push_back(ToUtf16(Format("<color=#FFD257>Player {0}</color>: <sprite=coin size=24 /> for whoever finds "
                                       "<a href=item{0}>the lost map</a>, <anim type=Wave>快来</anim>!",
                                       i)));
    UIRichText& text = MakeText();
    const double ours = Milliseconds([&] {
        for (const std::u16string& line : lines)
            text.SetText(line);
    });
    DestroyNow(text.GetOwner());
    // Built outside the timing, so that only the searches count: six patterns over each line.
    const ReferencePatterns patterns;
    const double icu = Milliseconds([&] { // only searches: it builds no text and fills no picture
        for (const std::u16string& line : lines)
            for (const Pattern* pattern :
                 {&patterns.s_InputImageRegex, &patterns.s_HrefRegex, &patterns.s_AnimationRegex,
                  &patterns.s_ColorRegex, &patterns.s_SizeRegex, &patterns.s_ImageRegex})
                pattern->FindAll(line);
    });
    std::printf("10,000 chat lines: set in %.1f ms, searched by ICU in %.1f ms: ratio %.2f (aim: at most 1)\n", ours,
                icu, ours / icu);
}

void HostileTexts()
{
    UIRichText& text = MakeText();
    auto setAndBuild = [&](const std::u16string& piece, size_t length) {
        std::u16string hostile;
        // Only whole pieces are added, so the length can run over a little: a piece of 12
        // characters is repeated 834 times and gives 10,008.
        while (hostile.size() < length)
            hostile += piece;
        return Milliseconds([&] {
            // Clearing first makes each of the five rounds set a text that differs from the
            // current one.
            text.SetText(std::u16string());
            text.SetText(hostile);
            text.RebuildNow();
        });
    };
    for (const char* piece : {"<sprite=", "<a href=x>", "<a href=x", "<anim type=>", "<color=#AAAA", "<quad material=1",
                              "<", "<size=9><b>", "<a href=x><anim type=2>a</anim></a>", "w", " "}) {
        const double small = setAndBuild(ToUtf16(piece), 10'000), large = setAndBuild(ToUtf16(piece), 100'000);
        // Quadratic work would show here as a ratio of about 100.
        std::printf("%-38s 10 kB in %7.2f ms, 100 kB in %7.2f ms: ratio %4.1f (linear: 10)\n",
                    Format("\"{0}\"", piece).c_str(), small, large, large / small);
    }
    DestroyNow(text.GetOwner());
}

bool UnchangedScreen()
{
    std::vector<UIRichText*> texts;
    for (int i = 0; i < 1000; ++i) {
        texts.push_back(&MakeText());
        texts.back()->SetText("A line with <sprite=coin /> and <a href=x>a link</a>");
    }
    // Builds the new texts once, so that the idle frames below do not include their first build.
    Engine::RunFrame();
    const int64_t before = Graphic::GetRebuildCount();
    const double still = Milliseconds([] { Engine::RunFrame(); });
    // The difference spans all five frames of the measurement, so zero means that none of them
    // rebuilt a mesh.
    const int64_t rebuilt = Graphic::GetRebuildCount() - before;
    const double changing = Milliseconds([&] {
        for (UIRichText* text : texts)
            text->SetVerticesDirty();
        Engine::RunFrame();
    });
    std::printf("A frame with 1,000 texts: %.2f ms and %d meshes when unchanged, %.2f ms when all change: ratio %.3f\n",
                still, int(rebuilt), changing, still / changing);
    return rebuilt == 0;
}

} // namespace

int main()
{
    const UiEngine engine;
    RegisterUiText();
    auto* coin = new Sprite(nullptr, {0, 0, 24, 24});
    coin->SetName("coin");
    // Whatever name a text asks for, it gets this one coin, so no image is loaded while the clock
    // runs.
    UIRichText::funLoadSprite = [coin](const std::string&) { return coin; };

    ChatLines();
    HostileTexts();
    return UnchangedScreen() ? 0 : 1;
}
