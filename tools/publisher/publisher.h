// The makers' servers on this machine: content, versions, zones and the deletion of accounts. They serve the folder
// that nalvora-pack publishes into.
//
// Every version query looks at the folder anew, so that a client hears of a version as soon as it is published.
#pragma once
#include "tools/publisher/content_server.h"
#include "tools/publisher/deletion_service.h"
#include "tools/publisher/message_server.h"

class Publisher {
public:
    // Port 0 takes a free one. Throws when a port cannot be had.
    explicit Publisher(std::string folder, uint16_t versionPort = 0, uint16_t contentPort = 0);

    ContentServer& Content() { return m_Content; }
    DeletionService& Deletion() { return m_Deletion; } // at the address of the content
    uint16_t VersionPort() const { return m_Server.Address().port; }

    // In place of the one zone "local". They are numbered from 1, and all lie on this server. Any thread.
    struct Zone {
        std::string m_Name;
        bool m_IsRecommended = false, m_IsSkip = false;
    };
    void SetZones(const std::vector<Zone>& zones, bool isUnderReview = false);

    using Change = std::function<void(CEventReplyGetVersionInfo2& reply)>;
    void ChangeReply(Change change); // made to each reply from now on; any thread. None: the plain reply

private:
    std::shared_ptr<CEventReplyGetVersionInfo2> Reply();

    const std::string m_Folder;
    DeletionService m_Deletion;
    ContentServer m_Content;
    std::mutex m_Lock; // guards the next one
    Change m_Change;
    MessageServer m_Server{BaseUtil::NetworkProtocol::TCP};
};
