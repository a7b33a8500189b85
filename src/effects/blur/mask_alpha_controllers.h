// Let the animation of a view fade the masks of the UI depth that the view stands in.
#pragma once
#include "engine/ui/image.h"

class AMaskAlphaController : public tessel::Component {
public:
    float Alpha = -1; // negative: no request

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

protected:
    explicit AMaskAlphaController(tessel::Color rgb) : color(rgb) {}
    virtual tessel::Graphic* FindMask() const = 0;
    tessel::SceneObject* FindInDepth(const std::string& path) const; // beside the parent that is named "UI"

private:
    void Apply(float alpha);

    float lastAlpha = -1;
    tessel::Color color;
};

class BlurAlphaController : public AMaskAlphaController {
public:
    BlurAlphaController() : AMaskAlphaController(tessel::Color::White()) {}

private:
    tessel::Graphic* FindMask() const override;
};

class MaskAlphaController : public AMaskAlphaController {
public:
    MaskAlphaController() : AMaskAlphaController(tessel::Color::Black()) {}

private:
    tessel::Graphic* FindMask() const override;
};

void DescribeMaskAlphaControllers();
