// The publisher's notices for a region and a language.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

struct QOVANoticePicture : JsonSerializable {
    QOVA_RECORD(QOVANoticePicture, JsonSerializable)
    Text Url, Hash, RedirectUrl, ExtraData;
};

struct QOVANoticeContent : JsonSerializable {
    QOVA_RECORD(QOVANoticeContent, JsonSerializable)
    int32_t ContentId = 0;
    Text AppContentId, Title, Content, Language;
    int64_t UpdateTime = 0; // seconds, as all times here
    Text ExtraData;
    RecordList<std::shared_ptr<QOVANoticePicture>> PictureList;
};

struct QOVANoticeInfo : JsonSerializable {
    QOVA_RECORD(QOVANoticeInfo, JsonSerializable)
    int32_t NoticeId = 0;
    Text AppId, AppNoticeId;
    int32_t Status = 0;
    int64_t StartTime = 0, EndTime = 0, UpdateTime = 0; // "without end" may lie after 2038
    Text AreaList;
    RecordList<std::shared_ptr<QOVANoticePicture>> PictureList;
    RecordList<std::shared_ptr<QOVANoticeContent>> ContentList;
    Text ExtraData;
};

struct QOVANoticeResult : QOVABaseResult {
    QOVA_RECORD(QOVANoticeResult, QOVABaseResult)
    RecordList<std::shared_ptr<QOVANoticeInfo>> NoticeInfoList;
    Text SeqID;
};

struct QOVANotice {
    // The sequence id of the request, which its answer carries as SeqID; none when it failed.
    static Text RequestNoticeData(const Text& region, const Text& langType, const Text& extraJson);

    inline static ResultEvents<QOVANoticeResult> NoticeResultEvents{"No callback for NoticeResultEvents !"};
    QOVA_OBSERVERS(AddNoticeResultObserver, RemoveNoticeResultObserver, NoticeResultEvents)
};

} // namespace QOVA
