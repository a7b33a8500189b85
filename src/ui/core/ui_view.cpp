/*
 * Finds a template's objects and components by name and turns clicks on them into calls of script
 * functions. OnCreate builds the name table that the lookups read; SetShow builds the click
 * bindings when the view goes from hidden to shown and unbinds them when it is hidden. The free
 * functions at the top stand between Lua and the view: they add hints to failed lookups and accept
 * a view that is destroyed already. DescribeUIView makes this known to templates and scripts.
 */
#include "src/ui/core/ui_view.h"

#include "engine/core/name_hints.h"
#include "engine/lua/lua_state.h"
#include "engine/scene/component_faults.h"
#include "engine/ui/graphic.h"
#include "src/base/log/log_wrapper.h"

using tessel::SceneObject;

namespace {
constexpr const char* kPleaseCheck = "<-  , Please Check!";

// Scripts may ask a view for its object when it is destroyed already; the line for that names the view.
constexpr size_t kMostEndedNames = 256;
std::map<int32_t, std::string> s_EndedNames; // by id

// A view as a script passes it, alive or destroyed. Once the view is gone m_View is null, and m_Id
// still leads OwnObject to the name in s_EndedNames.
struct ViewEvenIfEnded {
    UIView* m_View = nullptr;
    int32_t m_Id = 0;
};

SceneObject* OwnObject(ViewEvenIfEnded self)
{
    if (self.m_View)
        return self.m_View->GetGameObject();
    const auto name = s_EndedNames.find(self.m_Id);
    LogWrapper::LogError(name != s_EndedNames.end() ? name->second : "", "GetGameObject null");
    return nullptr;
}

// A button that only hears clicks looks as if it were listed.
std::string HintAt(const UIView& view, const std::string& name, std::string otherwise)
{
    const std::vector<std::string> listed = view.ObjectNames(); // also what has been destroyed
    const bool isClicked = std::ranges::any_of(view.m_onClickListeners, [&](const auto& entry) {
        return entry.m_gameobject && name == (entry.m_name.empty() ? entry.m_gameobject->GetName() : entry.m_name);
    });
    // Speaks of the wrong list only if the name is missing from the right one; in other cases the
    // caller's hint comes back, which may be empty.
    return isClicked && !std::ranges::count(listed, name) ? " in m_objectList, only in m_onClickListeners" : otherwise;
}

// Scripts may ask whether there is an object: only what looks like a slip is told.
SceneObject* NamedObject(ViewEvenIfEnded self, const std::string& name)
{
    SceneObject* object = self.m_View ? self.m_View->GetGameObject(name) : nullptr;
    // No line without a hint: with "Buy" listed, "Bux" is told and "Guide" passes in silence.
    if (self.m_View && !object)
        if (const std::string hint = HintAt(*self.m_View, name, tessel::DidYouMean(name, self.m_View->ObjectNames()));
            !hint.empty())
            WarnOfFault(*self.m_View, "it lists no object \"" + name + "\"" + hint);
    return object;
}

tessel::Component* NamedComponent(UIView& self, const std::string& type, const std::string& name)
{
    tessel::Component* component = self.GetUIComponent(type, name);
    // An unknown class gets no second line here: for a listed object GetUIComponent has logged it
    // already.
    if (component || !tessel::Type::Find(type))
        return component;
    std::vector<std::string> components;
    if (SceneObject* object = self.GetGameObject(name))
        for (const tessel::Component* each : object->Components())
            components.push_back(tessel::ClassName(typeid(*each)));
    // A found object has at least its transform, so an empty list means that no object was found.
    WarnOfFault(self, components.empty()
                          ? "it lists no object \"" + name + "\"" +
                                HintAt(self, name, tessel::WhatThereIs(name, self.ObjectNames()))
                          : "its \"" + name + "\" has no " + type + tessel::WhatThereIs(type, components));
    return nullptr;
}

// Whether a touch can meet it or something in it. What other components bring later is not known.
bool MayTakeHits(const tessel::Transform& transform)
{
    for (const tessel::Component* component : transform.GetOwner()->Components()) {
        const auto* graphic = dynamic_cast<const tessel::Graphic*>(component);
        // A graphic answers by its own setting. Another component counts as a yes, so that a
        // doubtful case gives no warning; the transform and the click listener are passed over.
        if (graphic ? graphic->GetTakesHits()
                    : component != &transform && !dynamic_cast<const UIEventTriggerListener*>(component))
            return true;
    }
    for (int i = 0; i < transform.ChildCount(); ++i)
        if (MayTakeHits(*transform.Child(i)))
            return true;
    return false;
}

struct TableOrNone {
    tessel::Script m_Table;
};

} // namespace

template <>
inline constexpr tessel::Form tessel::kForm<TableOrNone> = Word("table");
template <>
struct tessel::Pass<TableOrNone> {
    static bool Read(Stack& s, int i, TableOrNone& to)
    {
        return Pass<Script>::Read(s, i, to.m_Table) && (!to.m_Table || to.m_Table->Kind() == ScriptKind::Table);
    }
};

template <>
inline constexpr tessel::Form tessel::kForm<ViewEvenIfEnded> = Word("UIView");
template <>
struct tessel::Pass<ViewEvenIfEnded> {
    static bool Read(Stack& s, int i, ViewEvenIfEnded& to)
    {
        // The id is read apart from the pointer, since it is what remains of a destroyed view; a
        // value with neither is refused.
        to.m_Id = LuaState::IdOf(s, i);
        return Pass<UIView*>::Read(s, i, to.m_View) && (to.m_View || to.m_Id);
    }
};

void UIView::OnCreate()
{
    CreateObjectTable();
    m_object_name = GetOwner()->GetName();
}

void UIView::OnDestroy()
{
    m_ui_input_click_event_listeners.clear();
    m_guide_input_click_event_listeners.reset();
    m_ui_script = nullptr;
    // The map is ordered by id, so the entry with the smallest id makes room, whatever its age.
    if (s_EndedNames.size() >= kMostEndedNames)
        s_EndedNames.erase(s_EndedNames.begin());
    s_EndedNames[Id()] = m_object_name;
}

void UIView::CreateObjectTable()
{
    // Both go together: the component cache is keyed by the same names, which may now lead to
    // other objects.
    m_name_2_gameobjects.clear();
    m_type_2_component_table.clear();
    for (auto& entry : m_objectList) {
        if (!entry.m_gameobject)
            continue;
        const std::string& key = entry.m_name.empty() ? entry.m_gameobject->GetName() : entry.m_name;
        // emplace keeps the first entry of a key: with Buy listed for a button and then for a
        // label, the button stays and the label's entry is logged.
        if (!m_name_2_gameobjects.emplace(key, entry.m_gameobject).second)
            LogWrapper::LogError("CreateObjectTable Contains Same Key ->", key, kPleaseCheck);
    }
}

void UIView::SetShow(bool b_show, const tessel::Script& ui_table)
{
    // Set before SetActive, as that can wake components that call SetShow again; the nested call
    // must find the new state.
    const bool was_shown = std::exchange(m_is_show, b_show);
    if (b_show) {
        SetActive(GetOwner(), true);
        if (was_shown || !m_is_show) // whoever was woken may have hidden it again
            return;
        // Reached only on the way from hidden to shown, so a table passed to a view that is
        // already shown is not taken up.
        if (!m_ui_script && ui_table && ui_table->Kind() == tessel::ScriptKind::Table)
            m_ui_script = ui_table;
        AddUIInputListeners();
    } else if (was_shown || GetOwner()->GetActive()) { // a new view is visible before anybody has shown it
        RemoveUIInputListeners();
        SetActive(GetOwner(), false);
    }
}

void UIView::SetActive(SceneObject* go, bool active)
{
    if (go)
        go->SetActive(active);
}

SceneObject* UIView::GetGameObject() const
{
    if (Alive())
        return GetOwner();
    LogWrapper::LogError(m_object_name, "GetGameObject null");
    return nullptr;
}

SceneObject* UIView::GetGameObject(const std::string& name)
{
    // Also covers a lookup before OnCreate. Once it has entries the table is not rebuilt here, so
    // later changes of m_objectList do not reach it.
    if (m_name_2_gameobjects.empty())
        CreateObjectTable();
    auto found = m_name_2_gameobjects.find(name);
    return found == m_name_2_gameobjects.end() ? nullptr : found->second.Get();
}

std::vector<std::string> UIView::ObjectNames() const
{
    std::vector<std::string> names;
    for (auto& [name, object] : m_name_2_gameobjects)
        names.push_back(name);
    return names;
}

tessel::Component* UIView::GetUIComponent(const std::string& type, const std::string& name)
{
    SceneObject* object = GetGameObject(name);
    if (!object)
        return nullptr;
    if (!tessel::Type::Find(type)) {
        LogWrapper::LogError("UIView.GetUIComponent: there is no component class \"" + type + "\"" +
                             tessel::ComponentHint(type));
        return nullptr;
    }
    // An empty entry is looked up again at each call, so a component that is added later is found.
    auto& cached = m_type_2_component_table[type][name];
    if (!cached)
        cached = object->Get(type);
    return cached.Get();
}

void UIView::LogNoComponent(const std::string& type, const std::string& name)
{
    LogWrapper::LogError("UIView.GetUIComponent ->", type, " ", name, "<- is Null !");
}

void UIView::AddUIInputListeners()
{
    m_ui_input_click_event_listeners.clear();
    for (auto& entry : m_onClickListeners) {
        SceneObject* object = entry.m_gameobject.Get();
        if (!object)
            continue;
        const std::string& key = entry.m_name.empty() ? object->GetName() : entry.m_name;
        // The first entry of a key gets the binding. The context is made before CheckClicks runs,
        // because the check asks it whether its function was found.
        if (m_ui_input_click_event_listeners.contains(key))
            LogWrapper::LogError("[UI] AddUIInputClickListeners Contains Same Key ->", key, kPleaseCheck);
        else
            CheckClicks(key, *object,
                        m_ui_input_click_event_listeners
                            .emplace(key, std::make_unique<InputClickListenerContext>(
                                              m_ui_script, key, object, BeforeClickHook{nullptr, entry.m_playaudio},
                                              entry.m_ani, false))
                            .first->second->HasFunction());
    }
}

// What keeps a click from its function is told with the name of the view.
void UIView::CheckClicks(const std::string& name, SceneObject& object, bool hasFunction) const
{
    if (!m_ui_script)
        return WarnOfFault(*this, "SetShow got no table: a click on \"" + name + "\" calls nothing");
    if (!hasFunction) {
        std::vector<std::string> functions;
        // Collects the names of the table's functions for the hint, so that BuyOnClik is offered
        // where BuyOnClick was wanted.
        m_ui_script->Each([&](const tessel::Value& key, const tessel::Value& value) {
            if (value.Kind() == tessel::ValueKind::Function)
                functions.push_back(key.To<std::string>());
        });
        WarnOfFault(*this, "its table has no function \"" + name + "OnClick\"" +
                               tessel::DidYouMean(name + "OnClick", functions));
    }
    if (!MayTakeHits(*object.GetTransform()))
        WarnOfFault(*this, "\"" + name + "\" takes no clicks: it has no Image or other graphic that takes hits");
    // Goes up to the nearest canvas and judges that one alone; an object under no canvas gets no
    // line.
    for (const tessel::Transform* at = object.GetTransform(); at; at = at->GetParent())
        if (const SceneObject& canvas = *at->GetOwner(); canvas.Get<tessel::Canvas>()) {
            if (!canvas.Get<tessel::Raycaster>())
                WarnOfFault(*this, "\"" + name + "\" takes no clicks: its canvas \"" + canvas.GetName() +
                                       "\" needs a Raycaster");
            return;
        }
}

void UIView::RemoveUIInputListeners()
{
    // Only unbinds. The contexts stay in their maps: the view's own until the next
    // AddUIInputListeners, a guide's until RemoveGuideClick, and both at the latest until
    // OnDestroy.
    for (auto& [name, binding] : m_ui_input_click_event_listeners)
        binding->RemoveListener();
    if (m_guide_input_click_event_listeners)
        for (auto& [id, binding] : *m_guide_input_click_event_listeners)
            binding->RemoveListener();
}

void UIView::AddGuideClick(SceneObject* go, const tessel::Script& ui)
{
    if (!go)
        return;
    auto& listeners = m_guide_input_click_event_listeners;
    if (!listeners)
        listeners.emplace();
    // Told, yet added all the same: the multimap holds several contexts for one object, and the
    // newest runs first.
    if (listeners->contains(go->Id()))
        LogWrapper::LogError("[UI] AddGuideClick Contains Same Key ->", go, kPleaseCheck);
    listeners->emplace(go->Id(), std::make_unique<InputClickListenerContext>(
                                     ui, go->GetName(), go, BeforeClickHook{.m_isGuide = true}, false, true));
}

void UIView::RemoveGuideClick(SceneObject* go)
{
    auto& listeners = m_guide_input_click_event_listeners;
    // erase drops all guide contexts of the object at once. Nothing is told if no guide click was
    // ever added to this view.
    if (go && listeners && listeners->erase(go->Id()) == 0)
        LogWrapper::LogError("[UI] RemoveGuideClick does not Contains Key ->", go, kPleaseCheck);
}

// The strings are the keys that templates use and the names that scripts call, so changing one
// breaks whoever uses it.
void DescribeUIView()
{
    tessel::Describe<RegisterObjectOnView>("RegisterObjectOnView")
        .Data("m_name", &RegisterObjectOnView::m_name)
        .Data("m_gameobject", &RegisterObjectOnView::m_gameobject);
    tessel::Describe<RegisterObjectClickOnView>("RegisterObjectClickOnView")
        .Data("m_name", &RegisterObjectClickOnView::m_name)
        .Data("m_gameobject", &RegisterObjectClickOnView::m_gameobject)
        .Data("m_playaudio", &RegisterObjectClickOnView::m_playaudio)
        .Data("m_ani", &RegisterObjectClickOnView::m_ani);
    // GetGameObject is a Static that takes the view as its first argument, so that ViewEvenIfEnded
    // can read it after the view's end.
    tessel::Describe<UIView, tessel::Component>("UIView")
        .Data("m_objectList", &UIView::m_objectList) // what GetGameObject and GetUIComponent find
        .Data("m_onClickListeners", &UIView::m_onClickListeners)
        .Method("SetShow", &UIView::SetShow, tessel::Defaults(nullptr))
        .Static("SetActive", &UIView::SetActive)
        .Static("GetGameObject", OwnObject)
        .Static("GetGameObject", NamedObject)
        .Method("GetUIComponent", NamedComponent)
        // `<name>OnClick` of that table runs before the view's own, until it is removed or the view is hidden.
        .Method(
            "AddGuideClick",
            +[](UIView& self, SceneObject* go, const TableOrNone& ui) { self.AddGuideClick(go, ui.m_Table); })
        .Method("RemoveGuideClick", &UIView::RemoveGuideClick);
}
