// Blurs each image of the camera on its object at a fraction of its size, and lays the picture of a scope over it.
#pragma once
#include "src/render/postfx/factories.h"
#include "src/ui/core/components/blur.h"
#include "src/ui/core/components/named_picture.h"

class CameraBlur : public ACameraBlur, public tessel::IImageEffect {
public:
    static ACameraBlur* AddTo(tessel::SceneObject& camera);

    tessel::Texture* ScopeTexture(); // loaded when first used under its name, or when it has come later
    tessel::Material* material();    // none when the device cannot run the shader: then the image passes as it is

    void OnImage(tessel::RenderTexture* src, tessel::RenderTexture* dst) override;
    void OnDestroy() override;

private:
    NamedPicture m_Scope;
    std::optional<std::string> m_ScopeName; // the one that was looked for last
    MaterialFactory m_Materials;
};

void DescribeCameraBlur();
