// Fades one material: by dithering when it is opaque, else by its alpha. With its fader's end it is as it was.
#pragma once
#include "src/render/material_wishes.h"

struct RenderFader {
    class FaderBase {
    public:
        virtual ~FaderBase() = default;
        virtual void Init(tessel::Material* mat) { m_Mat = mat; }
        virtual void Fade(float) {} // 0 gone … 1 whole
        virtual void OnDestroy() { m_Faded = m_Dithered = {}; }

    protected:
        void SetIfKnown(tessel::PropertyName name, float value);

        tessel::Ref<tessel::Material> m_Mat;
        tessel::Wish m_Faded, m_Dithered;
    };
    struct DefualtFader : FaderBase {
        void Fade(float value) override;
    };
    struct DitherFader : FaderBase {
        void Fade(float value) override;
    };

    // By the shader that is the material's own, whatever it wears now. None without a material or its shader.
    static std::unique_ptr<FaderBase> Create(tessel::Material* mat);
};
