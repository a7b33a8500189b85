/*
 * Times rounds of blits between two render textures and turns the mean round into blits a second.
 * Workload creates its GPU objects before the first clock reading, and its destructor puts the
 * earlier render target back before it destroys them. Run does one warm-up round, then one to
 * three that count.
 */
#include "src/render/quality/mobile_graphic.h"

#include "engine/render/material.h"
#include "engine/render/render_texture.h"
#include "engine/scene/time.h"

using namespace tessel;

namespace {

constexpr int kPixels = 1024;
constexpr int kBlitsPerRound = 4;
constexpr int kMostCounted = 3;

class Workload {
public:
    Workload()
    {
        m_ReadBack->Apply();
        m_A->Create();
        m_B->Create();
    }
    Workload(const Workload&) = delete;
    ~Workload()
    {
        RenderTexture::SetActive(m_ActiveBefore.Get());
        for (Object* made : std::initializer_list<Object*>{m_Material, m_ReadBack, m_A, m_B})
            DestroyNow(made);
    }

    float TimeOneRound()
    {
        const double begin = Time::SinceStart();
        for (int blits = 0; blits < kBlitsPerRound; blits += 2) {
            RenderTexture::Blit(m_A, m_B, m_Material);
            RenderTexture::Blit(m_B, m_A);
        }
        RenderTexture::SetActive(m_A);
        m_ReadBack->ReadPixels({0, 0, kPixels, kPixels}, 0, 0);
        return MobileGraphic::allUsedTimes.emplace_back(static_cast<float>(Time::SinceStart() - begin));
    }

private:
    const Ref<RenderTexture> m_ActiveBefore = RenderTexture::GetActive();
    Material* m_Material = new Material(Shader::Find("Hidden/gpu"));
    Texture* m_ReadBack = new Texture(kPixels, kPixels);
    RenderTexture* m_A = new RenderTexture(kPixels, kPixels);
    RenderTexture* m_B = new RenderTexture(kPixels, kPixels);
};

} // namespace

float MobileGraphic::Run()
{
    Workload workload;
    const float warmUp = workload.TimeOneRound(); // counts against the time, but not in the mean
    float sum = 0, last = 0;
    int counted = 0;
    do {
        last = workload.TimeOneRound();
        sum += last;
    } while (++counted < kMostCounted && warmUp + sum + last <= MAX_TIME);
    // At 20 ms a round this is 4 / 0.02 = 200.
    return kBlitsPerRound / (sum / static_cast<float>(counted) + MINTIME);
}
