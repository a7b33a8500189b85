/*
 * Runs coroutines by hand and checks the order of their steps, which append a character or an
 * error text to a shared string. Outer awaits Inner, Catching awaits an Inner that throws, Waits
 * goes through several kinds of wait, and Ask adds up the answers of two. The tests call Advance
 * themselves, which runs a routine up to its next unfinished wait, and then compare the string or
 * the sum. That string must outlive the routines, because they and their Marks hold references to
 * it.
 */
#include "engine/core/routine.h"

#include <gtest/gtest.h>

#include <optional>
#include <stdexcept>
#include <string>

namespace tessel {
namespace {

struct Mark { // tells when the locals of a routine go
    Mark(std::string& trace, char name) : m_Trace(trace), m_Name(name) {}
    // Also runs when an error unwinds the body or a waiting routine is dropped, so the letter
    // appears on each of these ways out.
    ~Mark() { m_Trace += m_Name; }
    std::string& m_Trace;
    char m_Name;
};

Routine Inner(std::string& trace, bool fail)
{
    Mark mark(trace, 'i');
    trace += '1';
    co_await NextFrame{};
    trace += '2';
    if (fail)
        throw std::runtime_error("inner");
}

Routine Outer(std::string& trace, bool fail)
{
    Mark mark(trace, 'o');
    trace += '0';
    co_await Inner(trace, fail);
    trace += '3';
}

Routine Catching(std::string& trace)
{
    try {
        co_await Inner(trace, true);
    } catch (const std::exception& e) {
        trace += e.what();
    }
    co_await NextFrame{};
    trace += '4';
}

TEST(Routine, NestedOnesStartEndAndContinueInTheSameFrame)
{
    std::string trace;
    Routine routine = Outer(trace, false);
    // The first Advance starts Outer and goes straight on into Inner, up to NextFrame: 0, then 1.
    EXPECT_EQ(routine.Advance(), Routine::Status::Waiting);
    EXPECT_EQ(trace, "01");
    EXPECT_EQ(routine.Advance(), Routine::Status::Ended);
    // Inner finishes with 2 and i, and Outer goes on with 3 and o within the same Advance.
    EXPECT_EQ(trace, "012i3o");
    EXPECT_EQ(routine.Step(), Routine::Status::Ended);
}

TEST(Routine, ErrorsPassOutwardsAndMayBeCaught)
{
    std::string trace;
    Routine failing = Outer(trace, true);
    failing.Advance();
    EXPECT_THROW(failing.Advance(), std::runtime_error);
    EXPECT_TRUE(failing.Finished());
    EXPECT_EQ(failing.Step(), Routine::Status::Ended);
    // There is no 3: the error leaves Inner (i) and passes through the co_await in Outer, whose
    // locals go too (o).
    EXPECT_EQ(trace, "012io");

    trace.clear();
    Routine catching = Catching(trace);
    catching.Advance();
    EXPECT_EQ(catching.Advance(), Routine::Status::Waiting);
    EXPECT_EQ(catching.Advance(), Routine::Status::Ended);
    EXPECT_EQ(trace, "12iinner4");
}

TEST(Routine, DroppedWhileWaitingFreesItsLocalsInnermostFirst)
{
    std::string trace;
    {
        Routine routine = Outer(trace, false);
        routine.Advance();
        Routine moved = std::move(routine);
        // A routine that was moved from counts as finished; the frames now belong to `moved`, so
        // each letter is written once.
        EXPECT_TRUE(routine.Finished());
    }
    EXPECT_EQ(trace, "01io");
}

Routine Waits(std::string& trace, std::shared_ptr<bool> open)
{
    auto already = std::make_shared<Until>([] { return true; });
    co_await already; // costs no frame
    trace += 'a';
    Until gate([open] { return *open; });
    co_await std::move(gate);
    trace += 'b';
    co_await Seconds(0.25f);
    trace += 'c';
    co_await Routine(); // an empty one is over at once
    trace += 'd';
}

struct Question : Wait {
    // Elapsed time plays no part here. Answer dereferences the optional, so it may be called only
    // once this is true.
    bool IsOver(float) override { return !!m_Answer; }
    int Answer() const { return *m_Answer; }
    std::optional<int> m_Answer;
};

Routine Ask(std::shared_ptr<Question> question, int& sum)
{
    sum += co_await question;
    Question known;
    known.m_Answer = 1;
    // Answered beforehand, so it needs no further Advance: 41 + 1 = 42.
    sum += co_await known;
}

TEST(Routine, AWaitWithAnAnswerGivesIt)
{
    const auto question = std::make_shared<Question>();
    int sum = 0;
    Routine routine = Ask(question, sum);
    EXPECT_EQ(routine.Advance(), Routine::Status::Waiting);
    EXPECT_FALSE(routine.IsReady(1));
    question->m_Answer = 41;
    ASSERT_TRUE(routine.IsReady(1));
    EXPECT_EQ(routine.Advance(), Routine::Status::Ended);
    EXPECT_EQ(sum, 42);
}

TEST(Routine, WaitsAreAskedOnceATick)
{
    std::string trace;
    auto open = std::make_shared<bool>(false);
    Routine routine = Waits(trace, open);
    auto tick = [&] {
        if (routine.IsReady(0.1f))
            routine.Advance();
    };
    routine.Advance();
    tick();
    EXPECT_EQ(trace, "a");
    *open = true;
    tick();
    EXPECT_EQ(trace, "ab");
    // The quarter second has had 0.1 and 0.2 after these two; the next tick makes it 0.3. The tick
    // that opened the gate does not count towards it.
    tick(), tick();
    EXPECT_EQ(trace, "ab");
    tick();
    EXPECT_EQ(trace, "abcd");
}

} // namespace
} // namespace tessel
