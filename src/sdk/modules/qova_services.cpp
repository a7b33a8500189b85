/*
 * Ties the result records of several small modules to their JSON keys and forwards their requests
 * to the adapter. Most requests return nothing and are answered later through the message center,
 * by id; Invoke and Fetch return a text directly. Permissions are sent as a list of numbers in one
 * text, and answers about the directory have a handler of their own.
 */
#include "src/sdk/modules/qova_services.h"

namespace QOVA {

const Properties QOVAPermissionResult::s_Properties = {
    Prop<&QOVAPermissionResult::PermissionJson>("PermissionJson", "permission_json"),
};
const Properties QOVADirTreeResult::s_Properties = {
    Prop<&QOVADirTreeResult::TreeId>("TreeId", "tree_id"),
    Prop<&QOVADirTreeResult::NodeId>("NodeId", "node_id"),
    Prop<&QOVADirTreeResult::TreeInfo>("TreeInfo", "tree_info"),
    Prop<&QOVADirTreeResult::RoleInfo>("RoleInfo", "role_info"),
    Prop<&QOVADirTreeResult::ExpireTime>("ExpireTime", "expire_time"),
};
// "children" holds nodes of this same record, so one node can bring a whole subtree with it.
// "children_id_set" holds only numbers.
const Properties QOVADirTreeNode::s_Properties = {
    Prop<&QOVADirTreeNode::NodeId>("NodeId", "node_id"),
    Prop<&QOVADirTreeNode::ParentId>("ParentId", "parent_id"),
    Prop<&QOVADirTreeNode::IsLeaf>("IsLeaf", "is_leaf"),
    Prop<&QOVADirTreeNode::Name>("Name", "name"),
    Prop<&QOVADirTreeNode::Url>("Url", "url"),
    Prop<&QOVADirTreeNode::Status>("Status", "status"),
    Prop<&QOVADirTreeNode::Tag>("Tag", "tag"),
    Prop<&QOVADirTreeNode::CustomInt1>("CustomInt1", "custom_int_1"),
    Prop<&QOVADirTreeNode::CustomInt2>("CustomInt2", "custom_int_2"),
    Prop<&QOVADirTreeNode::CustomStr>("CustomStr", "custom_str"),
    Prop<&QOVADirTreeNode::ChildrenIdSet>("ChildrenIdSet", "children_id_set"),
    Prop<&QOVADirTreeNode::Children>("Children", "children"),
};
const Properties QOVAExtendResult::s_Properties = {
    Prop<&QOVAExtendResult::Channel>("Channel", "channel"),
    Prop<&QOVAExtendResult::ExtendMethodName>("ExtendMethodName", "extend_method_name"),
};
const Properties QOVALBSIPInfoResult::s_Properties = {
    Prop<&QOVALBSIPInfoResult::Region>("Region", "region"),
    Prop<&QOVALBSIPInfoResult::Alpha2>("Alpha2", "alpha2"),
    Prop<&QOVALBSIPInfoResult::Timestamp>("Timestamp", "timestamp"),
};

namespace {
// The comma is added only when text already holds something, so none leads the list: 101 gives
// "101", then 103 adds ",103", and the brackets come last. An empty vector gives "[]".
std::string ListText(const std::vector<QOVAPermissionType>& permissions) // "[101,103]"
{
    std::string text;
    for (QOVAPermissionType permission : permissions)
        text += (text.empty() ? "" : ",") + std::to_string(static_cast<int32_t>(permission));
    return "[" + text + "]";
}
} // namespace

void QOVAPermission::RequestPermission(const std::vector<QOVAPermissionType>& permissionTypeArray)
{
    Adapter::Guarded("RequestPermission", "request_permission_adapter", ListText(permissionTypeArray));
}
void QOVAPermission::CheckPermissionStatus(const std::vector<QOVAPermissionType>& permissionTypeArray)
{
    Adapter::Guarded("CheckPermissionStatus", "check_permission_adapter", ListText(permissionTypeArray));
}
void QOVAPermission::GotoSystemSetting(const std::vector<QOVAPermissionType>& permissionTypeArray)
{
    Adapter::Guarded("GotoSystemSetting", "goto_setting_adapter", ListText(permissionTypeArray));
}

void QOVADir::QueryDirTree(int32_t tree_id)
{
    Adapter::Guarded("QueryDirTree", "query_dir_tree_adapter", tree_id);
}
void QOVADir::QueryDirNode(int32_t tree_id, int32_t node_id)
{
    Adapter::Guarded("QueryDirNode", "query_dir_node_adapter", tree_id, node_id);
}
// Receives ids 801 and 802 from the route table. Unlike the events reached through To, it builds
// the record itself and calls Deliver, then ReportNone, rather than leaving both steps to Answer.
void QOVADir::OnDirTreeResult(const std::string& json)
{
    DirTreeResultEvents.Deliver(std::make_shared<QOVADirTreeResult>(json));
    DirTreeResultEvents.ReportNone();
}

Text QOVAExtend::Invoke(const Text& channel, const Text& extendMethodName, const Text& paramsJson)
{
    // The fallback is an empty string and not a missing value, so the result alone does not tell a
    // failed call from a method that returned nothing. RequestNoticeData differs in this.
    return Adapter::Ask("Invoke", Text(""), "extend_invoke_adapter", channel, extendMethodName, paramsJson);
}

Text QOVADeepLink::Fetch()
{
    // The adapter's function is named just "fetch", without the "_adapter" ending of the others,
    // so do not add it for the sake of uniformity.
    return Adapter::Ask("Fetch", Text(""), "fetch");
}
void QOVALBS::RequestIPInfo()
{
    // Takes no arguments and returns nothing; the place comes back later as id 1201 in
    // LBSIPInfoResultEvents.
    Adapter::Guarded("RequestIPInfo", "request_ipinfo_adapter");
}

} // namespace QOVA
