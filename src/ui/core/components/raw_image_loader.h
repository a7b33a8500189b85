// Shows a picture by its name: the raw image on the same object gets the material of that name, or only its texture.
//
// Only the picture asked for last counts: the load of an earlier one is given up, and its callback does not come.
#pragma once
#include "engine/ui/image.h"
#include "src/ui/core/components/named_picture.h"
#include "src/ui/core/components/newest_load.h"

// Loads a picture's material by name. What becomes of it is up to the derived class.
class ARawImageLoader : public tessel::Component {
public:
    enum class ELocalTexType : int32_t { ELTT_BYName };
    using Callback = tessel::Delegate<void()>;

    bool m_auto_load = false; // m_rawimage_name, when the component is created
    ELocalTexType m_type = ELocalTexType::ELTT_BYName;
    std::string m_rawimage_name;
    bool m_async_load = false;
    Callback OnAsyncLoad; // after every picture that arrives, also one that was there at once

    // The name that is shown already, or on its way, changes nothing.
    void LoadImage(const std::string& rawimagename);
    void AsyncLoadImage(const std::string& rawimagename, Callback onAsyncLoad);
    void InitImage() { LoadImage(m_rawimage_name); }
    void DestoryLastImage();

    // In place of whatever is shown or on its way. With `bneeddestory` the material belongs to this component, and ends
    // when it is replaced.
    void SetMat(const std::string& matName, tessel::Material* mat, bool bneeddestory);

    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDestroy() override { DestoryLastImage(); }

protected:
    explicit ARawImageLoader(const char* who) : m_Who(who) {}
    virtual void Load(std::string name) = 0;
    virtual void Apply(tessel::Material* material, bool isOwned) = 0;

    bool IsNew(const std::string& name) const; // not the shown one; then it is logged
    void Fetch(std::string name);              // at once, or as m_async_load says; applies what arrives
    static void DestroyOwned(tessel::Material& material);
    tessel::RawImage* FindRawImage();

    NamedPicture m_Picture; // the last one that arrived
    NewestLoad m_Load{this};
    std::string m_show_image_name; // shown or on its way; empty: none, or a material that was given
    bool m_HasPicture = false;     // a loaded or a given one
    bool m_bNeedDestory = false;

private:
    void Finish(const ResRequestPtr& request);

    const std::string m_Who; // in the log
    tessel::Ref<tessel::RawImage> m_rawImage;
};

class RawImageLoader : public ARawImageLoader {
public:
    RawImageLoader() : ARawImageLoader("RawImageLoader") {}
    void SetColor(tessel::Color color);
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDestroy() override;

    bool m_only_load_image = false; // the texture alone; the raw image keeps a material of its own

private:
    void Load(std::string name) override;
    void Apply(tessel::Material* material, bool isOwned) override;

    tessel::Ref<tessel::Material> m_material; // the last one given
    tessel::Ref<tessel::Texture> m_texture;   // put on the raw image without its material
};

void DescribeRawImageLoader();
