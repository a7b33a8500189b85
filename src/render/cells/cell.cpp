/*
 * Switches a cell from one look to another. SetState records the new index, makes it the sorting
 * order of the root, and then goes through the lists of meshes, materials and scene objects. A
 * list without an entry for the new state leaves what is shown as it is.
 */
#include "src/render/cells/cell.h"

using namespace tessel;

namespace {

// Null for an index outside the list as well as for an empty entry, so callers have one check for
// both.
template <class T>
T* At(const std::vector<Ref<T>>& list, int index)
{
    return index >= 0 && index < std::ssize(list) ? list[index].Get() : nullptr;
}

} // namespace

void Cell::SetState(int index)
{
    if (index < 0 || index >= kStates || index == m_CurentIndex)
        return;
    // Stored before any object is switched, so scripts that run below already find the new state.
    const int previous = std::exchange(m_CurentIndex, index);
    if (m_Root)
        m_Root->SetSortingOrder(index);
    for (const MeshReplace& replace : m_MeshReplace)
        if (Mesh* mesh = At(replace.m_Mesh, index); mesh && replace.m_Filter)
            replace.m_Filter->SetMesh(mesh);
    for (const MaterialReplace& replace : m_MaterialReplace)
        if (Material* material = At(replace.m_Materials, index); material && replace.m_Render)
            replace.m_Render->SetSharedMaterial(material);
    // A copy: switching an object runs its scripts, which may change or end this cell.
    for (const SceneObjectReplace& replace : std::vector(m_SceneObjectReplace)) {
        const int states = static_cast<int>(replace.m_SceneObjects.size());
        if (index >= states)
            continue;
        // With three objects, going from state 1 to 5 leaves object 1 on. From 5 to 2, the
        // previous state is beyond the list, so 0 and 1 both go off before 2 comes on.
        for (int state = 0; state < states; ++state) // beyond the list, the state had kept an earlier one's object
            if (state == previous || (previous >= states && state != index))
                if (SceneObject* shown = At(replace.m_SceneObjects, state))
                    shown->SetActive(false);
        // Comes after the switching off, so an object listed for both states ends up active.
        if (SceneObject* next = At(replace.m_SceneObjects, index))
            next->SetActive(true);
    }
}

void DescribeCell()
{
    Describe<Cell::MeshReplace>("Cell.MeshReplace")
        .Data("m_Filter", &Cell::MeshReplace::m_Filter)
        .Data("m_Mesh", &Cell::MeshReplace::m_Mesh);
    Describe<Cell::MaterialReplace>("Cell.MaterialReplace")
        .Data("m_Render", &Cell::MaterialReplace::m_Render)
        .Data("m_Materials", &Cell::MaterialReplace::m_Materials);
    Describe<Cell::SceneObjectReplace>("Cell.SceneObjectReplace")
        .Data("m_SceneObjects", &Cell::SceneObjectReplace::m_SceneObjects);
    Describe<Cell, Component>("Cell")
        .Data("m_MeshReplace", &Cell::m_MeshReplace)
        .Data("m_MaterialReplace", &Cell::m_MaterialReplace)
        .Data("m_SceneObjectReplace", &Cell::m_SceneObjectReplace)
        .Data("m_Root", &Cell::m_Root)
        .Data("m_CurentIndex", &Cell::m_CurentIndex)
        .Method("SetState", &Cell::SetState);
}
