#include "src/ui/core/components/template_loaders.h"

#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/scene/time.h"
#include "src/app/i_game_main.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/settings/resource_config.h"
#include "src/ui/core/ui_helper.h"

using tessel::SceneObject;

namespace {
template <class... A>
void LogStep(const A&... message)
{
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogInfo(message...);
}
} // namespace

void ATemplateLoader::OnCreate()
{
    if (m_AutoLoad)
        Load(m_Name);
}

void ATemplateLoader::LoadNow(const std::string& name)
{
    m_asyncLoad = false;
    Load(name);
}

void ATemplateLoader::LoadLater(const std::string& name, Callback onAysncLoad)
{
    m_asyncLoad = true;
    mOnAysncLoad = std::move(onAysncLoad);
    Load(name);
}

void ATemplateLoader::Load(std::string name)
{
    if (name == m_ShowName)
        return LogStep("[res] same " + tessel::Lower(m_Kind) + " ", name);
    LogStep(std::string("[res] _Load") + m_Kind + " ", name);
    OnLoading();
    GiveUpLoad();
    m_ShowName = m_Name = name;
    m_loading = m_asyncLoad;
    if (m_asyncLoad) {
        m_loadingResReq = std::make_shared<ResRequest>();
        if (TaskManager* tasks = TaskManager::Instance()) // none once the client ends
            tasks->StartTask(FinishLater(this, m_loadingResReq, name + ".prefab"));
    } else {
        m_loadingResReq = UIHelper::SyncLoadAsset(name + ".prefab", LoadType::SceneObject);
        Finish();
    }
}

tessel::Routine ATemplateLoader::FinishLater(tessel::Ref<ATemplateLoader> self, ResRequestPtr request, std::string name)
{
    co_await UIHelper::AsyncLoadAsset(name, LoadType::SceneObject, request);
    if (self && self->m_loadingResReq == request) // else another one was asked for
        self->Finish();
}

void ATemplateLoader::Finish()
{
    const ResRequestPtr request = m_loadingResReq;
    SceneObject* object = request ? request->ObjAs<SceneObject>() : nullptr;
    if (!object) {
        m_loading = false;
        if (ResourceConfig::s_LoaderLogSwitch)
            LogWrapper::LogError(std::string("[res] OnLoad") + m_Kind + " error", m_Name);
        return;
    }
    m_loadingResReq = nullptr;
    if (ResRequestPtr old = std::exchange(m_ResReq, request)) {
        tessel::DestroyNow(old->ObjAs<SceneObject>());
        old->Dispose();
    }
    object->GetTransform()->SetParent(GetTransform(), false);
    object->SetActive(true);
    // Scripts run in here and below: they may ask for another template, or end all this.
    const tessel::Ref<ATemplateLoader> self = this;
    auto isCurrent = [&] { return self && m_ResReq == request && !m_loadingResReq; };
    if (isCurrent())
        OnArrived(*object);
    if (isCurrent() && mOnAysncLoad)
        mOnAysncLoad(m_Name);
    if (!isCurrent())
        return;
    m_loading = false;
    OnFinished();
    LogStep(std::string("[res] OnLoad") + m_Kind + " success", m_Name);
}

void ATemplateLoader::GiveUpLoad()
{
    if (ResRequestPtr request = std::move(m_loadingResReq))
        request->Dispose();
    m_loading = false;
}

void ATemplateLoader::DestroyCurrent()
{
    if ((tessel::Application::IsPlaying() && GlobalData::bApplicationQuit) || !m_ResReq)
        return;
    if (!m_loading) // else the names are those of the one that is coming
        m_ShowName = m_Name = "";
    const ResRequestPtr request = std::move(m_ResReq);
    tessel::DestroyNow(request->ObjAs<SceneObject>());
    request->Dispose();
}

void ATemplateLoader::OnDestroy()
{
    GiveUpLoad();
    DestroyCurrent();
}

void SkeletonLoader::OnStart()
{
    skeletonObject = GetOwner()->Get("SkeletonObject");
}

void SkeletonLoader::OnArrived(SceneObject& shown)
{
    m_Skeleton = shown.GetInChildren<tessel::SkeletonGraphic>(true);
    if (!m_Skeleton)
        m_Skeleton = shown.GetInChildren<tessel::SkeletonMultiGraphic>(true);
    if (m_Skeleton)
        m_Skeleton->Step(tessel::Time::Delta());
    ApplyColor(color != tessel::Color::White());
}

void SkeletonLoader::ApplyColor(bool isAtOnce)
{
    if (skeletonObject || !m_Skeleton)
        return;
    if (auto* multi = CurrentMultiSkeleton())
        multi->SetOwnMaterials(true);
    m_Skeleton->SetTint(color);
    if (isAtOnce) {
        m_Skeleton->Rebuild();
        m_Skeleton->Step(0);
    }
}

std::shared_ptr<tessel::SkeletonState> SkeletonLoader::AnimationState() const
{
    return m_Skeleton ? m_Skeleton->GetState() : nullptr;
}

void SkeletonLoader::SetAnimation(int32_t trackIndex, const std::string& animationName, bool loop)
{
    const auto state = AnimationState();
    if (state && !m_loading)
        state->SetAnimation(trackIndex, animationName, loop);
    else
        m_Pending = {trackIndex, animationName, loop};
}

void SkeletonLoader::OnFinished()
{
    const auto state = AnimationState();
    if (state && m_Pending.m_trackIndex != -1 && !m_Pending.m_animationName.empty())
        state->SetAnimation(m_Pending.m_trackIndex, m_Pending.m_animationName, m_Pending.m_loop);
}

void DescribeTemplateLoaders()
{
    using E = EffectLoader;
    using S = SkeletonLoader;
    tessel::Describe<ATemplateLoader, tessel::Component>("TemplateLoader")
        .Data("m_AutoLoad", &ATemplateLoader::m_AutoLoad)
        .Data("m_asyncLoad", &ATemplateLoader::m_asyncLoad)
        .Data("mOnAysncLoad", &ATemplateLoader::mOnAysncLoad);
    tessel::Describe<E, ATemplateLoader>("EffectLoader")
        .Data("m_EffectName", &E::m_EffectName)
        .Method("LoadEffect", &E::LoadNow)
        .Method("AsyncLoadEffect", &E::LoadLater, tessel::Defaults(nullptr))
        .Method("DestroyCurrentEffect", &E::DestroyCurrent);
    tessel::Describe<S, ATemplateLoader>("SkeletonLoader")
        .Data("m_SkeletonName", &S::m_SkeletonName)
        .Data("color", &S::color)
        .Method("LoadSkeleton", &S::LoadNow)
        .Method("AsyncLoadSkeleton", &S::LoadLater, tessel::Defaults(nullptr))
        .Method("SetAnimation", &S::SetAnimation)
        .Method("DestroyCurrentSkeleton", &S::DestroyCurrent)
        .Property("CurrentSkeleton", &S::CurrentSkeleton)
        .Property("CurrentMultiSkeleton", &S::CurrentMultiSkeleton)
        .Property("AnimationState", &S::AnimationState);
}
