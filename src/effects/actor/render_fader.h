// Fades one material: by dithering when it is opaque, else by its alpha.
#pragma once
#include "engine/render/material.h"

#include <memory>

struct RenderFader {
    class FaderBase {
    public:
        virtual ~FaderBase() = default;
        virtual void Init(tessel::Material* mat) { m_Mat = mat; }
        virtual void Fade(float) {} // 0 gone … 1 whole
        virtual void OnDestroy() { tessel::Destroy(m_Mat.Get()); }

    protected:
        void SetIfKnown(tessel::PropertyName name, float value);

        tessel::Ref<tessel::Material> m_Mat;
    };
    struct DefualtFader : FaderBase {
        void Fade(float value) override;
    };
    struct DitherFader : FaderBase {
        void Fade(float value) override;
    };

    static std::unique_ptr<FaderBase> Create(tessel::Material* mat); // none without a material or its shader
};
