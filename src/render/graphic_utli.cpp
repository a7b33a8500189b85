/*
 * Looks a shader up by its name and logs the wanted name when the engine finds none.
 */
#include "src/render/graphic_utli.h"

#include "src/base/log/log_wrapper.h"

tessel::Shader* GraphicUtli::Find(const std::string& shaderName)
{
    tessel::Shader* shader = tessel::Shader::Find(shaderName);
    if (!shader)
        LogWrapper::LogError("[GraphicUtli] Load null shader ,try shader.find " + shaderName);
    return shader;
}
