// The messages that are not defined by scripts: signs of life, and what is asked before there are scripts.
#pragma once
#include "src/net/message/bulletin_zone_info.h"
#include "src/net/message/hot_update_version_info.h"
#include "src/net/message/net_message.h"
#include "src/net/message/proto_buf_serializer.h"

// T: the message itself, with the table of its fields; F: its family.
template <class T, int32_t Id, class F>
class BuiltInMessage : public F {
public:
    // This number goes first into the envelope, and the receiver's factory picks the class by it.
    // Changing an Id breaks the exchange with servers that know the old one.
    int32_t CLSID() const override { return Id; }
    void SaveFields(BaseUtil::NetOutStream& outs) const override
    {
        // The serializer needs the type that has the Fields table, hence the cast down to T.
        // Nothing checks it at run time, so T must be the very class that derives from this
        // template.
        BaseUtil::ProtoBufSerializer::SaveStream(static_cast<const T&>(*this), outs);
    }
    void LoadFields(BaseUtil::NetInStream& ins) override
    {
        BaseUtil::ProtoBufSerializer::LoadStream(static_cast<T&>(*this), ins);
    }
};

// A push and not a call, so its envelope has no serial and the body starts at offset 12.
class CEventPushAlive_ : public BuiltInMessage<CEventPushAlive_, 11, BaseUtil::CPushEvent> {
public:
    uint32_t tick = 0; // of the sender's clock; the answer brings it back
    using Fields = BaseUtil::ProtoBufLevel<CPushEvent, 1, &CEventPushAlive_::tick>;
};

// Has the same single field as CEventPushAlive_. On the wire the id tells them apart, 12 in place
// of 11.
class CEventPushAck_ : public BuiltInMessage<CEventPushAck_, 12, BaseUtil::CPushEvent> {
public:
    uint32_t tick = 0;
    using Fields = BaseUtil::ProtoBufLevel<CPushEvent, 1, &CEventPushAck_::tick>;
};

// Being a call, it gets a serial in its envelope. The numbers in Fields identify the members on
// the wire: a member can be renamed freely, but its number and type have to match what the server
// uses.
class CEventRequestGetVersionInfo
    : public BuiltInMessage<CEventRequestGetVersionInfo, 2010, BaseUtil::CCallRequestEvent> {
public:
    std::string client_app_version;
    int32_t osId = 0;
    std::string openId;
    using T = CEventRequestGetVersionInfo;
    using Fields = BaseUtil::ProtoBufLevel<CCallRequestEvent, 1, &T::client_app_version, 2, &T::osId, 3, &T::openId>;
};

// Replies here have the id that follows their request's: 2010 is answered by 2011, 2012 by 2013
// and 2016 by 2017.
class CEventReplyGetVersionInfo : public BuiltInMessage<CEventReplyGetVersionInfo, 2011, BaseUtil::CCallReplyEvent> {
public:
    int32_t ret = 0;
    // Has a Fields table of its own, so its numbers start at 1 again without clashing with those
    // of this message.
    HotUpdateVersionInfo version_info;
    BulletinInfo verify_bulletin_info;
    using T = CEventReplyGetVersionInfo;
    using Fields =
        BaseUtil::ProtoBufLevel<CCallReplyEvent, 1, &T::ret, 2, &T::version_info, 3, &T::verify_bulletin_info>;
};

class CEventRequestZoneInfo : public BuiltInMessage<CEventRequestZoneInfo, 2012, BaseUtil::CCallRequestEvent> {
public:
    std::string client_app_version;
    int32_t osId = 0;
    using T = CEventRequestZoneInfo;
    using Fields = BaseUtil::ProtoBufLevel<CCallRequestEvent, 1, &T::client_app_version, 2, &T::osId>;
};

class CEventReplyZoneInfo : public BuiltInMessage<CEventReplyZoneInfo, 2013, BaseUtil::CCallReplyEvent> {
public:
    int32_t ret = 0;
    // Each element is laid out by the table in bulletin_zone_info, which also names the limit of
    // 10,000 for such a list.
    std::vector<bulletin_zone_info> zone_info;
    using T = CEventReplyZoneInfo;
    using Fields = BaseUtil::ProtoBufLevel<CCallReplyEvent, 1, &T::ret, 2, &T::zone_info>;
};

// Repeats fields 1 to 3 of CEventRequestGetVersionInfo with the same numbers and types, then adds
// 4 to 6. The classes are not related by inheritance, so a change to one has to be made in the
// other by hand.
class CEventRequestGetVersionInfo2
    : public BuiltInMessage<CEventRequestGetVersionInfo2, 2016, BaseUtil::CCallRequestEvent> {
public:
    std::string client_app_version;
    int32_t osId = 0;
    std::string openId;
    std::string client_res_version;
    std::string device_model;
    std::string operating_system;
    using T = CEventRequestGetVersionInfo2;
    using Fields = BaseUtil::ProtoBufLevel<CCallRequestEvent, 1, &T::client_app_version, 2, &T::osId, 3, &T::openId, 4,
                                           &T::client_res_version, 5, &T::device_model, 6, &T::operating_system>;
};

// Starts with the same three fields as CEventReplyGetVersionInfo but does not derive from it: a
// cast of this reply to the older class gives null.
class CEventReplyGetVersionInfo2 : public BuiltInMessage<CEventReplyGetVersionInfo2, 2017, BaseUtil::CCallReplyEvent> {
public:
    int32_t ret = 0;
    HotUpdateVersionInfo version_info;
    BulletinInfo verify_bulletin_info;
    std::string first_app_cfg_url_suffix;
    bool enable_native_download = false;
    using T = CEventReplyGetVersionInfo2;
    using Fields =
        BaseUtil::ProtoBufLevel<CCallReplyEvent, 1, &T::ret, 2, &T::version_info, 3, &T::verify_bulletin_info, 4,
                                &T::first_app_cfg_url_suffix, 5, &T::enable_native_download>;
};
