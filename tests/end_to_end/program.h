// The client as a process of its own, with what it prints.
#pragma once
#include "tests/fixtures/game_folder.h"

#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>
#include <poll.h>
#include <sys/wait.h>

// Runs the client as a child whose stdout and stderr go down one pipe. The constructor forks and
// starts it, Prints gathers the output into m_Text until a wanted text turns up, and the
// destructor kills and reaps the child, so that no process outlives its test.
class Program {
public:
    explicit Program(const GameFolder& phone, const std::string& facts = "")
    {
        int ends[2];
        EXPECT_EQ(::pipe(ends), 0);
        const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("nalvora");
        m_Process = ::fork();
        // With empty facts the nullptr in place of "--facts" already ends the argument list. The
        // _exit after a failed exec keeps the child from running on as a second copy of the test.
        if (m_Process == 0) {
            ::dup2(ends[1], 1);
            ::dup2(ends[1], 2);
            ::execl(program.c_str(), program.c_str(), "--package", phone.Package().c_str(), "--storage",
                    phone.Storage().c_str(), facts.empty() ? nullptr : "--facts", facts.c_str(), nullptr);
            ::_exit(127);
        }
        ::close(ends[1]);
        m_Output = ends[0];
    }
    ~Program()
    {
        ::kill(m_Process, SIGKILL);
        ::waitpid(m_Process, nullptr, 0);
        ::close(m_Output);
    }
    Program(const Program&) = delete;

    // Searches everything printed so far, so a text that came earlier succeeds at once, and one
    // split over two reads is still found.
    bool Prints(const std::string& text, int milliseconds) // within that time
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
        while (m_Text.find(text) == m_Text.npos) {
            const auto left =
                std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now()).count();
            // The time left is worked out anew on each pass, so output that trickles in cannot
            // stretch the wait beyond the limit.
            pollfd output{m_Output, POLLIN, 0};
            char buffer[4096];
            if (left <= 0 || ::poll(&output, 1, int(left)) <= 0)
                return false;
            const ssize_t got = ::read(m_Output, buffer, sizeof buffer);
            if (got <= 0)
                return false;
            m_Text.append(buffer, size_t(got));
        }
        return true;
    }
    bool Quits() // as when the player closes it; all that it printed is in m_Text then
    {
        ::kill(m_Process, SIGTERM);
        return Prints("nalvora: ended after", 60'000);
    }
    std::string m_Text;

private:
    pid_t m_Process;
    int m_Output;
};
