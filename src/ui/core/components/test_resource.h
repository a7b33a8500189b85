// The resource test scene: shows templates that were loaded in each of the possible ways, and closes them on any key.
#pragma once
#include "engine/scene/scene_object.h"
#include "src/resource/res_request.h"

class TestResource : public tessel::Component {
public:
    void OnStart() override;
    void OnFrame() override;
    void OnQuit() override;

private:
    tessel::Routine Load(std::string name, bool isAsync, bool isIntoOwnRequest);
    tessel::Routine LoadByHelper(std::string shownAs);
    void Show(const std::string& name, tessel::SceneObject* object);
    void Close();

    bool m_Ready = false;
    tessel::Ref<tessel::Transform> m_UIRoot;
    std::map<std::string, tessel::Ref<tessel::SceneObject>> m_UIs;
    std::map<std::string, ResRequestPtr> m_UIReses; // of those that the resource manager gave
};

void DescribeTestResource();
