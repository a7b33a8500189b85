// Components that show an instance of a template, by its name, below their own object: a skeletal animation or an
// effect.
//
// What is shown stays until its successor has arrived. Only the template asked for last counts: the load of an earlier
// one is given up, and its callback does not come. A clone gets an instance of its own.
#pragma once
#include "engine/animation/skeleton.h"
#include "src/ui/core/components/newest_load.h"

class ATemplateLoader : public tessel::Component {
public:
    using Callback = tessel::Delegate<void(std::string)>;

    bool m_AutoLoad = false; // the configured template, when the component is created
    bool m_asyncLoad = false;
    Callback mOnAysncLoad; // with the name, after every template that arrives, also one that was there at once

    void Load(std::string name);           // one that is shown already, or on its way, changes nothing
    void LoadNow(const std::string& name); // one that is shown already does not begin anew: destroy it first
    void LoadLater(const std::string& name, Callback onAysncLoad);
    void DestroyCurrent(); // what is shown; without it, what is on its way

    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDestroy() override;

protected:
    ATemplateLoader(std::string& name, const char* kind) : m_Name(name), m_Kind(kind) {}
    virtual void OnGivenUp() {}                     // a load that was under way
    virtual void OnArrived(tessel::SceneObject&) {} // it is shown
    virtual void OnFinished() {}                    // and the callback has run

    NewestLoad m_Load{this}; // under way until its callback has run

private:
    void Finish(const ResRequestPtr& request, const tessel::Turn& turn);
    void GiveUpLoad();

    std::string& m_Name;                            // the configured one, a field of the derived class
    const char* m_Kind;                             // in the log
    std::string m_ShowName, m_Wanted;               // the one that is shown; that, or the one on its way
    ResRequestPtr m_ResReq;                         // of what is shown
    tessel::Ref<tessel::SceneObject> m_CopyOfShown; // in a clone, until it is created
};

// On a screen each object of the effect that draws needs the layer "UI": the cameras of the screens see no other.
class EffectLoader : public ATemplateLoader {
public:
    EffectLoader() : ATemplateLoader(m_EffectName, "Effect") {}
    std::string m_EffectName;
};

class SkeletonLoader : public ATemplateLoader {
public:
    SkeletonLoader() : ATemplateLoader(m_SkeletonName, "Skeleton") {}
    std::string m_SkeletonName;
    tessel::Color color = tessel::Color::White();

    // One that nobody can play yet is kept for the skeleton on its way, or for the next one.
    void SetAnimation(int32_t trackIndex, const std::string& animationName, bool loop);

    tessel::SkeletonGraphic* CurrentSkeleton() const
    {
        return dynamic_cast<tessel::SkeletonGraphic*>(m_Skeleton.Get());
    }
    tessel::SkeletonMultiGraphic* CurrentMultiSkeleton() const
    {
        return dynamic_cast<tessel::SkeletonMultiGraphic*>(m_Skeleton.Get());
    }
    std::shared_ptr<tessel::SkeletonState> AnimationState() const;

    void OnStart() override;
    void OnFrame() override { ApplyColor(false); }

protected:
    void OnGivenUp() override { m_Pending = {}; }
    void OnArrived(tessel::SceneObject& shown) override;
    void OnFinished() override;

private:
    void ApplyColor(bool isAtOnce);

    struct Animation {
        int32_t m_trackIndex = -1;
        std::string m_animationName;
        bool m_loop = false;
    };
    Animation m_Pending;
    tessel::Ref<tessel::ASkeleton> m_Skeleton;
    tessel::Ref<tessel::Component> skeletonObject; // beside us: it colours the skeleton itself
};

void DescribeTemplateLoaders();
