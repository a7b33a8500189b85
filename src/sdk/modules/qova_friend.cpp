/*
 * Ties the fields of the friend and group records to their JSON keys and passes the game's social
 * requests on to the adapter. The requests return nothing; their answers come in later through the
 * message center, which routes them by id to the event lists declared in the header. Plain
 * arguments go to the adapter as they are, while a record is first turned into one text with
 * TextOf.
 */
#include "src/sdk/modules/qova_friend.h"

namespace QOVA {

// The first string repeats the member's name, the second is the key in the JSON. The keys here are
// camelCase, while QOVAPersonInfo uses snake_case, so a new field has to follow the table it
// joins.
const Properties QOVAFriendReqInfo::s_Properties = {
    Prop<&QOVAFriendReqInfo::Type>("Type", "type"),
    Prop<&QOVAFriendReqInfo::User>("User", "user"),
    Prop<&QOVAFriendReqInfo::Title>("Title", "title"),
    Prop<&QOVAFriendReqInfo::Description>("Description", "description"),
    Prop<&QOVAFriendReqInfo::ImagePath>("ImagePath", "imagePath"),
    Prop<&QOVAFriendReqInfo::ThumbPath>("ThumbPath", "thumbPath"),
    Prop<&QOVAFriendReqInfo::MediaPath>("MediaPath", "mediaPath"),
    Prop<&QOVAFriendReqInfo::Link>("Link", "link"),
    Prop<&QOVAFriendReqInfo::ExtraJson>("ExtraJson", "extraJson"),
};
const Properties QOVAGroupReqInfo::s_Properties = {
    Prop<&QOVAGroupReqInfo::WorldId>("WorldId", "worldId"),
    Prop<&QOVAGroupReqInfo::GuildId>("GuildId", "guildId"),
};
const Properties QOVAPersonInfo::s_Properties = {
    Prop<&QOVAPersonInfo::Openid>("Openid", "openid"),
    Prop<&QOVAPersonInfo::UserName>("UserName", "user_name"),
    Prop<&QOVAPersonInfo::Gender>("Gender", "gender"),
    Prop<&QOVAPersonInfo::PictureUrl>("PictureUrl", "picture_url"),
    Prop<&QOVAPersonInfo::Country>("Country", "country"),
    Prop<&QOVAPersonInfo::Province>("Province", "province"),
    Prop<&QOVAPersonInfo::City>("City", "city"),
    Prop<&QOVAPersonInfo::Language>("Language", "language"),
    Prop<&QOVAPersonInfo::ExtraJson>("ExtraJson", "extra_json"),
};
// The key is "lists", which has nothing in common with the member's name; the people of the answer
// are read from there.
const Properties QOVAFriendResult::s_Properties = {
    Prop<&QOVAFriendResult::FriendInfoList>("FriendInfoList", "lists"),
};

void QOVAFriend::QueryFriends(int32_t page, int32_t count, bool isInGame, const Text& channel, const Text& extraJson)
{
    Adapter::Guarded("QueryFriends", "query_friends_adapter", page, count, isInGame, channel, extraJson);
}

void QOVAFriend::SendMessage(const std::shared_ptr<QOVAFriendReqInfo>& info, const Text& channel)
{
    // TextOf runs inside the lambda, so an exception while the record is converted is raised
    // within Guard. As an argument of Guarded it would be evaluated before that call begins. The
    // lambda captures by reference and therefore must run before this method returns.
    Adapter::Guard("SendMessage", [&] { Adapter::Call("send_message_adapter", TextOf(info), channel); });
}

void QOVAFriend::Share(const std::shared_ptr<QOVAFriendReqInfo>& info, const Text& channel)
{
    Adapter::Guard("Share", [&] { Adapter::Call("share_adapter", TextOf(info), channel); });
}

void QOVAGroup::ShowGroupAgreementWindow(const Text& channel)
{
    Adapter::Guarded("ShowGroupAgreementWindow", "show_group_agreement_window_adapter", channel);
}

void QOVAGroup::ShowGroupChatRoom(const std::shared_ptr<QOVAGroupReqInfo>& info, const Text& channel)
{
    // The record is converted inside the guard, as in SendMessage.
    Adapter::Guard("ShowGroupChatRoom", [&] { Adapter::Call("show_group_chat_room_adapter", TextOf(info), channel); });
}

} // namespace QOVA
