// The customer-service screens.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

// Sent by InitCustomer and UpdateUserInfo. Every field is a Text, which can hold no value at all
// as well as an empty string, so an unset field and an empty one are different states.
struct QOVACustomerUserProfile : JsonSerializable {
    QOVA_RECORD(QOVACustomerUserProfile, JsonSerializable)
    Text LangType, Sign, OpenId, GameLevel, NickName, RoleId, AreaId, ZoneId, ServerId, Region;
    Text PictureUrl, CustomParam1, CustomParam2, CustomParam3, CustomParam4, CustomParam5;
};

struct QOVACustomerResult : QOVABaseResult {
    QOVA_RECORD(QOVACustomerResult, QOVABaseResult)
    int32_t MsgType = 0;
};

// The calls return nothing. What comes back arrives later as ids 1101 to 1104, which the message
// center's route table hands to CustomerResultEvents.
struct QOVACustomer {
    static void InitCustomer(const std::shared_ptr<QOVACustomerUserProfile>& userProfile);
    static void UpdateUserInfo(const std::shared_ptr<QOVACustomerUserProfile>& userProfile);
    // A failure of these reaches the caller.
    static void ShowAllFAQSections();
    static void ShowFAQSection(const Text& sectionId);
    static void ShowSingleFAQ(const Text& faqId);
    static void SetLogPath(const Text& logPath);
    static void OpenUnreadMessage(const Text& uid, const Text& pushToken);
    static void UpdateLanguage(const Text& lan);

    // One list for the whole program, since an inline static member is shared by all source files
    // that include this header.
    inline static ResultEvents<QOVACustomerResult> CustomerResultEvents{"No callback for CustomerResultEvents !"};
    QOVA_OBSERVERS(AddCustomerResultObserver, RemoveCustomerResultObserver, CustomerResultEvents)
};

} // namespace QOVA
