/*
 * Joins the content, version, zone and deletion services over one folder. A version query runs
 * Reply on the message server's thread: it reads the releases from disk, fills in the addresses
 * and lets the installed change have the last word. The zone list is built by the caller and then
 * swapped in on the server's thread, while the change is guarded by m_Lock.
 */
#include "tools/publisher/publisher.h"

#include "src/net/message/lua_messages.h"
#include "tools/pack/releases.h"

namespace {

// Says back what it is told: the scripts of the demonstration try their own messages on it.
constexpr int32_t kEchoRequest = 9000, kEchoReply = 9001;
struct EchoRequest : BaseUtil::LuaCallRequestEvent {
    EchoRequest() : LuaCallRequestEvent(Attributes(kEchoRequest, BaseUtil::LuaEventType::LMT_CallRequestEvent)) {}
    static std::shared_ptr<BaseUtil::LuaEventAttr> Attributes(int32_t id, BaseUtil::LuaEventType type)
    {
        return std::make_shared<BaseUtil::LuaEventAttr>(id, type, false, true, "Echo");
    }
};
// The class id goes out seven bits at a time, lowest first, with the top bit set while more
// follow. 9000 is 70 * 128 + 40, so the head is 1, 0xA8, 0x46.
std::vector<uint8_t> HeadOf(uint32_t classId) // of a body, before its fields: see lua_message_codec.cpp
{
    std::vector<uint8_t> head{1};
    for (; classId >= 0x80; classId >>= 7)
        head.push_back(uint8_t(classId | 0x80));
    head.push_back(uint8_t(classId));
    return head;
}
// Copies the fields as raw bytes without knowing their types: the request is written out, its head
// exchanged for that of the reply, and the result read back as a reply.
std::shared_ptr<BaseUtil::NetMessage> Echo(const EchoRequest& request)
{
    auto reply = std::make_shared<BaseUtil::LuaCallReplyEvent>(
        EchoRequest::Attributes(kEchoReply, BaseUtil::LuaEventType::LMT_CallReplyEvent));
    BaseUtil::NetBuffer asked, answered;
    BaseUtil::NetOutStream toAsked(asked), toAnswered(answered);
    request.ToStream(toAsked);
    // The offset of the first field behind the flag and the head. It is capped at the length, so a
    // body without fields copies zero bytes.
    const int32_t fields = std::min<int32_t>(sizeof request.flag + HeadOf(kEchoRequest).size(), asked.length());
    toAnswered.Write(request.flag);
    toAnswered.Write(HeadOf(kEchoReply), false);
    toAnswered.Write(asked.bytes() + fields, asked.length() - fields, false);
    BaseUtil::NetInStream ins(answered);
    reply->FromStream(ins);
    return reply;
}

} // namespace

// The server starts before the zones are set because each zone carries VersionPort(), which for
// port 0 is not known earlier. m_Server is the last member and so is destroyed first, before what
// its answers use.
Publisher::Publisher(std::string folder, uint16_t versionPort, uint16_t contentPort)
    : m_Folder(std::move(folder)),
      m_Content(m_Folder, contentPort, std::bind_front(&DeletionService::Answer, &m_Deletion))
{
    m_Server.Answer<CEventRequestGetVersionInfo2>([this](const CEventRequestGetVersionInfo2&) { return Reply(); });
    m_Server.Answer<EchoRequest>(Echo);
    m_Server.Start(versionPort);
    SetZones({{"local"}});
}

void Publisher::SetZones(const std::vector<Zone>& zones, bool isUnderReview)
{
    const auto reply = std::make_shared<CEventReplyZoneInfo>();
    reply->ret = isUnderReview ? 3 : 0;
    for (const Zone& zone : zones)
        reply->zone_info.push_back({.id = int32_t(reply->zone_info.size() + 1),
                                    .zone_name = zone.m_Name,
                                    .domain_name = "127.0.0.1",
                                    .port = VersionPort(),
                                    .type = zone.m_IsRecommended ? 2 : 0,
                                    .is_skip = zone.m_IsSkip});
    // The lambda refers to locals, so this relies on Do having run it by the time it returns.
    m_Server.Do([&] { m_Server.m_Zones = reply; });
}

void Publisher::ChangeReply(Change change)
{
    std::lock_guard lock(m_Lock);
    m_Change = std::move(change);
}

// Made afresh for every query, so that a change made to one reply does not show in the next.
std::shared_ptr<CEventReplyGetVersionInfo2> Publisher::Reply()
{
    auto reply = std::make_shared<CEventReplyGetVersionInfo2>();
    HotUpdateVersionInfo& info = reply->version_info;
    // The last release in the list is the one on offer, and its application is also the oldest one
    // allowed unless a change lowers that.
    if (const auto releases = ReleasesIn(m_Folder); !releases.empty()) {
        info.app_version = info.min_app_version = releases.back().m_AppFolder;
        info.res_version = info.zip_res_version = releases.back().m_ResFolder;
    }
    info.res_url = m_Content.Url();
    info.res_root_name = "res";
    info.redirect_optimize_period = 180'000;
    if (info.res_version.empty())
        reply->ret = 1; // nothing is published
    // The lock is held while the change runs, so a change must not call ChangeReply itself. In
    // return, the old change is no longer running once ChangeReply is back.
    std::lock_guard lock(m_Lock);
    if (m_Change)
        m_Change(*reply);
    return reply;
}
