/*
 * A small HTTP server for this machine that serves a folder's files, with byte ranges, hands POST
 * requests to a service function and can misbehave on request. One thread accepts connections and
 * starts another for each, which answers requests in turn until one side ends it. FaultFor picks
 * the fault for a path, and the answering method bends status, range, length or speed by it. The
 * faults and the record of served requests are shared between threads and guarded by m_Lock. The
 * list of connections has no lock: it belongs to the accepting thread until the destructor has
 * joined it.
 */
#include "tools/publisher/content_server.h"

#include "engine/data/files.h"
#include "engine/data/text.h"

#include <algorithm>
#include <arpa/inet.h>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <stdexcept>
#include <sys/sendfile.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr size_t kMostHead = 64 << 10; // bytes of a request's head, and of its body

// The kernel may take fewer bytes than offered, so the rest is sent again until none is left. A
// lost connection comes back as an error, not as a signal.
bool SendAll(int socket, std::string_view bytes, int flags = 0)
{
    while (!bytes.empty()) {
        ssize_t sent = ::send(socket, bytes.data(), bytes.size(), flags | MSG_NOSIGNAL);
        if (sent <= 0)
            return false;
        bytes.remove_prefix(size_t(sent));
    }
    return true;
}

bool ReceiveMore(int socket, std::string& got)
{
    char buffer[4096];
    // Nothing more is read once 64 KiB are waiting, which bounds the memory for a request. Since
    // the test comes before the read, got can end slightly above that, at 65535 + 4096 = 69631
    // bytes at most.
    const ssize_t size = got.size() < kMostHead ? ::recv(socket, buffer, sizeof buffer, 0) : 0;
    if (size > 0)
        got.append(buffer, size_t(size));
    return size > 0;
}

// Both take from the front of what has come; none when the connection ends first, or sends too much.
std::optional<std::string> TakeBytes(int socket, std::string& got, size_t count)
{
    while (got.size() < count)
        if (!ReceiveMore(socket, got))
            return std::nullopt;
    // What is left in got is the start of whatever the client sent next, so the same string must
    // be passed on to the next call.
    std::string bytes = got.substr(0, count);
    got.erase(0, count);
    return bytes;
}

std::optional<std::string> TakeThrough(int socket, std::string& got, std::string_view end)
{
    while (got.find(end) == got.npos)
        if (!ReceiveMore(socket, got))
            return std::nullopt;
    // The end mark is already in got and is taken along with the text before it, so nothing more
    // is received here.
    return TakeBytes(socket, got, got.find(end) + end.size());
}

// Until the other side or the server ends the connection.
void WaitForEnd(int socket, int milliseconds = -1)
{
    // Reacts to the peer closing its side and to the destructor's shutdown. With -1 there is no
    // time limit, so a stalled answer lasts until one of them happens.
    pollfd end{socket, POLLRDHUP, 0};
    ::poll(&end, 1, milliseconds);
}

// Sends the bytes from begin up to, but not including, end. An empty span succeeds without
// touching the file, so an error page can pass -1 as the file.
bool SendFile(int socket, int file, int64_t begin, int64_t end, int64_t bytesPerSecond)
{
    off_t at = begin;
    while (at < end) {
        size_t part = size_t(end - at);
        // At 100000 bytes a second a slice has 2000 bytes and is followed by a pause of 20 ms.
        // Below 50 the slice stays at one byte, since a size of 0 would never get on.
        if (bytesPerSecond > 0) // 50 slices a second
            part = std::min(part, size_t(std::max<int64_t>(1, bytesPerSecond / 50)));
        // The call moves the position by what it really sent, which may be less than the slice. A
        // result of 0 means that the file is shorter than expected, and going on would loop
        // forever.
        if (::sendfile(socket, file, &at, part) <= 0)
            return false;
        // Waiting on the socket, not just sleeping, ends the pause early when the connection goes.
        // There is no pause after the last slice.
        if (bytesPerSecond > 0 && at < end)
            WaitForEnd(socket, 20);
    }
    return true;
}

const char* NameOf(int status)
{
    switch (status) {
    case 200:
        return "OK";
    case 206:
        return "Partial Content";
    case 302:
        return "Found";
    case 404:
        return "Not Found";
    case 416:
        return "Range Not Satisfiable";
    default:
        return "Error";
    }
}

std::string Decode(std::string_view path) // "%40" → "@"
{
    std::string text;
    for (size_t i = 0; i < path.size(); ++i) {
        // Two characters must follow the sign; a cut-off "%4" at the end is kept as it stands.
        if (path[i] == '%' && i + 2 < path.size()) {
            text += char(std::strtol(std::string(path.substr(i + 1, 2)).c_str(), nullptr, 16));
            i += 2;
        } else {
            text += path[i];
        }
    }
    return text;
}

} // namespace

std::optional<ContentFault> ContentFault::Parse(const std::string& text, std::string* reason)
{
    ContentFault fault;
    // Words are parted by spaces, as in "status=503 times=2", which answers two matching requests
    // with 503. Extra spaces give empty words, which are passed over. A word whose number does not
    // parse matches none of the branches and is refused like an unknown one.
    for (const std::string& word : tessel::Split(text, ' ')) {
        const size_t equals = word.find('=');
        const std::string name = word.substr(0, equals), value = equals == word.npos ? "" : word.substr(equals + 1);
        const auto number = tessel::ToNumber<int64_t>(value);
        if (name == "redirect")
            fault.m_Redirect = value;
        else if (name == "whole")
            fault.m_IgnoreRange = true;
        else if (name == "nolength")
            fault.m_NoLength = true;
        else if (name == "status" && number)
            fault.m_Status = int(*number);
        else if (name == "cut" && number)
            fault.m_CutAfter = *number;
        else if (name == "stall" && number)
            fault.m_StallAfter = *number;
        else if (name == "skip" && number)
            fault.m_Skip = *number;
        else if (name == "times" && number)
            fault.m_Times = int(*number);
        else if (name == "speed" && number)
            fault.m_BytesPerSecond = *number;
        else if (!name.empty()) {
            if (reason)
                *reason = "no such fault: " + word;
            return std::nullopt;
        }
    }
    return fault;
}

ContentServer::ContentServer(std::string folder, uint16_t port, Service service)
    : m_Folder(std::move(folder)), m_Service(std::move(service))
{
    m_Listener = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int on = 1;
    ::setsockopt(m_Listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    // Bound to the loopback address, so other machines cannot reach it.
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    // With port 0 the system picks a free one, and getsockname reads back which it was.
    if (::bind(m_Listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || ::listen(m_Listener, 128) != 0 ||
        ::getsockname(m_Listener, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
        // The error text is taken before close, which may change errno. The socket has to be
        // closed here because the destructor does not run when the constructor throws.
        const std::string why = std::strerror(errno);
        ::close(m_Listener);
        throw std::runtime_error("no content server on port " + std::to_string(port) + ": " + why);
    }
    m_Port = ntohs(address.sin_port);
    // The thread starts last, since it uses the listener at once.
    m_Thread = std::thread([this] { Accept(); });
}

ContentServer::~ContentServer()
{
    // The flag is set before the shutdown, or the accepting thread would go back to waiting. That
    // thread is joined before the list is walked, because it adds and removes connections. All
    // sockets are shut down before the first join, so stalled answers end together, and each is
    // closed only after its thread is done with it.
    m_Stopping = true;
    ::shutdown(m_Listener, SHUT_RDWR); // ends accept
    m_Thread.join();
    for (Connection& connection : m_Connections)
        ::shutdown(connection.m_Socket, SHUT_RDWR);
    for (Connection& connection : m_Connections) {
        connection.m_Thread.join();
        ::close(connection.m_Socket);
    }
    ::close(m_Listener);
}

void ContentServer::SetFault(const std::string& part, ContentFault fault)
{
    std::lock_guard lock(m_Lock);
    m_Faults[part] = std::move(fault);
}

void ContentServer::ClearFaults()
{
    std::lock_guard lock(m_Lock);
    m_Faults.clear();
}

std::vector<ContentServer::Served> ContentServer::TakeServed()
{
    std::lock_guard lock(m_Lock);
    // Hands the record over and leaves an empty one, so a request is reported once.
    return std::exchange(m_Served, {});
}

ContentFault ContentServer::FaultFor(const std::string& path)
{
    std::lock_guard lock(m_Lock);
    // The first fault with uses left whose part occurs anywhere in the path applies. A positive
    // count goes down with each use, 0 means used up and a negative one never runs out. The caller
    // gets a copy, so it can work on without the lock.
    for (auto& [part, fault] : m_Faults)
        if (fault.m_Times != 0 && path.find(part) != path.npos) {
            if (fault.m_Times > 0)
                --fault.m_Times;
            return fault;
        }
    return {};
}

void ContentServer::Accept()
{
    // A client that goes away ends its connection, not the process.
    sigset_t pipe;
    // Unlike send, sendfile has no flag against this signal, so it is blocked for the whole
    // thread.
    sigemptyset(&pipe);
    sigaddset(&pipe, SIGPIPE);
    ::pthread_sigmask(SIG_BLOCK, &pipe, nullptr); // its threads inherit it
    while (!m_Stopping) {
        const int socket = ::accept4(m_Listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0)
            continue;
        // Finished connections are tidied up when the next client arrives. Their threads have set
        // m_Over as their last step, so the join hardly waits.
        m_Connections.remove_if([](Connection& connection) {
            if (!connection.m_Over)
                return false;
            connection.m_Thread.join();
            ::close(connection.m_Socket);
            return true;
        });
        // The new thread keeps a reference to this element, so the container must not move its
        // elements when others come or go. The socket is stored before the thread starts, because
        // Serve reads it.
        Connection& connection = m_Connections.emplace_back();
        connection.m_Socket = socket;
        connection.m_Thread = std::thread([this, &connection] { Serve(connection); });
    }
}

void ContentServer::Serve(Connection& connection)
{
    // Without this, small answers could be held back while earlier data is unacknowledged.
    const int on = 1;
    ::setsockopt(connection.m_Socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    std::string got;
    const int socket = connection.m_Socket;
    // One turn per request. A broken or oversized request, a failed answer or the client's wish to
    // close ends the loop. The string got lives outside it, as it may already hold part of the
    // next request.
    for (bool goOn = true; goOn;) {
        const auto head = TakeThrough(socket, got, "\r\n\r\n");
        const auto request = head ? Parse(*head) : std::nullopt;
        const auto body = request ? TakeBody(socket, got, *request) : std::nullopt;
        goOn = body && (request->m_Method == "POST" ? AnswerPost(socket, *request, *body) : Answer(socket, *request)) &&
               !request->m_Close;
    }
    ::shutdown(connection.m_Socket, SHUT_RDWR); // closed by whoever joins this thread
    connection.m_Over = true;
}

std::optional<ContentServer::Request> ContentServer::Parse(const std::string& head)
{
    const auto lines = tessel::Split(head, '\n');
    const auto words = tessel::Split(lines[0], ' ');
    // Expects method, target and protocol, with a target that starts with a slash; anything else
    // ends the connection without an answer.
    if (words.size() != 3 || words[1].empty() || words[1][0] != '/')
        return std::nullopt;
    // For "/res/a?x=1" the question mark is at 6, so five characters from 1 give "res/a". Without
    // a query the count is far too large and substr stops at the end. The raw target, query
    // included, is kept for the service.
    Request request{words[0], Decode(words[1].substr(1, words[1].find('?') - 1)), words[1]};
    for (const std::string& line : lines) {
        const std::string low = tessel::Lower(line);
        if (low.starts_with("range: bytes=")) {
            char* rest = nullptr;
            // The prefix has 13 characters. "bytes=100-199" gives 100 and 199, and "bytes=100-"
            // sets no last byte. "bytes=-5" is read as a negative first byte, which Answer treats
            // as no range.
            request.m_FirstByte = std::strtoll(low.c_str() + 13, &rest, 10);
            if (*rest == '-' && rest[1] >= '0' && rest[1] <= '9')
                request.m_LastByte = std::strtoll(rest + 1, nullptr, 10);
        }
        if (low.starts_with("content-length:"))
            request.m_Length = std::strtoull(low.c_str() + 15, nullptr, 10);
        request.m_IsChunked |= low.starts_with("transfer-encoding:") && low.find("chunked") != low.npos;
        request.m_Close |= low.starts_with("connection: close");
    }
    return request;
}

std::optional<std::string> ContentServer::TakeBody(int socket, std::string& got, const Request& request)
{
    if (!request.m_IsChunked)
        return TakeBytes(socket, got, request.m_Length);
    // A chunk is its size in hexadecimal, a line end, the data and another line end; size 0 closes
    // the body. "5", "hello" and "0" on such lines give "hello". A body that reaches the limit is
    // refused.
    for (std::string body; body.size() < kMostHead;) {
        const auto size = TakeThrough(socket, got, "\r\n");
        const auto chunk = size ? TakeBytes(socket, got, std::strtoull(size->c_str(), nullptr, 16)) : std::nullopt;
        if (!chunk || !TakeThrough(socket, got, "\r\n"))
            break;
        if (chunk->empty())
            return body;
        body += *chunk;
    }
    return std::nullopt;
}

// Of the faults, a status and a stall apply.
bool ContentServer::AnswerPost(int socket, const Request& request, const std::string& body)
{
    const ContentFault fault = FaultFor(request.m_Path);
    // A fault's status goes before all else; without one the answer is 200 if there is a service
    // and 404 if not.
    const int status = fault.m_Status ? fault.m_Status : m_Service ? 200 : 404;
    {
        // Recorded before the stall, so a request that never gets an answer still shows up in
        // TakeServed.
        std::lock_guard lock(m_Lock);
        m_Served.push_back({request.m_Path, status, 0});
    }
    if (fault.m_StallAfter >= 0) {
        WaitForEnd(socket);
        return false;
    }
    // The service is called only for status 200, and without the lock: several connections may
    // call it at the same time, so it must cope with that.
    const std::string reply = status == 200 && m_Service ? m_Service(request.m_Target, body) : "{}";
    return SendAll(socket, tessel::Format("HTTP/1.1 {0} {1}\r\nContent-Type: application/json\r\n"
                                          "Content-Length: {2}\r\n\r\n{3}",
                                          status, NameOf(status), reply.size(), reply));
}

bool ContentServer::Answer(int socket, const Request& request)
{
    const ContentFault fault = FaultFor(request.m_Path);
    const auto path = tessel::Files::SafeJoin(m_Folder, request.m_Path);
    // A path that cannot be joined to the folder, or that has no file, leaves -1 and leads to 404
    // unless a fault decides otherwise.
    const int file = path && tessel::Files::Exists(*path) ? ::open(path->c_str(), O_RDONLY | O_CLOEXEC) : -1;
    const int64_t size = file < 0 ? 0 : tessel::Files::Size(*path);
    const bool ranged = request.m_FirstByte >= 0 && !fault.m_IgnoreRange;
    // The skip moves only the start of a ranged answer, and Content-Range below tells the moved
    // start.
    int64_t begin = ranged ? request.m_FirstByte + fault.m_Skip : 0;
    // The client's last byte is included, while end is not. For 500 bytes and "bytes=100-199",
    // begin is 100 and end 200, and the header says 100-199/500. A last byte beyond the file is
    // cut to its size.
    int64_t end = ranged && request.m_LastByte >= 0 ? std::min(size, request.m_LastByte + 1) : size;
    // The order decides: a fault's status beats a redirect, and a redirect applies even if the
    // file is missing. A range that starts at the file's end, such as 500 of 500, gets 416.
    const int status = fault.m_Status              ? fault.m_Status
                       : !fault.m_Redirect.empty() ? 302
                       : file < 0                  ? 404
                       : ranged && begin >= end    ? 416
                       : ranged                    ? 206
                                                   : 200;
    {
        std::lock_guard lock(m_Lock);
        // Records the first byte that the client asked for, without the fault's skip, and 0 for a
        // request without a range.
        m_Served.push_back({request.m_Path, status, std::max<int64_t>(0, request.m_FirstByte)});
    }
    std::string head = "HTTP/1.1 " + std::to_string(status) + " " + NameOf(status) + "\r\nAccept-Ranges: bytes\r\n",
                body;
    if (status == 206)
        head += tessel::Format("Content-Range: bytes {0}-{1}/{2}\r\n", begin, end - 1, size);
    if (status == 416)
        head += tessel::Format("Content-Range: bytes */{0}\r\n", size);
    // Only the last part of the path is put behind the fault's text, which therefore needs its own
    // slash at the end.
    if (status == 302)
        head += "Location: " + fault.m_Redirect + request.m_Path.substr(request.m_Path.rfind('/') + 1) + "\r\n";
    // Any status outside the 200s sends a short page in place of file bytes; the emptied span
    // keeps them out of both the length and the body.
    if (status / 100 != 2) {
        body = "<html>" + std::to_string(status) + " " + NameOf(status) + "</html>\n";
        begin = end = 0;
    }
    // Without a length the client can tell the end of the body only by the closed connection, so
    // the method returns false at the end to make Serve close it.
    head += fault.m_NoLength ? "Connection: close\r\n\r\n"
                             : tessel::Format("Content-Length: {0}\r\n\r\n", int64_t(body.size()) + end - begin);
    // HEAD gets the same header lines, length included, but no body.
    const bool withBody = request.m_Method != "HEAD" && (end > begin || !body.empty());
    // The flag is set only when a body follows, or the kernel would hold the header back while
    // waiting for more.
    bool whole = SendAll(socket, head, withBody ? MSG_MORE : 0); // head and body in one packet
    if (whole && withBody) {
        // Cut and stall count from the first byte sent, and the smaller one wins. The header still
        // promises everything: with 1000 bytes and a cut at 300, the client is told 1000, gets 300
        // and loses the connection. A stall stops in the same way but keeps the connection open
        // first.
        int64_t until = end;
        if (fault.m_CutAfter >= 0)
            until = std::min(until, begin + fault.m_CutAfter);
        if (fault.m_StallAfter >= 0)
            until = std::min(until, begin + fault.m_StallAfter);
        whole = SendAll(socket, body) && SendFile(socket, file, begin, until, fault.m_BytesPerSecond) && until == end;
        if (fault.m_StallAfter >= 0 && until < end)
            WaitForEnd(socket);
    }
    if (file >= 0)
        ::close(file);
    // True lets Serve read the next request on this connection; an incomplete answer must not be
    // followed by another one.
    return whole && !fault.m_NoLength;
}
