// Clips and curves that templates and assets hold for scripts.
#pragma once
#include "engine/animation/clip.h"
#include "engine/animation/curve.h"
#include "engine/assets/data_asset.h"

class AnimationClipList : public tessel::Component {
public:
    tessel::Clip* GetAnimationClip(const std::string& animName) const; // the first of that name, or none

    std::vector<tessel::Ref<tessel::Clip>> Animations;
};

class AnimationCurveAsset : public tessel::DataAsset {
public:
    tessel::SharedRecord<tessel::Curve> animCurve;
};

class AnimationCurveHolder : public tessel::Component {
public:
    tessel::SharedList<tessel::SharedRecord<tessel::Curve>> acurveList;
};

void DescribeAnimationHolders();
