/*
 * Loads a cue sheet from its .acb file and the matching .awb file into an AssetInfo, at once or
 * over several frames. Both ways begin with FindFiles, which turns away an asset that is loaded
 * already or is no .acb, and keep the result with Store. A failed load leaves m_AssetObj none, so
 * that a later one can try again. SheetOf leads from a request back to the sheet.
 */
#include "src/audio/cues/cue_sheet_audio_loader.h"

#include "engine/audio/cue_sheet.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/loaders/i_can_load_resource.h"
#include "src/resource/renew.h"

using tessel::CueSheet;

namespace {

struct SheetFiles {
    std::string m_AcbPath, m_AwbPath; // the second may be empty
    std::string m_AwbName;
};

// None when there is nothing to load.
std::optional<SheetFiles> FindFiles(AssetInfo& asset)
{
    if (!asset.m_AssetObj.IsNone() || !asset.m_Name.ends_with(".acb"))
        return std::nullopt;
    SheetFiles files;
    files.m_AwbName = asset.m_Name;
    // Replaces each ".acb" in the name, so "bgm.acb" gives "bgm.awb"; the loop ends because the
    // new text holds no ".acb".
    for (size_t at; (at = files.m_AwbName.find(".acb")) != std::string::npos;)
        files.m_AwbName.replace(at, 4, ".awb");
    files.m_AcbPath = asset.m_ResourceMgr.LoadAsset(asset.m_Name, LoadType::CueSheetAudio, true);
    files.m_AwbPath = asset.m_ResourceMgr.LoadAsset(files.m_AwbName, LoadType::CueSheetAudio, true);
    LogWrapper::LogInfo("CueSheetAudioLoader acbPath: " + files.m_AcbPath + " awbPath: " + files.m_AwbPath);
    return files;
}

void Store(AssetInfo& asset, const SheetFiles& files, const std::shared_ptr<CueSheet>& sheet)
{
    if (sheet)
        asset.m_AssetObj = tessel::Value::From(sheet);
    // The name goes in without its extension, as "bgm" for "bgm.awb", and only when there is a
    // second file.
    if (!files.m_AwbPath.empty())
        asset.m_strAwb = files.m_AwbName.substr(0, files.m_AwbName.rfind('.'));
}

} // namespace

void CueSheetAudioLoader::LoadAssetSyn(AssetInfo& asset)
{
    const auto files = FindFiles(asset);
    if (!files)
        return;
    const auto sheet = CueSheet::Load(files->m_AcbPath, files->m_AwbPath);
    Store(asset, *files, sheet);
    if (!sheet)
        LogWrapper::LogWarning("Load Cue Sheet Asset Failed " + files->m_AcbPath);
}

// The routine shares ownership of the asset, which must last over the frames of the wait.
tessel::Routine CueSheetAudioLoader::LoadAssetAsync(std::shared_ptr<AssetInfo> asset)
{
    const auto files = FindFiles(*asset);
    if (!files)
        co_return;
    const auto loader = CueSheet::LoadAsync(files->m_AcbPath, files->m_AwbPath);
    while (!loader->IsDone()) {
        LogWrapper::LogInfo("CueSheetAudioLoader status: Loading " + files->m_AcbPath);
        co_await tessel::NextFrame{};
    }
    // A synchronous load may have come first, and its sheet may be playing.
    if (asset->IsDisposed() || !asset->m_AssetObj.IsNone())
        co_return;
    if (const auto sheet = loader->Result()) {
        Store(*asset, *files, sheet);
        LogWrapper::LogInfo("CueSheetAudioLoader loaded the cue sheet " + files->m_AcbPath);
    } else {
        LogWrapper::LogError("Load Cue Sheet Asset Failed " + files->m_AcbPath);
    }
}

void CueSheetAudioLoader::DisposeAsset(AssetInfo& asset)
{
    if (const auto sheet = asset.m_AssetObj.To<std::shared_ptr<CueSheet>>())
        sheet->Dispose();
}

std::shared_ptr<CueSheet> SheetOf(const ResRequestPtr& request)
{
    // Renew may load the sheet again, so code that wants just a look at the sheet as it is reads
    // Obj() itself.
    Renew(request, LoadType::CueSheetAudio);
    return request ? request->Obj().To<std::shared_ptr<CueSheet>>() : nullptr;
}
