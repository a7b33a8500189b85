/*
 * Copies the filled slots of a component into a material: a slot is a value and, in the field of
 * the same name with _p, the shader property it goes to. UIMesh and UIRawImage call the update
 * before canvas renders, so a changed slot reaches the material with the next one. Nothing is
 * remembered between calls, and a property whose slot loses its name keeps the value written last.
 */
#include "src/ui/widgets/graphics/ui_material_property.h"

void UIMaterialProperty::UpdateMaterialProperty(tessel::Material* mat) const
{
    // Generic, so that integers, floats, colours and vectors each reach Set with their own type.
    // The check for a missing material sits here, once for all slots.
    const auto write = [&](const std::string& name, const auto& value) {
        if (mat && !name.empty())
            mat->Set(name, value);
    };
    // The order counts when slots share a name, as the last write stays: with m_Float_1 = 1 and
    // m_Float_6 = 6 both going to _Glow, the material ends with 6.
    write(m_Int_1_p, m_Int_1);
    write(m_Int_2_p, m_Int_2);
    write(m_Int_3_p, m_Int_3);
    write(m_Int_4_p, m_Int_4);
    write(m_Int_5_p, m_Int_5);
    write(m_Int_6_p, m_Int_6);
    write(m_Float_1_p, m_Float_1);
    write(m_Float_2_p, m_Float_2);
    write(m_Float_3_p, m_Float_3);
    write(m_Float_4_p, m_Float_4);
    write(m_Float_5_p, m_Float_5);
    write(m_Float_6_p, m_Float_6);
    // Colours come after the numbers and before the vectors, so a vector wins over a colour of the
    // same name.
    write(m_Color_1_p, m_Color_1);
    write(m_Color_2_p, m_Color_2);
    write(m_Color_3_p, m_Color_3);
    write(m_Color_4_p, m_Color_4);
    write(m_Color_5_p, m_Color_5);
    write(m_Color_6_p, m_Color_6);
    write(m_Vector4_1_p, m_Vector4_1);
    write(m_Vector4_2_p, m_Vector4_2);
    write(m_Vector4_3_p, m_Vector4_3);
    write(m_Vector4_4_p, m_Vector4_4);
    write(m_Vector4_5_p, m_Vector4_5);
    write(m_Vector4_6_p, m_Vector4_6);
}

void DescribeUIMaterialProperty()
{
    using P = UIMaterialProperty;
    // Templates use the field names as keys. A name without its value still writes the default:
    // m_Color_2_p alone sets its property to 0, 0, 0, 0. A new slot needs its two fields, a write
    // above and two entries here. The order of the entries has no part in which write wins.
    tessel::Describe<P, tessel::Component>("UIMaterialProperty")
        .Data("m_Int_1", &P::m_Int_1)
        .Data("m_Int_2", &P::m_Int_2)
        .Data("m_Int_3", &P::m_Int_3)
        .Data("m_Int_4", &P::m_Int_4)
        .Data("m_Int_5", &P::m_Int_5)
        .Data("m_Int_6", &P::m_Int_6)
        .Data("m_Float_1", &P::m_Float_1)
        .Data("m_Float_2", &P::m_Float_2)
        .Data("m_Float_3", &P::m_Float_3)
        .Data("m_Float_4", &P::m_Float_4)
        .Data("m_Float_5", &P::m_Float_5)
        .Data("m_Float_6", &P::m_Float_6)
        .Data("m_Vector4_1", &P::m_Vector4_1)
        .Data("m_Vector4_2", &P::m_Vector4_2)
        .Data("m_Vector4_3", &P::m_Vector4_3)
        .Data("m_Vector4_4", &P::m_Vector4_4)
        .Data("m_Vector4_5", &P::m_Vector4_5)
        .Data("m_Vector4_6", &P::m_Vector4_6)
        .Data("m_Color_1", &P::m_Color_1)
        .Data("m_Color_2", &P::m_Color_2)
        .Data("m_Color_3", &P::m_Color_3)
        .Data("m_Color_4", &P::m_Color_4)
        .Data("m_Color_5", &P::m_Color_5)
        .Data("m_Color_6", &P::m_Color_6)
        .Data("m_Int_1_p", &P::m_Int_1_p)
        .Data("m_Int_2_p", &P::m_Int_2_p)
        .Data("m_Int_3_p", &P::m_Int_3_p)
        .Data("m_Int_4_p", &P::m_Int_4_p)
        .Data("m_Int_5_p", &P::m_Int_5_p)
        .Data("m_Int_6_p", &P::m_Int_6_p)
        .Data("m_Float_1_p", &P::m_Float_1_p)
        .Data("m_Float_2_p", &P::m_Float_2_p)
        .Data("m_Float_3_p", &P::m_Float_3_p)
        .Data("m_Float_4_p", &P::m_Float_4_p)
        .Data("m_Float_5_p", &P::m_Float_5_p)
        .Data("m_Float_6_p", &P::m_Float_6_p)
        .Data("m_Vector4_1_p", &P::m_Vector4_1_p)
        .Data("m_Vector4_2_p", &P::m_Vector4_2_p)
        .Data("m_Vector4_3_p", &P::m_Vector4_3_p)
        .Data("m_Vector4_4_p", &P::m_Vector4_4_p)
        .Data("m_Vector4_5_p", &P::m_Vector4_5_p)
        .Data("m_Vector4_6_p", &P::m_Vector4_6_p)
        .Data("m_Color_1_p", &P::m_Color_1_p)
        .Data("m_Color_2_p", &P::m_Color_2_p)
        .Data("m_Color_3_p", &P::m_Color_3_p)
        .Data("m_Color_4_p", &P::m_Color_4_p)
        .Data("m_Color_5_p", &P::m_Color_5_p)
        .Data("m_Color_6_p", &P::m_Color_6_p);
}
