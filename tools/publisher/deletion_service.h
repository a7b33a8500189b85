// The publisher's account-deletion service: tells whether an account is about to be deleted, and calls that off. It
// takes only requests that are signed with its key. Any thread.
#pragma once
#include <cstdint>
#include <mutex>
#include <optional>
#include <set>
#include <string>

class DeletionService {
public:
    void SetKey(std::string sdkKey);
    // What holds for every account from now on: "none", "pending", "deleted", "deleting", "failed", "firm" (pending,
    // and cannot be cancelled) or "nonsense". Cancellations are forgotten. False for any other name.
    //
    // A deletion waits for 14 days; `askedAgo` are the seconds of them that are over.
    bool Play(const std::string& name, int64_t askedAgo = 0);

    std::string Answer(const std::string& target, const std::string& body); // path and query as they came; JSON

private:
    std::optional<std::string> SignedAccount(const std::string& target, const std::string& body) const;

    std::mutex m_Lock; // guards the rest
    std::string m_Key = "0", m_Play = "none";
    int64_t m_AskedAgo = 0;
    std::set<std::string> m_Cancelled; // open ids
};
