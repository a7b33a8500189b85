/*
 * Ties the notice records to their JSON keys and sends the request for them. The records nest: a
 * result holds notices, a notice holds contents and pictures, and a content holds pictures of its
 * own. RequestNoticeData returns a sequence id at once, while the notices follow later as id 501,
 * which the message center hands to NoticeResultEvents.
 */
#include "src/sdk/modules/qova_notice.h"

namespace QOVA {

const Properties QOVANoticePicture::s_Properties = {
    Prop<&QOVANoticePicture::Url>("Url", "url"),
    Prop<&QOVANoticePicture::Hash>("Hash", "hash"),
    Prop<&QOVANoticePicture::RedirectUrl>("RedirectUrl", "redirect_url"),
    Prop<&QOVANoticePicture::ExtraData>("ExtraData", "extra_data"),
};
const Properties QOVANoticeContent::s_Properties = {
    Prop<&QOVANoticeContent::ContentId>("ContentId", "id"),
    Prop<&QOVANoticeContent::AppContentId>("AppContentId", "app_content_id"),
    Prop<&QOVANoticeContent::Title>("Title", "title"),
    Prop<&QOVANoticeContent::Content>("Content", "content"),
    Prop<&QOVANoticeContent::Language>("Language", "lang_type"),
    Prop<&QOVANoticeContent::UpdateTime>("UpdateTime", "update_time"),
    Prop<&QOVANoticeContent::ExtraData>("ExtraData", "extra_data"),
    Prop<&QOVANoticeContent::PictureList>("PictureList", "picture_list"),
};
// NoticeId is read from "id", as ContentId is in its own table. The two do not clash because each
// content is a separate object inside "content_list".
const Properties QOVANoticeInfo::s_Properties = {
    Prop<&QOVANoticeInfo::NoticeId>("NoticeId", "id"),
    Prop<&QOVANoticeInfo::AppId>("AppId", "app_id"),
    Prop<&QOVANoticeInfo::AppNoticeId>("AppNoticeId", "app_notice_id"),
    Prop<&QOVANoticeInfo::Status>("Status", "status"),
    Prop<&QOVANoticeInfo::StartTime>("StartTime", "start_time"),
    Prop<&QOVANoticeInfo::EndTime>("EndTime", "end_time"),
    Prop<&QOVANoticeInfo::UpdateTime>("UpdateTime", "update_time"),
    Prop<&QOVANoticeInfo::AreaList>("AreaList", "area_list"),
    Prop<&QOVANoticeInfo::PictureList>("PictureList", "picture_list"),
    Prop<&QOVANoticeInfo::ContentList>("ContentList", "content_list"),
    Prop<&QOVANoticeInfo::ExtraData>("ExtraData", "extra_data"),
};
const Properties QOVANoticeResult::s_Properties = {
    Prop<&QOVANoticeResult::NoticeInfoList>("NoticeInfoList", "notice_list"),
    Prop<&QOVANoticeResult::SeqID>("SeqID", "seq"),
};

Text QOVANotice::RequestNoticeData(const Text& region, const Text& langType, const Text& extraJson)
{
    // The fallback is a Text without a value, not an empty one, so a caller can tell a failed
    // request from an empty id. Compare the returned id with SeqID, read from "seq", to find the
    // answer that belongs to this request.
    return Adapter::Ask("RequestNoticeData", Text(), "load_notice_data_adapter", region, langType, extraJson);
}

} // namespace QOVA
