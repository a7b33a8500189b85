#include "src/sdk/modules/qova_customer.h"

namespace QOVA {

const Properties QOVACustomerUserProfile::s_Properties = {
    Prop<&QOVACustomerUserProfile::LangType>("LangType", "lang_type"),
    Prop<&QOVACustomerUserProfile::Sign>("Sign", "sign"),
    Prop<&QOVACustomerUserProfile::OpenId>("OpenId", "open_id"),
    Prop<&QOVACustomerUserProfile::GameLevel>("GameLevel", "game_level"),
    Prop<&QOVACustomerUserProfile::NickName>("NickName", "nick_name"),
    Prop<&QOVACustomerUserProfile::RoleId>("RoleId", "role_id"),
    Prop<&QOVACustomerUserProfile::AreaId>("AreaId", "area_id"),
    Prop<&QOVACustomerUserProfile::ZoneId>("ZoneId", "zone_id"),
    Prop<&QOVACustomerUserProfile::ServerId>("ServerId", "game_svr_id"),
    Prop<&QOVACustomerUserProfile::Region>("Region", "region"),
    Prop<&QOVACustomerUserProfile::PictureUrl>("PictureUrl", "picture_url"),
    Prop<&QOVACustomerUserProfile::CustomParam1>("CustomParam1", "custom_param_1"),
    Prop<&QOVACustomerUserProfile::CustomParam2>("CustomParam2", "custom_param_2"),
    Prop<&QOVACustomerUserProfile::CustomParam3>("CustomParam3", "custom_param_3"),
    Prop<&QOVACustomerUserProfile::CustomParam4>("CustomParam4", "custom_param_4"),
    Prop<&QOVACustomerUserProfile::CustomParam5>("CustomParam5", "custom_param_5"),
};
const Properties QOVACustomerResult::s_Properties = {
    Prop<&QOVACustomerResult::MsgType>("MsgType", "msg_type_"),
};

void QOVACustomer::ShowAllFAQSections()
{
    Adapter::Call("show_all_faq_sections_adapter");
}
void QOVACustomer::ShowFAQSection(const Text& sectionId)
{
    Adapter::Call("show_faq_section_adapter", sectionId);
}
void QOVACustomer::ShowSingleFAQ(const Text& faqId)
{
    Adapter::Call("show_single_faq_adapter", faqId);
}
void QOVACustomer::SetLogPath(const Text& logPath)
{
    Adapter::Call("set_log_path_adapter", logPath);
}
void QOVACustomer::OpenUnreadMessage(const Text& uid, const Text& pushToken)
{
    Adapter::Call("open_unread_message_adapter", uid, pushToken);
}
void QOVACustomer::UpdateLanguage(const Text& lan)
{
    Adapter::Call("update_language_adapter", lan);
}

void QOVACustomer::InitCustomer(const std::shared_ptr<QOVACustomerUserProfile>& userProfile)
{
    Adapter::Guard("InitCustomer", [&] { Adapter::Call("init_customer_adapter", TextOf(userProfile)); });
}

void QOVACustomer::UpdateUserInfo(const std::shared_ptr<QOVACustomerUserProfile>& userProfile)
{
    Adapter::Guard("UpdateUserInfo", [&] { Adapter::Call("update_user_info_adapter", TextOf(userProfile)); });
}

} // namespace QOVA
