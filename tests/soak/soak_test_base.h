// The whole client in the demonstration's game, with content/soak beside it. It plays one round over and over, and must
// hold no more afterwards than before.
#pragma once
#include "src/login/login_test_base.h"
#include "tests/soak/census.h"

class Soak : public LoginTest {
protected:
    // Of each heap, for containers that happen to be larger. Less than the smallest block in each of 1000 rounds.
    static constexpr int64_t kSlackBytes = 6000;

    Soak();
    ~Soak() override;
    void SetUp() override;

    static int Rounds(); // NALVORA_SOAK_ROUNDS, or a few
    // Rounds for pools and caches to fill, a census, the counted rounds, a census. No round may log an error.
    void ExpectNothingStays(const std::function<void()>& round, int rounds = Rounds());
    Census SettledCensus();

    // For the middle of a round. In every tenth, and in the first, the player leaves the application, comes back, and
    // changes the quality level; such a round ends on another level than it began.
    void Interrupt();
    bool IsInterruptedRound() const { return m_Round % 10 == 0; }

    static void Run(const std::string& code); // in the game's machine
    static void RunInPanels(const std::string& code);
    void StartPanels();                                       // their machine, and a canvas for their windows
    static void InFrame(const std::function<void()>& action); // as the game's own handlers run: before the cameras
    static void Frames(int count);
    static void Opens(const std::string& object, const std::function<void()>& open); // it is shown then, not before
    static void Drag(const std::string& object, tessel::Vec2 way);
    static void Click(const std::string& object); // without the frames that a finger takes

    // Each pattern fits a record of the cameras, in `cause` or the next frame. Records are slow: in every tenth round.
    void ExpectDrawn(
        const std::vector<std::string>& patterns, const std::function<void()>& cause = [] {});
    void Hears(std::vector<std::string> names); // frames run until each of these clips, cues or movies can be heard

private:
    void PlayRound(const std::function<void()>& round);
    void ForgetRecords();

    int m_Round = 0;
    std::string m_Errors;
    const tessel::Event<const tessel::LogEntry&>::Handler m_OnError;
};
