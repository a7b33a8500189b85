// Serves a folder over HTTP with ranges, and on demand behaves as badly as real servers do.
#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

// What happens to a request in place of the plain file.
struct ContentFault {
    // "status=503", "redirect=http://host/other/", "cut=1000", "stall=1000", "whole", "nolength", "skip=10", "times=2",
    // "speed=100000", with blanks between. None with a reason for anything else.
    static std::optional<ContentFault> Parse(const std::string& text, std::string* reason = nullptr);

    int m_Status = 0;          // an error answer with a body of its own
    std::string m_Redirect;    // to this address + the last part of the path
    int64_t m_CutAfter = -1;   // the connection ends after so many bytes of the body
    int64_t m_StallAfter = -1; // nothing more comes after so many bytes, and the connection stays open
    bool m_IgnoreRange = false;
    bool m_NoLength = false;      // the answer's end alone tells how long it is
    int64_t m_Skip = 0;           // a range begins so many bytes later than asked for
    int m_Times = -1;             // requests it applies to; -1: all
    int64_t m_BytesPerSecond = 0; // 0: as fast as it goes
};

class ContentServer {
public:
    // Answers a POST with a JSON text, on the connection's thread. `target`: path and query as they came.
    using Service = std::function<std::string(const std::string& target, const std::string& body)>;

    // Port 0 takes a free one. Throws when the port cannot be had. Reached from this machine only.
    explicit ContentServer(std::string folder, uint16_t port = 0, Service service = nullptr);
    ~ContentServer(); // ends all connections
    ContentServer(const ContentServer&) = delete;

    uint16_t Port() const { return m_Port; }
    std::string Url() const { return "http://127.0.0.1:" + std::to_string(m_Port) + "/"; }

    // Any thread, also while it serves. Applies to every path that holds `part`; a later one for the same part replaces
    // it.
    void SetFault(const std::string& part, ContentFault fault);
    void ClearFaults();

    struct Served {
        std::string m_Path; // without the leading slash
        int m_Status;
        int64_t m_FirstByte;
    };
    std::vector<Served> TakeServed(); // since the last call, in order of arrival

private:
    struct Connection {
        int m_Socket;
        std::atomic<bool> m_Over{false};
        std::thread m_Thread;
    };
    struct Request {
        std::string m_Method, m_Path, m_Target;
        size_t m_Length = 0; // of a body that is not chunked
        bool m_IsChunked = false;
        int64_t m_FirstByte = -1, m_LastByte = -1; // -1: not asked for
        bool m_Close = false;
    };

    void Accept();
    void Serve(Connection& connection);
    static std::optional<Request> Parse(const std::string& head);
    bool Answer(int socket, const Request& request); // false: the connection ends
    static std::optional<std::string> TakeBody(int socket, std::string& got, const Request& request);
    bool AnswerPost(int socket, const Request& request, const std::string& body);
    ContentFault FaultFor(const std::string& path);

    const std::string m_Folder;
    const Service m_Service;
    int m_Listener = -1;
    uint16_t m_Port = 0;
    std::atomic<bool> m_Stopping{false};
    std::mutex m_Lock; // guards the next two
    std::map<std::string, ContentFault> m_Faults;
    std::vector<Served> m_Served;
    std::list<Connection> m_Connections; // of the accepting thread
    std::thread m_Thread;
};
