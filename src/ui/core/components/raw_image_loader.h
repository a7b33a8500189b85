// Shows a picture by its name: the raw image on the same object gets the material of that name, or only its texture.
//
// Only the picture asked for last counts: the load of an earlier one is given up, and its callback does not come.
#pragma once
#include "engine/ui/image.h"
#include "src/resource/res_request.h"

class RawImageLoader : public tessel::Component {
public:
    enum class ELocalTexType : int32_t { ELTT_BYName };
    using Callback = tessel::Delegate<void()>;

    bool m_auto_load = false; // m_rawimage_name, when the component is created
    ELocalTexType m_type = ELocalTexType::ELTT_BYName;
    std::string m_rawimage_name;
    bool m_async_load = false;
    bool m_only_load_image = false; // the texture alone; the raw image keeps a material of its own
    Callback OnAsyncLoad;           // after every picture that arrives, also one that was there at once

    // The name that is shown already changes nothing.
    void LoadImage(const std::string& rawimagename);
    void AsyncLoadImage(const std::string& rawimagename, Callback onAsyncLoad);
    void InitImage() { LoadImage(m_rawimage_name); }
    void DestoryLastImage();

    // With `bneeddestory` the material belongs to this component from now on, and ends when it is replaced.
    void SetMat(const std::string& matName, tessel::Material* mat, bool bneeddestory);
    void SetColor(tessel::Color color);

    void OnCreate() override;
    void OnDestroy() override { DestoryLastImage(); }

private:
    void Load(std::string name);
    static tessel::Routine FinishLater(tessel::Ref<RawImageLoader> self, ResRequestPtr request, std::string name);
    void Finish();
    void Apply(tessel::Material* material, bool isOwned);
    tessel::RawImage* FindRawImage();

    tessel::Ref<tessel::RawImage> m_rawImage;
    tessel::Ref<tessel::Material> m_material; // the last one given
    tessel::Ref<tessel::Texture> m_texture;   // put on the raw image without its material
    bool m_bNeedDestory = false;              // m_material is ours
    ResRequestPtr m_request;                  // of the picture that is shown or on its way
    std::string m_show_image_name;            // its name; empty: none
};

void DescribeRawImageLoader();
