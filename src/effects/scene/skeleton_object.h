// Plays and tints the skeleton graphics on or below an object, and the timeline clip that starts and freezes them.
#pragma once
#include "engine/animation/skeleton.h"
#include "engine/animation/timeline.h"

class SkeletonObject : public tessel::Component {
public:
    void SetTimeScale(float timeScale);
    void PlayAnimation(const std::string& name, bool looping); // on track 0
    void Seek(float time);
    void CreateInstance(tessel::SceneObject* /*prefab*/) {} // nothing to make: the graphics are part of the template
    // Plays unless the name is empty, then seeks unless the time is 0.
    void Begin(const std::string& name, bool looping, float time);

    void OnEnable() override { Begin(animatoinName, loop, playBeginTime); }
    void OnFrame() override;

    tessel::Color color = tessel::Color::White();
    float intensity = 0; // red, green and blue are multiplied by one more than this
    std::string animatoinName;
    float playBeginTime = 0;
    bool loop = true;
    const void* m_LastClip = nullptr; // the timeline's clip that began last

private:
    template <class Visit>
    void EachGraphic(Visit visit);

    // Searched until there is one.
    tessel::Ref<tessel::SkeletonMultiGraphic> m_SkeletonMultObject;
    tessel::Ref<tessel::SkeletonGraphic> m_SkelentonGraphic;
};

class SkeletonObjectHolder : public tessel::Component {
public:
    tessel::Ref<SkeletonObject> m_SkeletonObject;
};

class SkeletonAnimatonControlAsset : public tessel::TimelineClip {
public:
    std::unique_ptr<tessel::TimelineBehaviour> Create(tessel::Timeline& timeline, tessel::SceneObject* owner) override;

    std::string m_SkeletonObject; // the name of one of the timeline's references
    std::string m_AnimationName;
    float m_BeginTime = 0;
    bool m_Loop = true;
};

class SkeletonAnimatonControlBehaviour : public tessel::TimelineBehaviour {
public:
    void OnPlay() override;
    void OnPause() override; // leaves the skeleton frozen, unless a later clip plays on

    tessel::Ref<SkeletonObject> m_SkeletonObject;
    std::string m_AnimationName;
    float m_BeginTime = 0;
    bool m_Loop = true;
};

void DescribeSkeletonObject();
