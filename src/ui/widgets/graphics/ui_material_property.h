// Shader values that a template gives a UI mesh or raw image, each with the name of the property it goes to. One
// without a name is not in use.
#pragma once
#include "engine/render/material.h"
#include "engine/scene/component.h"

class UIMaterialProperty : public tessel::Component {
public:
    void UpdateMaterialProperty(tessel::Material* mat) const; // integers, floats, colours, vectors; none is ignored

private:
    friend void DescribeUIMaterialProperty();

    int32_t m_Int_1 = 0, m_Int_2 = 0, m_Int_3 = 0, m_Int_4 = 0, m_Int_5 = 0, m_Int_6 = 0;
    float m_Float_1 = 0, m_Float_2 = 0, m_Float_3 = 0, m_Float_4 = 0, m_Float_5 = 0, m_Float_6 = 0;
    tessel::Vec4 m_Vector4_1{0}, m_Vector4_2{0}, m_Vector4_3{0}, m_Vector4_4{0}, m_Vector4_5{0}, m_Vector4_6{0};
    tessel::Color m_Color_1{0, 0, 0, 0}, m_Color_2{0, 0, 0, 0}, m_Color_3{0, 0, 0, 0}, m_Color_4{0, 0, 0, 0},
        m_Color_5{0, 0, 0, 0}, m_Color_6{0, 0, 0, 0};
    std::string m_Int_1_p, m_Int_2_p, m_Int_3_p, m_Int_4_p, m_Int_5_p, m_Int_6_p;
    std::string m_Float_1_p, m_Float_2_p, m_Float_3_p, m_Float_4_p, m_Float_5_p, m_Float_6_p;
    std::string m_Vector4_1_p, m_Vector4_2_p, m_Vector4_3_p, m_Vector4_4_p, m_Vector4_5_p, m_Vector4_6_p;
    std::string m_Color_1_p, m_Color_2_p, m_Color_3_p, m_Color_4_p, m_Color_5_p, m_Color_6_p;
};

void DescribeUIMaterialProperty();
