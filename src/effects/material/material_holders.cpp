/*
 * Lays named textures over a renderer's property block by reading the block, changing it and
 * writing it back, and describes the two holder components by name.
 */
#include "src/effects/material/material_holders.h"

void MaterialPropertyBlockController::SetPropertyBlock()
{
    if (!currentRender || textureNames.size() != textures.size())
        return;
    // Starts from the present block, so values that others have put there survive the write at the
    // end.
    tessel::PropertyBlock block = currentRender->Properties();
    // Name and texture pair up by index. A missing texture or a blank name skips its pair, and the
    // block keeps what it had.
    for (size_t i = 0; i < textures.size(); ++i)
        if (textures[i] && textureNames[i].find_first_not_of(" \t\n\v\f\r") != std::string::npos)
            block.Set(textureNames[i], textures[i]);
    currentRender->SetProperties(block);
}

void DescribeMaterialHolders()
{
    using C = MaterialPropertyBlockController;
    tessel::Describe<C, tessel::Component>("MaterialPropertyBlockController")
        .Data("currentRender", &C::currentRender)
        .Data("textureNames", &C::textureNames)
        .Data("textures", &C::textures)
        .Method("SetPropertyBlock", &C::SetPropertyBlock);
    tessel::Describe<MaterialRef, tessel::Component>("MaterialRef").Data("mat", &MaterialRef::mat);
}
