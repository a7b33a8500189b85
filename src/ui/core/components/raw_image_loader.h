// Shows a picture by its name: the raw image on the same object gets the material of that name, or only its texture.
//
// Only the picture asked for last counts: the load of an earlier one is given up, and its callback does not come.
#pragma once
#include "engine/ui/image.h"
#include "src/ui/core/components/named_picture.h"

// The loading. What becomes of the material that arrives is up to the derived class.
class ARawImageLoader : public tessel::Component {
public:
    enum class ELocalTexType : int32_t { ELTT_BYName };
    using Callback = tessel::Delegate<void()>;

    bool m_auto_load = false; // m_rawimage_name, when the component is created
    ELocalTexType m_type = ELocalTexType::ELTT_BYName;
    std::string m_rawimage_name;
    bool m_async_load = false;
    Callback OnAsyncLoad; // after every picture that arrives, also one that was there at once

    // The name that is shown already changes nothing.
    void LoadImage(const std::string& rawimagename);
    void AsyncLoadImage(const std::string& rawimagename, Callback onAsyncLoad);
    void InitImage() { LoadImage(m_rawimage_name); }
    void DestoryLastImage();

    // With `bneeddestory` the material that is shown belongs to this component, and ends when it is replaced.
    void SetMat(const std::string& matName, tessel::Material* mat, bool bneeddestory);

    void OnCreate() override;
    void OnDestroy() override { DestoryLastImage(); }

protected:
    explicit ARawImageLoader(const char* who) : m_Who(who) {}
    virtual void Load(std::string name) = 0;
    virtual void Apply(tessel::Material* material, bool isOwned) = 0;

    bool IsNew(const std::string& name) const; // not the shown one; then it is logged
    void Fetch(std::string name);              // at once, or as m_async_load says; applies what arrives
    static void DestroyOwned(tessel::Material& material);
    tessel::RawImage* FindRawImage();

    NamedPicture m_Picture;        // the one that is shown or on its way
    std::string m_show_image_name; // its name; empty: none
    bool m_bNeedDestory = false;
    void (*m_OnOutlived)() = nullptr; // when a load ends after the component

private:
    static tessel::Routine FinishLater(tessel::Ref<ARawImageLoader> self, std::string name);
    void Finish();

    const std::string m_Who; // in the log
    tessel::Ref<tessel::RawImage> m_rawImage;
};

class RawImageLoader : public ARawImageLoader {
public:
    RawImageLoader();
    void SetColor(tessel::Color color);

    bool m_only_load_image = false; // the texture alone; the raw image keeps a material of its own

private:
    void Load(std::string name) override;
    void Apply(tessel::Material* material, bool isOwned) override;

    tessel::Ref<tessel::Material> m_material; // the last one given
    tessel::Ref<tessel::Texture> m_texture;   // put on the raw image without its material
};

void DescribeRawImageLoader();
