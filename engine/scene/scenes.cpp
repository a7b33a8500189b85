/*
 * Keeps the list of root objects, from which the loaded objects are reached through their
 * transforms. A load is only queued at first; RunLoads later ends the old roots, copies the
 * objects of the scene's template and hands them to Place. Callbacks may run in the middle of this
 * and change the list or ask for more loads, so the loops work on copies or references. The
 * look-ups walk the same list, parents before children.
 */
#include "engine/scene/scenes.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/scene/descriptions.h"
#include "engine/scene/scene_state.h"
#include "engine/scene/template.h"
#include "engine/scene/time.h"

#include <algorithm>

namespace tessel {

namespace {
std::vector<SceneObject*> s_Roots;
std::string s_ActiveName;

// The using lets RunLoads call Finish from outside the operation.
struct SceneLoad : AsyncOp {
    using AsyncOp::Finish;
    std::string m_Name;
    bool m_Add = false;
};
std::vector<std::shared_ptr<SceneLoad>> s_Loads;
int s_Replaced = 0; // how often a scene has taken the place of all others
} // namespace

const std::vector<SceneObject*>& Scenes::Roots()
{
    return s_Roots;
}
std::string Scenes::GetActiveName()
{
    return s_ActiveName;
}

// Does not look whether the object is in the list already; a second entry would make All give its
// tree twice.
void Scenes::AddRoot(SceneObject* object)
{
    object->m_IsRoot = true;
    s_Roots.push_back(object);
}

// The flag spares the search for objects that are no roots, and makes a second call harmless.
void Scenes::RemoveRoot(SceneObject* object)
{
    if (std::exchange(object->m_IsRoot, false))
        std::erase(s_Roots, object);
}

void Scenes::Place(const std::vector<SceneObject*>& objects)
{
    // Callbacks of one object may end another that is still waiting for its turn. Its reference
    // then turns empty and it is passed over below.
    std::vector<Ref<SceneObject>> placed(objects.begin(), objects.end());
    for (SceneObject* object : objects)
        AddRoot(object);
    for (auto& object : placed)
        if (object)
            object->ApplyStateToTree();
}

// Gives the number of roots when the object is not among them: with three roots, 3.
int Scenes::RootIndex(const SceneObject* object)
{
    return static_cast<int>(std::find(s_Roots.begin(), s_Roots.end(), object) - s_Roots.begin());
}

std::shared_ptr<AsyncOp> Scenes::LoadAsync(const std::string& name, bool add)
{
    auto load = std::make_shared<SceneLoad>();
    load->m_Name = name;
    load->m_Add = add;
    s_Loads.push_back(load);
    return load;
}

void Scenes::RunLoads()
{
    // The queue is taken away first. A load asked for by a callback goes into the new, empty queue
    // and waits for the next call, and does not disturb this loop.
    for (auto& load : std::exchange(s_Loads, {})) {
        Template* scene = s_Source ? s_Source(load->m_Name) : nullptr;
        if (!scene) {
            Log::Error("There is no scene \"" + load->m_Name + "\" among the built-in ones and the open bundles.");
            // Ended even on failure, or whoever waits for the operation would wait forever.
            load->Finish();
            continue;
        }
        if (!load->m_Add) {
            // Goes through a copy, because ending a root takes it out of s_Roots.
            for (SceneObject* root : std::vector(s_Roots))
                if (!root->m_Keep)
                    DestroyNow(root);
            SceneState::s_Reset();
            ++s_Replaced;
        }
        // Noted after this load's own count. If it is 5 here and a callback inside Place runs a
        // replacing load, it is 6 below, and the name of this scene is no longer told.
        const int replaced = s_Replaced;
        s_ActiveName = load->m_Name;
        Time::NoteSceneLoad();
        Place(CopyOutside(scene->Roots()));
        load->Finish();
        if (s_Replaced == replaced) // else a script in it has opened another one, which was told already
            s_OnLoaded(load->m_Name, load->m_Add);
    }
}

// Hidden ones are passed over: a list's hidden template often has the name of its rows.
static SceneObject* FindActive(const SceneObject* from, const std::string& path)
{
    // For "a/b/c" the name is "a" and "b/c" is left for the next level. If the rest is not below
    // the first child of that name, its namesakes are tried too. The child's own switch is enough,
    // since the caller has made sure of the parents.
    const size_t slash = path.find('/');
    const std::string name = path.substr(0, slash);
    for (int i = 0; i < from->GetTransform()->ChildCount(); ++i)
        if (SceneObject* child = from->GetTransform()->Child(i)->GetOwner();
            child->GetActive() && child->GetName() == name)
            if (SceneObject* found = slash == std::string::npos ? child : FindActive(child, path.substr(slash + 1)))
                return found;
    return nullptr;
}

SceneObject* Scenes::Find(const std::string& nameOrPath)
{
    const size_t begin = nameOrPath.starts_with('/') ? 1 : 0;
    const size_t slash = nameOrPath.find('/', begin);
    // Calls itself once at most: with the slash in front, begin is 1 and this branch is skipped.
    if (begin == 0 && slash != std::string::npos)
        if (SceneObject* found = Find('/' + nameOrPath)) // a root goes first
            return found;
    // "/Shop/Buy" has begin 1 and slash 5, which gives the four letters of "Shop". Without a
    // further slash the length is huge and substr stops at the end.
    const std::string first = nameOrPath.substr(begin, slash - begin);
    for (SceneObject* object : begin == 0 ? All() : s_Roots)
        if (object->GetName() == first && object->IsActiveInHierarchy())
            if (SceneObject* found =
                    slash == std::string::npos ? object : FindActive(object, nameOrPath.substr(slash + 1)))
                return found;
    return nullptr;
}

std::vector<SceneObject*> Scenes::All()
{
    std::vector<SceneObject*> all;
    // A lambda cannot name itself, so it is handed to itself as an argument.
    auto collect = [&](auto& self, SceneObject* object) -> void {
        all.push_back(object);
        for (int i = 0; i < object->GetTransform()->ChildCount(); ++i)
            self(self, object->GetTransform()->Child(i)->GetOwner());
    };
    for (SceneObject* root : s_Roots)
        collect(collect, root);
    return all;
}

void Scenes::Clear()
{
    // Asks the list anew each time, since callbacks of ending objects may add roots. The erase
    // keeps the loop moving even if the object is still listed.
    while (!s_Roots.empty()) {
        SceneObject* last = s_Roots.back();
        DestroyNow(last);
        std::erase(s_Roots, last);
    }
    s_Loads.clear();
    s_ActiveName.clear();
}

// Makes the scenes known by name to the type system. The defaults repeat those in the header and
// must be changed together with them.
void DescribeScenes()
{
    Describe<AsyncOp>("AsyncOp").Property("IsDone", &AsyncOp::IsDone).Property("Progress", &AsyncOp::Progress);
    DescribeEvent<const std::string&, bool>("SceneLoadedEvent");
    Describe<Scenes>("Scenes")
        .Static("Load", &Scenes::Load, Defaults(false)) // a ResourceLoader opens a scene with its bundle
        .Static("LoadAsync", &Scenes::LoadAsync, Defaults(false))
        .StaticProperty("ActiveName", &Scenes::GetActiveName)
        .StaticData("OnLoaded", &Scenes::s_OnLoaded)
        .Static("Find", &Scenes::Find)
        .Static("Roots", &Scenes::Roots);
}

} // namespace tessel
