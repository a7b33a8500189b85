// Every UI template carries a view: it knows the template's objects by name, and binds the clicks on them to functions
// of the view's script table while it is shown.
#pragma once
#include "src/ui/core/input/input_click_listener_context.h"

#include <map>

struct RegisterObjectOnView {
    std::string m_name; // empty: the object's own
    tessel::Ref<tessel::SceneObject> m_gameobject;
};

struct RegisterObjectClickOnView {
    std::string m_name; // the function is called that + "OnClick"; empty: the object's own
    tessel::Ref<tessel::SceneObject> m_gameobject;
    bool m_playaudio = true; // the click sound
    bool m_ani = true;       // shrinks while it is pressed
};

class UIView : public tessel::Component {
public:
    std::vector<RegisterObjectOnView> m_objectList;
    std::vector<RegisterObjectClickOnView> m_onClickListeners;

    // The first table that is passed serves the view for its whole life.
    void SetShow(bool b_show, const tessel::Script& ui_table = nullptr);
    static void SetActive(tessel::SceneObject* go, bool active);

    tessel::SceneObject* GetGameObject() const;
    tessel::SceneObject* GetGameObject(const std::string& name); // none when it is not registered
    std::vector<std::string> ObjectNames() const;
    tessel::Component* GetUIComponent(const std::string& type, const std::string& name);
    template <class T>
    T* GetUIComponent(const std::string& name)
    {
        const std::string type = tessel::ClassName(typeid(T));
        T* component = dynamic_cast<T*>(GetUIComponent(type, name));
        if (!component)
            LogNoComponent(type, name);
        return component;
    }

    // A function of the guide that runs before the view's own, until it is removed or the view is hidden.
    void AddGuideClick(tessel::SceneObject* go, const tessel::Script& ui);
    void RemoveGuideClick(tessel::SceneObject* go);

    void OnCreate() override;
    void OnDestroy() override;

private:
    using Binding = std::unique_ptr<InputClickListenerContext>;
    void CreateObjectTable();
    void AddUIInputListeners();
    void CheckClicks(const std::string& name, tessel::SceneObject& object, bool hasFunction) const;
    void RemoveUIInputListeners();
    static void LogNoComponent(const std::string& type, const std::string& name);

    std::map<std::string, tessel::Ref<tessel::SceneObject>> m_name_2_gameobjects;
    std::map<std::string, std::map<std::string, tessel::Ref<tessel::Component>>> m_type_2_component_table;
    std::map<std::string, Binding> m_ui_input_click_event_listeners;
    std::optional<std::multimap<int32_t, Binding>>
        m_guide_input_click_event_listeners; // by object id; once one was added
    std::string m_object_name;
    tessel::Script m_ui_script;
    bool m_is_show = false;
};

void DescribeUIView();
