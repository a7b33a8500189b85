// The open panels of the runtime's scripts, by name. A closed one goes at the end of the frame. Main thread only.
#pragma once
#include "engine/scene/scene_object.h"

#include <functional>
#include <map>

enum class SDK_STATUS { Success, Unknown, AssetNotExists, PanelAlreadyExists };

class PanelManager {
public:
    static void Init(); // forgets them
    static void DestroyAll();

    // The answer may come inside the call or frames later.
    static void CreatePanel(const std::string& name, std::function<void(SDK_STATUS)> onResult,
                            const std::string& bundleName);
    static tessel::SceneObject* GetPanel(const std::string& name);
    static void ClosePanel(const std::string& name);
    static void Forget(const tessel::SceneObject* panel); // its name is free

private:
    static SDK_STATUS Keep(const std::string& name, tessel::SceneObject* instance);

    inline static std::map<std::string, tessel::Ref<tessel::SceneObject>> _panelDict;
};
