// What a long list costs: a frame of a fling and a jump to a row, over 100,000 rows beside 1,000, and the same frame of
// a plain scroll rect that holds 1,000 real rows. A script fills the rows. The candidates take turns, and the best
// round of each counts: the ratios hold on a busy machine too.
#include "bench/ui_engine.h"
#include "engine/lua/lua_state.h"
#include "engine/scene/template.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"
#include "src/ui/scroll/register.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>

using namespace tessel;

namespace {
// Counts allocations by replacing the global operator new, and times three copies of one screen:
// lists of 100,000 and of 1,000 rows, and a plain scroll rect with 1,000 row objects. Measure()
// has a Lua function supply the rows of the lists and then lets the candidates take turns. Each
// turn goes through Candidate::Round, which shows one screen, lets it settle, times a batch of
// calls and hides it again. Print() sets each result beside that of the 1,000-row list.
size_t s_Allocations = 0; // nothing here runs on another thread
} // namespace

// Array new ends up here too, by the standard library's default. Over-aligned allocations have
// operators of their own and are not counted.
void* operator new(size_t size)
{
    ++s_Allocations;
    if (void* memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept
{
    ++s_Allocations;
    return std::malloc(size);
}
// Both forms of new above take their memory from malloc, so it has to go back through free.
[[gnu::noinline]] void operator delete(void* memory) noexcept
{
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept
{
    std::free(memory);
}

namespace {

constexpr int kRounds = 15, kCalls = 300;
constexpr float kSpeed = 3000; // units a second: two rows in three frames

constexpr const char* kScreen = R"({ "name": "Screen", "rect": {}, "components": [ { "type": "Canvas" } ], "children": [
    { "name": "View", "rect": { "SizeDelta": [600, 900] },
      "components": [ { "type": "Mask" }, { "type": "ScrollRect", "Content": { "ref": "View/Content", "type": "UiTransform" } },
        { "type": "UIDynamicScrollView", "mItemPrefabDataList": [ { "mItemPrefab": { "ref": "Row" }, "mPadding": 4 } ] } ],
      "children": [ { "name": "Content", "rect": { "AnchorMin": [0.5, 1], "AnchorMax": [0.5, 1], "Pivot": [0.5, 1] } } ] },
    { "name": "Row", "active": false, "rect": { "AnchorMin": [0.5, 1], "AnchorMax": [0.5, 1], "SizeDelta": [600, 70] },
      "components": [ { "type": "Image" } ] } ] })";

// The heights repeat every five rows as 40, 70, 100, 55 and 85. Their mean of 70 plus the padding
// of 4 gives 74, the pitch of the real rows.
constexpr const char* kHandler = R"(return function(list, index)
    local item = list:NewListViewItem("Row")
    item.CachedRectTransform:SetSize(1, 40 + index * 7 % 5 * 15)
    return item
end)";

struct Cost {
    double m_Microseconds = 1e9, m_Allocations = 0; // a call; the latter in the last round
};

struct Candidate {
    Candidate(const Template& screen, int rows) : m_Root(Clone(*screen.Root())), m_Rows(rows) {}

    void FillWithRealRows()
    {
        m_Scroll->GetContent()->SetSize(1, float(m_Rows) * 74);
        for (int i = 0; i < m_Rows; ++i) {
            SceneObject* row = Clone(*m_Root->GetTransform()->Find("Row")->GetOwner(), m_Scroll->GetContent());
            // Half a pitch down for the first row and a whole one more for each next: -37, -111,
            // -185.
            row->Get<UiTransform>()->SetAnchoredPosition({0, -37 - i * 74});
            row->SetActive(true);
        }
    }
    void Round(Cost& cost, const std::function<void()>& call)
    {
        m_Root->SetActive(true);
        // The middle leaves room for the fling: 300 frames of 50 units cover 15,000, while 1,000
        // real rows have some 36,000 on either side. The plain candidate's list is never
        // initialised, so that one is moved through its scroll rect.
        m_List->ScrollRect() ? m_List->MovePanelToItemIndex(m_Rows / 2, 0) : m_Scroll->SetVerticalPosition(0.5f);
        // These frames stay outside the timing and take up the work of showing the screen and
        // moving it.
        for (int i = 0; i < 3; ++i)
            Engine::RunFrame(1.0f / 60);
        const size_t allocations = s_Allocations;
        const auto begin = std::chrono::steady_clock::now();
        for (int i = 0; i < kCalls; ++i)
            call();
        const std::chrono::duration<double, std::micro> took = std::chrono::steady_clock::now() - begin;
        cost = {std::min(cost.m_Microseconds, took.count() / kCalls), double(s_Allocations - allocations) / kCalls};
        m_Root->SetActive(false);
    }
    void Fling()
    {
        Round(m_Fling, [this] {
            // Set anew in each call, so that every timed frame starts at the same speed.
            m_Scroll->SetVelocity({0, kSpeed});
            Engine::RunFrame(1.0f / 60);
        });
    }
    void Jump()
    {
        Round(m_Jump, [this] { m_List->MovePanelToItemIndex(Random::Range(0, m_Rows - 1), 0); });
    }

    SceneObject* m_Root;
    // This and the list are looked up through m_Root, which must therefore stay declared above
    // them.
    ScrollRect* m_Scroll = m_Root->GetInChildren<ScrollRect>();
    UIDynamicScrollView* m_List = m_Root->GetInChildren<UIDynamicScrollView>();
    int m_Rows;
    Cost m_Fling, m_Jump;
};

// A ratio above 1 is faster than the reference: 50 us beside 100 us prints 2.00.
void Print(const char* what, const Cost& cost, const Cost& beside)
{
    std::printf("%-46s %9.1f us %7.2f allocations %7.2f times the speed of 1,000 rows\n", what, cost.m_Microseconds,
                cost.m_Allocations, beside.m_Microseconds / cost.m_Microseconds);
}

void Measure()
{
    LuaState lua;
    lua.ExportAll();
    const auto handler = lua.Run(kHandler, "=bench")[0].To<UIDynamicScrollView::GetItemByIndexHandler>();
    const Template& screen = *Template::FromText("bench", kScreen);
    Candidate large(screen, 100'000), small(screen, 1'000), plain(screen, 1'000);
    for (Candidate* list : {&large, &small})
        list->m_List->InitListView(list->m_Rows, handler, std::nullopt);
    plain.FillWithRealRows();
    for (int round = 0; round < kRounds; ++round)
        for (Candidate* candidate : {&plain, &large, &small})
            candidate->Fling();
    for (int round = 0; round < kRounds; ++round)
        for (Candidate* list : {&large, &small})
            list->Jump();

    Print("a fling's frame, 1,000 rows", small.m_Fling, small.m_Fling);
    Print("a fling's frame, 100,000 rows", large.m_Fling, small.m_Fling);
    Print("a fling's frame, 1,000 real rows, no list", plain.m_Fling, small.m_Fling);
    Print("a jump to a random row, 1,000 rows", small.m_Jump, small.m_Jump);
    Print("a jump to a random row, 100,000 rows", large.m_Jump, small.m_Jump);
}

} // namespace

int main()
{
    const UiEngine engine;
    // The screen template names UIDynamicScrollView, so this comes before Measure() reads the
    // template.
    RegisterUiScroll();
    Measure();
}
