// Keeps the material of the raw image on its object filled with the values of a UIMaterialProperty.
#pragma once
#include "engine/ui/image.h"
#include "src/ui/widgets/graphics/ui_material_property.h"

class UIRawImage : public tessel::Component {
public:
    void SetUIMaterialProperty(UIMaterialProperty* pp) { m_MaterialProperty = pp; } // else the one on its object
    static void UpdateRawImages();

    void OnEnable() override;
    void OnDisable() override;

    void UpdateImage();

private:
    friend void DescribeUIRawImage();
    tessel::Ref<tessel::RawImage> m_RawImage;
    tessel::Ref<UIMaterialProperty> m_MaterialProperty;
};

void DescribeUIRawImage();
