// A slot of a template that is filled at run time, with an object loaded by name or with a copy of one that the
// template holds. The child is stretched over the slot and gets its layer; the slot releases what was put in.
#pragma once
#include "engine/scene/scene_object.h"
#include "src/resource/res_request.h"

class UISelectObjectPath : public tessel::Component {
public:
    enum class SelectType : int32_t { selectByPath, selectByObject };
    enum class SelectFrom : int32_t { selectFromAsset, selectFromAB };
    enum class LoadToType : int32_t { self };

    std::string m_ObjectName;
    tessel::Ref<tessel::Object> selectObj;
    SelectType selectType = SelectType::selectByPath;
    bool m_auto_load = false; // when first enabled

    // What the authoring tools leave in templates.
    std::string objectCDPath, objectGUID;
    bool canLoadForScene = false, autoContact = true;
    SelectFrom selectFrom = SelectFrom::selectFromAsset;
    LoadToType loadToType = LoadToType::self;

    void SetObjectName(std::string name) { m_ObjectName = std::move(name); }
    // Answers the new child, as CallAfterLoad does, or none with an error line. `name` is not read.
    tessel::SceneObject* SpawnOneObject(const std::string& name);
    tessel::SceneObject* CallAfterLoad(const std::string& name, const ResRequestPtr& luaReq); // takes the handle over
    virtual void Clear();
    virtual void OnDestruct() {}

    static std::string GetABNameBySelectPath(const std::string& selectPath);   // "ui/shop_prefab" gives "shop.prefab"
    static std::string GetABCDPathBySelectPath(const std::string& selectPath); // and "ui"

    void OnEnable() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override; // it owns its copies of what is in
    void OnDestroy() override { Clear(); }

private:
    tessel::SceneObject* Load();
    tessel::SceneObject* CopySelectObj();
    tessel::SceneObject* Attach(tessel::Ref<tessel::SceneObject> child);
    std::string Path() const;

    std::vector<tessel::Ref<tessel::SceneObject>> spawnGoList;
    std::vector<ResRequestPtr> luaSpawnGoList;
    bool m_has_loaded = false;
    int m_Clears = 0;
};

void DescribeSelectObjectPath();
