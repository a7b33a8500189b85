/*
 * Fills a slot with children and keeps the records needed to release them. SpawnOneObject and
 * CallAfterLoad get a child from a load, a copy or a request handed in, list it, and leave it to
 * Attach to place it under the slot. Clear empties both lists and counts its calls, which lets a
 * spawn notice that it was cleared midway. OnEnable makes at most one automatic spawn, and
 * OnCloned gives a copied slot records of its own.
 */
#include "src/ui/widgets/ui_select_object_path.h"

#include "engine/scene/template.h"
#include "src/base/game_tool.h"
#include "src/base/log/log_wrapper.h"
#include "src/ui/core/hierarchy_path.h"
#include "src/ui/core/ui_helper.h"

using tessel::SceneObject;

namespace {
constexpr int kDeepestSlot = 8; // screens nest two or three
}

SceneObject* UISelectObjectPath::SpawnOneObject(const std::string&)
{
    // Taken before the load, during which a script may call Clear. That call cannot see the new
    // child, which is not listed yet, so a changed count means that it has to be destroyed here.
    const int clears = m_Clears;
    SceneObject* child = nullptr;
    if (selectType == SelectType::selectByPath)
        child = Load();
    else if (selectType == SelectType::selectByObject && !selectObj)
        LogWrapper::LogError("[UISlectObjectPath] SpawnOneObject == null 1");
    else if (selectType == SelectType::selectByObject)
        child = CopySelectObj();
    if (m_Clears != clears) { // by a script that has run in the child
        UIHelper::DestroyGameObject(child);
        return nullptr;
    }
    // Listed before Attach, because Attach calls Clear when the slot is no longer alive, and Clear
    // ends only what is listed.
    if (child)
        spawnGoList.emplace_back(child);
    return Attach(child);
}

SceneObject* UISelectObjectPath::CallAfterLoad(const std::string&, const ResRequestPtr& luaReq)
{
    SceneObject* child = nullptr;
    if (selectType == SelectType::selectByObject) {
        child = CopySelectObj();
        if (child)
            spawnGoList.emplace_back(child); // no handle ends this one
    } else if (selectType == SelectType::selectByPath) {
        const std::string what = m_ObjectName + " this object can't add!-->" + Path();
        // A null request logs two lines, this one and the one for the missing child.
        if (!luaReq)
            LogWrapper::LogError("the ResRequest is Error:" + what);
        child = luaReq ? luaReq->ObjAs<SceneObject>() : nullptr;
        if (!child)
            LogWrapper::LogError("the m_ObjectName is Error:" + what);
    }
    // A request that comes along with a copy is kept too: Clear then destroys the copy and
    // disposes of the request.
    if (child && luaReq)
        luaSpawnGoList.push_back(luaReq);
    return Attach(child);
}

void UISelectObjectPath::Clear()
{
    ++m_Clears;
    // The lists are emptied before anything is released, so a nested Clear finds nothing to
    // release twice.
    const auto own = std::exchange(spawnGoList, {});
    for (auto child = own.rbegin(); child != own.rend(); ++child)
        if (*child)
            UIHelper::DestroyGameObject(child->Get());
    for (const ResRequestPtr& request : std::exchange(luaSpawnGoList, {}))
        request->Dispose();
}

std::string UISelectObjectPath::GetABNameBySelectPath(const std::string& selectPath)
{
    LogWrapper::LogDebug("GetABNameBySelectPath begin selectPath=" + selectPath);
    // Without a slash rfind gives npos, and npos + 1 wraps to 0: the whole string is the name.
    std::string name = selectPath.substr(selectPath.rfind('/') + 1);
    LogWrapper::LogDebug("GetABNameBySelectPath nameWithExtension=" + name);
    // Only the last underscore turns into a dot, so "shop_main_prefab" gives "shop_main.prefab".
    if (const size_t last = name.rfind('_'); last != std::string::npos)
        name[last] = '.';
    LogWrapper::LogDebug("GetABNameBySelectPath return rePath=" + name);
    return name;
}

std::string UISelectObjectPath::GetABCDPathBySelectPath(const std::string& selectPath)
{
    const size_t last = selectPath.rfind('/');
    return last == std::string::npos ? "" : selectPath.substr(0, last);
}

void UISelectObjectPath::OnEnable()
{
    static int s_Depth = 0; // slots fill their own slots inside this call
    // Set before the spawn and left set if it fails, so a slot does not fill itself again when it
    // is enabled again. Without m_auto_load the flag stays untouched.
    if (!m_auto_load || std::exchange(m_has_loaded, true))
        return;
    // The outermost slot runs at depth 0, so eight nested slots fill and the ninth is refused.
    if (s_Depth >= kDeepestSlot)
        return LogWrapper::LogError("UISelectObjectPath: the slot is filled with itself without end: " + Path());
    ++s_Depth;
    SpawnOneObject(m_ObjectName);
    --s_Depth;
}

void UISelectObjectPath::OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const
{
    auto& twin = static_cast<UISelectObjectPath&>(copy);
    // Finds the copy of a child by the id of the original; a child that is gone or was not copied
    // along gives null and gets no record.
    const auto copyOf = [&](const SceneObject* child) {
        const auto found = child ? copies.find(child->Id()) : copies.end();
        return found != copies.end() ? dynamic_cast<SceneObject*>(found->second) : nullptr;
    };
    for (const auto& child : spawnGoList)
        if (SceneObject* own = copyOf(child.Get()))
            twin.spawnGoList.emplace_back(own);
    // The copy needs a request of its own, since Clear on this slot disposes of the one here while
    // the copied child lives on.
    for (const ResRequestPtr& request : luaSpawnGoList)
        if (SceneObject* own = copyOf(request->ObjAs<SceneObject>()))
            twin.luaSpawnGoList.push_back(UIHelper::HandleForCopy(*request, *own));
    // A copy that received no content counts as not loaded, so with m_auto_load it fills itself
    // when enabled, even if this slot was filled and then cleared.
    twin.m_has_loaded = m_has_loaded && !(twin.spawnGoList.empty() && twin.luaSpawnGoList.empty());
}

SceneObject* UISelectObjectPath::Load()
{
    if (m_ObjectName.empty()) {
        LogWrapper::LogError("object name is empty!" + Path());
        return nullptr;
    }
    SceneObject* loaded = UIHelper::GetGameObject(m_ObjectName);
    if (!loaded)
        LogWrapper::LogError("the m_ObjectName is Error:" + m_ObjectName + " this object can't instance to add!-->" +
                             Path());
    return loaded;
}

SceneObject* UISelectObjectPath::CopySelectObj()
{
    // selectObj may be a scene object or a template, whose root is then cloned; with neither the
    // result is null.
    const auto* source = dynamic_cast<SceneObject*>(selectObj.Get());
    if (auto* loaded = dynamic_cast<tessel::Template*>(selectObj.Get())) // what a template's "asset" names
        source = loaded->Root();
    return source ? tessel::Clone(*source) : nullptr;
}

// The child is held by a Ref, so that the answer is null and not a dangling pointer if its scripts
// destroy it in SetActive.
SceneObject* UISelectObjectPath::Attach(tessel::Ref<SceneObject> child)
{
    if (!Alive()) { // the load has run a script that opened another scene
        Clear();
        return nullptr;
    }
    if (!child)
        return nullptr;
    tessel::Transform* place = child->GetTransform();
    place->SetParent(GetTransform(), false);
    place->SetLocalPosition(tessel::Vec3(0));
    place->SetLocalEuler(tessel::Vec3(0));
    place->SetLocalScale(tessel::Vec3(1));
    if (auto* rect = dynamic_cast<tessel::UiTransform*>(place))
        UIHelper::SetRectTransformToFillFullScreen(rect);
    GameTool::SetLayer(child.Get(), GetOwner()->GetLayer());
    child->SetActive(true); // last: its scripts may end it
    return child.Get();
}

std::string UISelectObjectPath::Path() const
{
    std::string path = HierarchyPath(*GetTransform());
    std::erase(path, '"');
    return path;
}

void DescribeSelectObjectPath()
{
    using S = UISelectObjectPath;
    // Templates may store the number instead of the name, 1 for selectByObject, so the values must
    // not be reordered.
    tessel::Describe<S::SelectType>("UISelectObjectPath.SelectType")
        .Constant("selectByPath", S::SelectType::selectByPath)
        .Constant("selectByObject", S::SelectType::selectByObject);
    tessel::Describe<S::SelectFrom>("UISelectObjectPath.SelectFrom")
        .Constant("selectFromAsset", S::SelectFrom::selectFromAsset)
        .Constant("selectFromAB", S::SelectFrom::selectFromAB);
    tessel::Describe<S::LoadToType>("UISelectObjectPath.LoadToType").Constant("self", S::LoadToType::self);
    // The Data names are the keys in templates and the Method names are what scripts call;
    // renaming one breaks its users.
    tessel::Describe<S, tessel::Component>("UISelectObjectPath")
        .Data("m_ObjectName", &S::m_ObjectName)
        .Data("objectCDPath", &S::objectCDPath)
        .Data("objectGUID", &S::objectGUID)
        .Data("selectObj", &S::selectObj)
        .Data("canLoadForScene", &S::canLoadForScene)
        .Data("selectType", &S::selectType)
        .Data("selectFrom", &S::selectFrom)
        .Data("loadToType", &S::loadToType)
        .Data("autoContact", &S::autoContact)
        .Data("m_auto_load", &S::m_auto_load)
        .Method("SetObjectName", &S::SetObjectName)
        .Method("SpawnOneObject", &S::SpawnOneObject)
        .Method("CallAfterLoad", &S::CallAfterLoad)
        .Method("Clear", &S::Clear);
}
