// Messages, shares, friend lists and guild groups of the social channels.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

// Travels as a single text argument of SendMessage and Share, with the keys from its property
// table. A new field needs an entry there as well as a member here.
struct QOVAFriendReqInfo : JsonSerializable {
    QOVA_RECORD(QOVAFriendReqInfo, JsonSerializable)
    int32_t Type = 0;
    Text User, Title, Description, ImagePath, ThumbPath, MediaPath, Link, ExtraJson;
};

struct QOVAGroupReqInfo : JsonSerializable {
    QOVA_RECORD(QOVAGroupReqInfo, JsonSerializable)
    Text WorldId, GuildId;
};

// One entry of QOVAFriendResult::FriendInfoList. Its keys are snake_case, such as "picture_url"
// for PictureUrl.
struct QOVAPersonInfo : JsonSerializable {
    QOVA_RECORD(QOVAPersonInfo, JsonSerializable)
    Text Openid, UserName;
    int32_t Gender = 0;
    Text PictureUrl, Country, Province, City, Language, ExtraJson;
};

// The answer with id 203, which carries the people found by QueryFriends.
struct QOVAFriendResult : QOVABaseResult {
    QOVA_RECORD(QOVAFriendResult, QOVABaseResult)
    RecordList<std::shared_ptr<QOVAPersonInfo>> FriendInfoList;
};

struct QOVAFriend {
    static void SendMessage(const std::shared_ptr<QOVAFriendReqInfo>& info, const Text& channel);
    static void Share(const std::shared_ptr<QOVAFriendReqInfo>& info, const Text& channel);
    static void QueryFriends(int32_t page, int32_t count, bool isInGame, const Text& channel, const Text& extraJson);

    // Also the shares and messages that a web page asks for.
    inline static ResultEvents<QOVABaseResult> FriendBaseEvents{"No callback for FriendBaseEvents !"};
    // Hears id 203 only; other friend answers go to FriendBaseEvents. The route table of the
    // message center refers to this member by name, so a rename has to reach both places.
    inline static ResultEvents<QOVAFriendResult> QuereyFriendEvents{"No callback for QuereyFriendEvents !"};
    QOVA_OBSERVERS(AddFriendBaseResultObserver, RemoveFriendBaseResultObserver, FriendBaseEvents)
    QOVA_OBSERVERS(AddFriendResultObserver, RemoveFriendResultObserver, QuereyFriendEvents)
};

// Both calls return nothing; the group answers, ids 1901 and 1902, arrive through GroupBaseEvents
// with no fields beyond those of QOVABaseResult.
struct QOVAGroup {
    static void ShowGroupAgreementWindow(const Text& channel);
    static void ShowGroupChatRoom(const std::shared_ptr<QOVAGroupReqInfo>& info, const Text& channel);

    inline static ResultEvents<QOVABaseResult> GroupBaseEvents{"No callback for GroupBaseEvents !"};
    QOVA_OBSERVERS(AddGroupBaseResultObserver, RemoveGroupBaseResultObserver, GroupBaseEvents)
};

} // namespace QOVA
