// Tells the player that the game cannot start, before there is any other screen: a panel "UIBeforeLaunch" of the boot
// scene, whose child "Image" closes the application. Made before the resources are opened, by whoever wants to show it.
#pragma once
#include "engine/core/object.h"

namespace tessel {
class SceneObject;
}

class UIBeforeLaunch {
public:
    UIBeforeLaunch(); // hides the panel
    ~UIBeforeLaunch() { Dispose(); }
    void ShowFatalError();
    void Dispose();

private:
    void OnBtnClose(tessel::SceneObject*);

    tessel::Ref<tessel::SceneObject> m_UIBeforeLaunch, m_Btn;
};
