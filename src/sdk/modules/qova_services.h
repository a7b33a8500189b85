// Small modules: permissions, the directory of servers, extension calls, deep links, the place of the device's address.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

// The answer for ids 2001 to 2005. The permissions stay one unparsed text, so observers have to
// read the JSON themselves.
struct QOVAPermissionResult : QOVABaseResult {
    QOVA_RECORD(QOVAPermissionResult, QOVABaseResult)
    Text PermissionJson;
};

// The answer for ids 801 and 802, whether a whole tree or a single node was asked for.
struct QOVADirTreeResult : QOVABaseResult {
    QOVA_RECORD(QOVADirTreeResult, QOVABaseResult)
    int32_t TreeId = 0, NodeId = 0;
    // Both stay plain texts: the record holds no QOVADirTreeNode, so creating it does not build
    // the tree.
    Text TreeInfo, RoleInfo;
    int64_t ExpireTime = 0; // "never" may lie after 2038
};

// A node of a directory tree. It owns its children through shared pointers but knows its parent
// only by number, so parent and child do not keep each other alive.
struct QOVADirTreeNode : JsonSerializable {
    QOVA_RECORD(QOVADirTreeNode, JsonSerializable)
    int32_t NodeId = 0, ParentId = 0;
    bool IsLeaf = false;
    Text Name, Url;
    int32_t Status = 0, Tag = 0, CustomInt1 = 0, CustomInt2 = 0;
    Text CustomStr;
    // Numbers only, next to the nodes themselves in Children. The two are separate fields with
    // separate keys, and nothing here keeps them in step.
    RecordList<int32_t> ChildrenIdSet;
    RecordList<std::shared_ptr<QOVADirTreeNode>> Children;
};

// The later answer to an Invoke, id 1301. Channel and ExtendMethodName tell observers which call
// it belongs to, since all extension calls share one event list.
struct QOVAExtendResult : QOVABaseResult {
    QOVA_RECORD(QOVAExtendResult, QOVABaseResult)
    Text Channel, ExtendMethodName;
};

struct QOVALBSIPInfoResult : QOVABaseResult {
    QOVA_RECORD(QOVALBSIPInfoResult, QOVABaseResult)
    Text Region, Alpha2;
    // 64 bits wide, like ExpireTime, so a time after 2038 in seconds still fits.
    int64_t Timestamp = 0;
};

// The three requests take a list, so several permissions can go in one call. Their answers share
// PermissionResultEvents, where observers hear those of every caller.
struct QOVAPermission {
    static void RequestPermission(const std::vector<QOVAPermissionType>& permissionTypeArray);
    static void CheckPermissionStatus(const std::vector<QOVAPermissionType>& permissionTypeArray);
    static void GotoSystemSetting(const std::vector<QOVAPermissionType>& permissionTypeArray);
    static void RequestTracking() {} // nothing of the kind on this platform
    static void CheckTracking() {}

    inline static ResultEvents<QOVAPermissionResult> PermissionResultEvents{"No callback for PermissionResultEvents !"};
    QOVA_OBSERVERS(AddPermissionResultObserver, RemovePermissionResultObserver, PermissionResultEvents)
};

struct QOVADir {
    static void QueryDirTree(int32_t tree_id);
    static void QueryDirNode(int32_t tree_id, int32_t node_id);
    // Public because the message center's route table takes its address as a template argument.
    // The static signature with one string must stay as it is for that.
    static void OnDirTreeResult(const std::string& json);

    // Filled by OnDirTreeResult and not by the route table directly.
    inline static ResultEvents<QOVADirTreeResult> DirTreeResultEvents{"No callback for DirTreeResultEvents !"};
    QOVA_OBSERVERS(AddDirTreeResultObserver, RemoveDirTreeResultObserver, DirTreeResultEvents)
};

struct QOVAExtend {
    // Calls a method of one of the SDK's channel plug-ins; a later answer may follow.
    static Text Invoke(const Text& channel, const Text& extendMethodName, const Text& paramsJson);

    inline static ResultEvents<QOVAExtendResult> ExtendEvents{"No callback for ExtendEvents !"};
    QOVA_OBSERVERS(AddExtendResultObserver, RemoveExtendResultObserver, ExtendEvents)
};

struct QOVADeepLink {
    // Returns its text directly; DeepLinkResultEvents is a separate way, for answers with id 1702.
    static Text Fetch(); // the pending one

    inline static ResultEvents<QOVABaseResult> DeepLinkResultEvents{"No callback for DeepLinkResultEvents !"};
    QOVA_OBSERVERS(SetDeepLinkObserver, RemoveDeepLinkObserver, DeepLinkResultEvents) // adds; earlier ones stay
};

struct QOVALBS {
    // Gives nothing back itself, so add the observer first: an answer that arrives with no
    // observer has nobody to go to.
    static void RequestIPInfo();

    inline static ResultEvents<QOVALBSIPInfoResult> LBSIPInfoResultEvents{"No callback for LBSResultEvents !"};
    QOVA_OBSERVERS(AddLBSIPInfoResultObserver, RemoveLBSIPInfoResultObserver, LBSIPInfoResultEvents)
};

} // namespace QOVA
