/*
 * Gives two render calls simple bodies: SetGraphicLevel is only noted, and Find logs an error and
 * returns null for every name.
 */
#include "src/base/log_wrapper.h"
#include "src/base/stand_in.h"
#include "src/render/graphic_utli.h"
#include "src/render/lod_manager.h"

void LODManager::SetGraphicLevel() { StandIn::Note("LODManager.SetGraphicLevel"); }
tessel::Asset* GraphicUtli::Find(const std::string& shaderName)
{
    LogWrapper::LogError("[GraphicUtli] Load null shader ,try shader.find " + shaderName);
    return nullptr;
}
