// Feeds a material with a fog centre and a point light, every frame: each is an object's position with its local
// scale's x as the radius, and a colour.
#pragma once
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"

class chuancanshu : public tessel::Component {
public:
    void OnFrame() override;

    tessel::Ref<tessel::SceneObject> FogTarget; // nothing is written without it
    std::string FogName = "_FogCenter", FogColorName = "_FogColor";
    tessel::Color FogColor = tessel::Color::Clear();
    tessel::Ref<tessel::SceneObject> PointLightTarget01; // without it only the fog is
    std::string PointLightName01 = "_PointLight01", PointLightColorName01 = "_PointLightColor01";
    tessel::Color PointLightColor01 = tessel::Color::Clear();
    tessel::Ref<tessel::Material> mat;
    tessel::Vec4 fogPoint{0}, pointLightPos01{0}; // as last written
};

void DescribeChuancanshu();
