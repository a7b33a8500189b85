/*
 * Ties the members of the update records to their JSON keys, one table for each record.
 * QOVA_RECORD in the header declares s_Properties, and the definitions here supply its contents. A
 * field added to a struct needs an entry here too, since the struct alone gives it no key.
 */
#include "src/for_native_callers/qova_update.h"

namespace QOVA {

// The member is a template argument, so a removed or misspelt one stops the build, while a mistake
// in the two texts compiles unnoticed.
const Properties QOVAUpdateInitInfo::s_Properties = {
    Prop<&QOVAUpdateInitInfo::ActionType>("ActionType", "action_type"),
    Prop<&QOVAUpdateInitInfo::ResourceCopyType>("ResourceCopyType", "resource_copy_type"),
    Prop<&QOVAUpdateInitInfo::ResourceSavePath>("ResourceSavePath", "resource_save_path"),
    Prop<&QOVAUpdateInitInfo::FirstResourceDirPath>("FirstResourceDirPath", "first_resource_dir_path"),
    Prop<&QOVAUpdateInitInfo::RepoID>("RepoID", "repo_id"),
};
// The six keys are the same as in the next table, so the same JSON fits both records.
const Properties QOVAUpdateNewVersionInfo::s_Properties = {
    Prop<&QOVAUpdateNewVersionInfo::MethodID>("MethodID", "method_id"),
    Prop<&QOVAUpdateNewVersionInfo::ActionType>("ActionType", "action_type"),
    Prop<&QOVAUpdateNewVersionInfo::NewVersionType>("NewVersionType", "new_version_type"),
    Prop<&QOVAUpdateNewVersionInfo::Version>("Version", "version"),
    Prop<&QOVAUpdateNewVersionInfo::NeedDownloadSize>("NeedDownloadSize", "need_download_size"),
    Prop<&QOVAUpdateNewVersionInfo::GameDefinedStr>("GameDefinedStr", "game_defined_str"),
};
const Properties QOVAUpdateStartRepoNewVersionInfo::s_Properties = {
    Prop<&QOVAUpdateStartRepoNewVersionInfo::MethodID>("MethodID", "method_id"),
    Prop<&QOVAUpdateStartRepoNewVersionInfo::ActionType>("ActionType", "action_type"),
    Prop<&QOVAUpdateStartRepoNewVersionInfo::NewVersionType>("NewVersionType", "new_version_type"),
    Prop<&QOVAUpdateStartRepoNewVersionInfo::Version>("Version", "version"),
    Prop<&QOVAUpdateStartRepoNewVersionInfo::NeedDownLoadSize>("NeedDownLoadSize", "need_download_size"),
    Prop<&QOVAUpdateStartRepoNewVersionInfo::GameDefinedStr>("GameDefinedStr", "game_defined_str"),
};
// The entries follow the order of the struct's declaration, all twelve of them, which makes a
// forgotten one easy to spot.
const Properties QOVAUpdateProgress::s_Properties = {
    Prop<&QOVAUpdateProgress::MethodID>("MethodID", "method_id"),
    Prop<&QOVAUpdateProgress::UpdateStep>("UpdateStep", "update_step"),
    Prop<&QOVAUpdateProgress::FinishedSize>("FinishedSize", "finished_size"),
    Prop<&QOVAUpdateProgress::TotalSize>("TotalSize", "total_size"),
    Prop<&QOVAUpdateProgress::Speed>("Speed", "speed"),
    Prop<&QOVAUpdateProgress::RemainTime>("RemainTime", "remain_time"),
    Prop<&QOVAUpdateProgress::StepProgress>("StepProgress", "step_progress"),
    Prop<&QOVAUpdateProgress::TotalProgress>("TotalProgress", "total_progress"),
    Prop<&QOVAUpdateProgress::ErrorMsg>("ErrorMsg", "error_msg"),
    Prop<&QOVAUpdateProgress::RepoID>("RepoID", "repo_id"),
    Prop<&QOVAUpdateProgress::ActionType>("ActionType", "action_type"),
    Prop<&QOVAUpdateProgress::TaskID>("TaskID", "task_id"),
};
// Holds just the three fields that the struct adds itself; those of QOVABaseResult are not
// repeated here.
const Properties QOVAUpdateResult::s_Properties = {
    Prop<&QOVAUpdateResult::ActionType>("ActionType", "action_type"),
    Prop<&QOVAUpdateResult::RepoID>("RepoID", "repo_id"),
    Prop<&QOVAUpdateResult::TaskID>("TaskID", "task_id"),
};
const Properties QOVAUpdateOptionalRepoInitResult::s_Properties = {
    Prop<&QOVAUpdateOptionalRepoInitResult::ActionType>("ActionType", "action_type"),
    Prop<&QOVAUpdateOptionalRepoInitResult::RepoID>("RepoID", "repo_id"),
};
// The member is VaildFileNum but its key valid_file_num. The key has to match the JSON and the
// member the code that uses it, so changing one does not call for changing the other.
const Properties QOVAUpdateOptionalRepoFilesStatus::s_Properties = {
    Prop<&QOVAUpdateOptionalRepoFilesStatus::FilePath>("FilePath", "file_path"),
    Prop<&QOVAUpdateOptionalRepoFilesStatus::TotalFileNum>("TotalFileNum", "total_file_num"),
    Prop<&QOVAUpdateOptionalRepoFilesStatus::VaildFileNum>("VaildFileNum", "valid_file_num"),
    Prop<&QOVAUpdateOptionalRepoFilesStatus::NeedDownLoadSize>("NeedDownLoadSize", "need_download_size"),
};

} // namespace QOVA
