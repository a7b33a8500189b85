// The templates and assets of a bundle, { "a.prefab": {…}, "a.mesh": {…} }, in a client with the content of the
// demonstration: loaded, shown for some frames under a finger, switched off and on, and destroyed. The class tables say
// which components and fields there are, so a new class is tried without a line here.
#include "engine/assets/bundle.h"
#include "engine/assets/data_asset.h"
#include "engine/data/json.h"
#include "engine/render/render_log.h"
#include "engine/scene/engine.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/testing/pointer_player.h"
#include "src/boot/register.h"
#include "src/luahost/script_manager.h"
#include "src/resource/resource_manager.h"
#include "tests/fixtures/fuzzing.h"
#include "tests/fixtures/game_folder.h"
#include "tests/fixtures/launch_sources.h"
#include "tools/pack/asset_source.h"

#include <filesystem>

using namespace tessel;

namespace {

// StartClient looks up the child Canvas by name to fill s_Canvas, so that name has to stay the
// same in both places.
constexpr const char* kStage =
    R"({ "name": "Boot", "components": [ { "type": "TaskManager" }, { "type": "EventSystem" } ],
  "children": [ { "name": "Hidden" },
    { "name": "Main", "tag": "MainCamera", "transform": { "LocalPosition": [0, 1, -10] }, "components": [ { "type": "Camera" } ] },
    { "name": "Canvas", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ] } ] })";

// What stands beside a component, of which many need one or the other.
const std::vector<const char*> kSurroundings{
    R"({ "rect": { "SizeDelta": [200, 100] }, "components": [], "children": [ { "name": "Part", "rect": {},
         "components": [ { "type": "Image" } ] } ] })",
    R"({ "rect": { "SizeDelta": [200, 100] }, "components": [ { "type": "Text", "Text": "two words" } ],
         "children": [ { "name": "Part", "rect": {} } ] })",
    R"({ "components": [ { "type": "Camera" }, { "type": "Light" } ], "children": [ { "name": "Part" } ] })",
    R"({ "components": [ { "type": "MeshFilter", "Mesh": { "asset": "yard_stone.mesh" } },
         { "type": "MeshRenderer", "SharedMaterials": [ { "asset": "yard_stone.mat" } ] } ],
         "children": [ { "name": "Part" } ] })"};

// EffectSeed adds the profile under the same name, my.asset. As there is no children list here,
// parts that a setting refers to are not added to this root.
constexpr const char* kCameraWithEffects =
    R"({ "components": [ { "type": "Camera" }, { "type": "PostProcessing", "profile": { "asset": "my.asset" } } ] })";

// By class; every other asset is a described data asset.
const std::map<std::string, std::string> kSuffixes{
    {"Material", ".mat"}, {"Shader", ".shader"},         {"Mesh", ".mesh"},       {"Clip", ".anim"},
    {"Font", ".font"},    {"Controller", ".controller"}, {"Sprite", ".sprite"},   {"SpriteAtlas", ".spriteatlas"},
    {"Texture", ".png"},  {"SkeletonData", ".skeleton"}, {"AudioClip", ".sound"}, {"MovieClip", ".movie"}};

// Filled once by StartClient, which also packs it into a bundle that stays open, so AssetOf can
// answer with a bare file name from here.
std::vector<SourceFile> s_Stock; // assets of content/, by file name
std::vector<const Type*> s_Components;
Transform* s_Canvas;

std::string SuffixOf(const std::string& name)
{
    return std::filesystem::path(name).extension();
}

bool IsTried(const Type* type) // the boot component would start a second client
{
    return type->m_Make && type->IsA(TypeOf<Component>()) && type->Name() != "GameMain";
}

// Writes values of the form that a field takes, and adds the objects and assets that they refer to.
class TemplateMutator : public Fuzzing::JsonMutator {
public:
    using JsonMutator::JsonMutator;

    // Describing the component may gather parts and assets in m_Parts and m_Assets, so
    // AddWhatIsNeeded has to come last. At that moment my.prefab is the only entry and therefore
    // the root that gets the parts.
    std::string Seed(const Type& type, const char* surroundings, int fields)
    {
        Value bundle = Map(), root = *Json::Parse(surroundings);
        (*root.As<Map>())["components"].As<List>()->push_back(Described(type, fields));
        bundle.As<Map>()->Add("my.prefab", root);
        AddWhatIsNeeded(bundle);
        return Json::Write(bundle);
    }

    // A camera with one effect of the post-processing switched on, which chance would seldom do.
    std::string EffectSeed(const Field& model)
    {
        // The class of the profile's field tells which settings the effect has. If it is unknown
        // or has no m_Settings, the seed holds just the switch m_Enabled.
        const Type* type = model.m_Form->m_Class ? Type::Of(*model.m_Form->m_Class) : nullptr;
        const Field* settings = type ? type->FindField("m_Settings") : nullptr;
        Map effect = Entry("m_Enabled", true), profile = Entry("type", "PostProcessingProfile");
        if (settings)
            effect.Add(settings->m_Name, Of(*settings->m_Form));
        profile.Add(model.m_Name, effect);
        Value bundle = Entry("my.prefab", *Json::Parse(kCameraWithEffects));
        m_Assets.Add("my.asset", profile);
        AddWhatIsNeeded(bundle);
        return Json::Write(bundle);
    }

private:
    // Makes one change per call. With even draws, a bundle that has component lists and known
    // classes gets a new component 1 time in 10, a new field value 6 times in 10 (0.9 × 2/3) and a
    // plain JSON change 3 times in 10.
    void Change(Value& bundle) override
    {
        // These pointers lead into the bundle's own tree, and a push or a new key may move what
        // they point to. So they are all collected first, and one at most is used for a change.
        std::vector<std::pair<Map*, const Type*>> described;
        std::vector<List*> components;
        for (Value* node : Nodes(bundle))
            if (auto* map = node->As<Map>()) {
                // A reference to a component has a type beside its ref, as Of writes it, but it is
                // no description: fields do not belong in it.
                const Value* name = map->Find("ref") ? nullptr : map->Find("type");
                if (const Type* type = name ? Type::Find(name->To<std::string>()) : nullptr)
                    described.emplace_back(map, type);
                for (const auto& [key, type] : {std::pair("rect", "UiTransform"), {"transform", "Transform"}})
                    if (map->Find(key) && (*map)[key].As<Map>())
                        described.emplace_back((*map)[key].As<Map>(), Type::Find(type));
                if (map->Find("components") && (*map)["components"].As<List>())
                    components.push_back((*map)["components"].As<List>());
            }
        if (!components.empty() && Below(10) == 0) {
            OneOf(components)->push_back(Described(*OneOf(s_Components), 3));
        } else if (!described.empty() && Below(3) > 0) {
            const auto [map, type] = OneOf(described);
            SetField(*map, *type);
        } else {
            JsonMutator::Change(bundle);
        }
        AddWhatIsNeeded(bundle);
    }

    void SetField(Map& map, const Type& type)
    {
        // Climbs until some class has settable fields, then one class further with every second
        // draw. So the base of the first such class takes part half of the time, and the next one
        // a quarter.
        std::vector<const Field*> fields;
        for (const Type* at = &type; at && (fields.empty() || Below(2)); at = at->Base()) // its own ones most often
            for (const auto& field : at->m_Fields)
                if (field->m_Set && !field->m_Static)
                    fields.push_back(field.get());
        // Values nest through Of, which may come back here for a class within a class. Fields are
        // set at the depths 0 to 4; at 5 the map stays as it is, which ends classes that refer to
        // each other in a circle.
        if (fields.empty() || m_Depth > 4)
            return;
        const Field& field = *OneOf(fields);
        ++m_Depth;
        map[field.m_Name] = Of(*field.m_Form);
        --m_Depth;
    }

    // The same field may be drawn twice, so the result has at most this many new fields, and none
    // for a class without settable ones.
    Map Filled(const Type& type, int fields, Map map = {})
    {
        while (fields-- > 0)
            SetField(map, type);
        return map;
    }
    Map Described(const Type& type, int fields) { return Filled(type, fields, Entry("type", type.Name())); }
    static Map Entry(const std::string& key, Value value)
    {
        Map map;
        map.Add(key, std::move(value));
        return map;
    }

    // Plain values are told by the text of the form, the rest by its kind. A class that the tables
    // do not know gets any JSON value.
    Value Of(const Form& form)
    {
        const std::string word = form.Text();
        if (word == "bool")
            return Below(2) == 0;
        if (word == "integer")
            return AnyInteger();
        if (word == "number")
            return AnyNumber();
        if (word == "text")
            return AnyText();
        if (form.m_Kind == Form::Kind::Optional)
            return Of(*form.m_Parts[0]);
        if (form.m_Kind == Form::Kind::List)
            return Several(*form.m_Parts[0], Below(4));
        // The form of the key is not looked at: the key is any text or "1", which can be read as a
        // number too.
        if (form.m_Kind == Form::Kind::Map)
            return Entry(Below(2) ? AnyText() : "1", Of(*form.m_Parts[1]));
        const Type* type = form.m_Kind == Form::Kind::Class ? Type::Of(*form.m_Class) : nullptr;
        return type ? Of(*type) : AnyValue();
    }
    List Several(const Form& form, size_t count)
    {
        List list;
        while (list.size() < count)
            list.push_back(Of(form));
        return list;
    }
    Value Of(const Type& type)
    {
        // These are written as a list of numbers instead of a map of fields: a Vector3 becomes
        // three numbers, a Matrix sixteen.
        static const std::map<std::string, int> s_AsNumbers{{"Vector2", 2},    {"Vector3", 3}, {"Vector4", 4},
                                                            {"Quaternion", 4}, {"Color", 4},   {"Rect", 4},
                                                            {"Matrix", 16}};
        if (const auto numbers = s_AsNumbers.find(type.Name()); numbers != s_AsNumbers.end())
            return Several(kForm<float>, numbers->second);
        // One draw in four ignores the constants, so numbers that the enum does not name are tried
        // as well.
        if (type.m_IsEnum)
            return type.m_Constants.empty() || Below(4) == 0 ? AnyInteger() : OneOf(type.m_Constants).second;
        if (!type.IsObject())
            return Filled(type, 5);
        if (&type == TypeOf<SceneObject>())
            return Entry("ref", Below(8) ? "Part" : "");
        if (!type.IsA(TypeOf<Component>()))
            return Entry("asset", AssetOf(KindOf(type)));
        // Three times in four the component gets an object of its own, named after its class, and
        // the reference uses that name. Describing it may gather further parts, which then stand
        // before it in m_Parts.
        const bool ownPart = Below(4) > 0;
        if (ownPart) {
            Map part = Entry("name", type.Name());
            part.Add("rect", Map());
            part.Add("components", List{Described(type, 2)});
            m_Parts.push_back(part);
        }
        Map reference = Entry("ref", ownPart ? type.Name() : "");
        reference.Add("type", type.Name());
        return reference;
    }
    // With no fitting class the base itself is returned, and AssetOf then writes it as a data
    // asset.
    const Type& KindOf(const Type& base) // an asset that can stand for it
    {
        std::vector<const Type*> kinds;
        for (const Type* type : Type::All())
            if (type->IsA(&base) && (kSuffixes.contains(type->Name()) || type->IsA(TypeOf<DataAsset>())))
                kinds.push_back(type);
        return kinds.empty() ? base : *OneOf(kinds);
    }
    // A good one, or one in the input, where later changes reach it.
    std::string AssetOf(const Type& type)
    {
        const auto known = kSuffixes.find(type.Name());
        const std::string suffix = known == kSuffixes.end() ? ".asset" : known->second;
        const std::string name = "my" + std::to_string(Below(100)) + suffix;
        const SourceFile* good = nullptr;
        // Draws at random, as often as there are files in the stock, so it may miss a suffix that
        // is rare there. Described data assets are not looked up at all.
        for (size_t tries = s_Stock.size(); known != kSuffixes.end() && !good && tries > 0; --tries)
            if (const SourceFile& file = OneOf(s_Stock); file.m_Path.ends_with(suffix))
                good = &file;
        // A file that is not JSON, such as a picture, can only be referred to by its name. One
        // that is JSON is referred to half of the time and otherwise copied into the input under a
        // new name.
        const auto copy = good ? Json::Parse(good->m_Bytes) : std::nullopt;
        if (good && (!copy || Below(2)))
            return good->m_Path;
        // The suffix .asset does not tell the class, so the description has to carry its type; for
        // the others the suffix is enough.
        m_Assets.Add(name, copy ? *copy : suffix == ".asset" ? Described(type, 6) : Filled(type, 6));
        return name;
    }
    // Parts go to the root of the first file, if it has a children list; otherwise they are left
    // out. Assets replace files of the same name, so a second my7.mat takes the place of the
    // first.
    void AddWhatIsNeeded(Value& bundle)
    {
        auto* files = bundle.As<Map>();
        if (!files || files->Size() == 0)
            return;
        if (auto* root = (*files)[files->Entries()[0].first].As<Map>(); root && root->Find("children"))
            if (auto* children = (*root)["children"].As<List>())
                children->insert(children->end(), m_Parts.begin(), m_Parts.end());
        for (const auto& [name, asset] : m_Assets.Entries())
            (*files)[name] = asset;
    }

    List m_Parts;
    Map m_Assets;
    int m_Depth = 0;
};

// A file whose name tells no kind of asset is left out, so a bundle may have fewer entries than
// the input has keys.
std::string Pack(const std::vector<SourceFile>& files)
{
    std::vector<PackEntry> entries;
    for (const SourceFile& file : files)
        if (const auto kind = AssetSource::KindOf(file.m_Path))
            entries.push_back({*kind, file.m_Path, file.m_Bytes});
    return PackFile::Write(entries);
}

// Gives the resource manager the same step of 16 in every frame, however long the frame is, as
// with the 0.3 in Show.
struct ResourceStepper : Component {
    void OnFrame() override { ResourceManager::Instance()->Update(16); }
};

// The order matters: the classes are registered before the stage that names them is read, and the
// resource manager starts before the shaders are cached and the scripts' state is made. The folder
// and the stock's file are static because the engine and the open bundle go on using them after
// the return.
void StartClient()
{
    static GameFolder s_Phone(RenderSources(LaunchSources({{"lua/launch.lua", ""}, {"lua/cfg_lod.lua", "return {}"}})));
    Engine::Start({.m_Package = s_Phone.Package(), .m_Storage = s_Phone.Storage(), .m_VirtualClock = true});
    BaseUtil::BootProbe::s_Phase = BaseUtil::BootPhase::Running;
    BaseUtil::SingletonManager::OnApplicationStart();
    RegisterClient();
    SceneObject* stage = Clone(*Template::FromText("stage", kStage)->Root());
    stage->SetName("Boot");
    stage->Add<ResourceStepper>();
    s_Canvas = stage->GetTransform()->Find("Canvas");
    Fuzzing::Require(ResourceManager::Instance()->StartUp(), "the client starts");
    ResourceManager::Instance()->CacheAB(ResourceConfig::s_ShaderABName);
    ScriptManager::Instance()->CreateLuaState(true);
    RenderLog::s_On = true;

    for (const char* folder : {"ui", "demo/bundles", "demo/builtin", "gamenative/orrinvale"})
        for (const SourceFile& file : Content::ReadFolder(ContentPath(folder)))
            s_Stock.push_back({std::filesystem::path(file.m_Path).filename(), file.m_Bytes});
    static const Fuzzing::MemoryFile s_File(Pack(s_Stock));
    Bundle::Open(s_File.Path());
}

void Show(const Template& made)
{
    // Held by Ref, since a component may destroy its object during the drag or a frame; the loop
    // below checks for that.
    std::vector<Ref<SceneObject>> shown;
    for (const auto& root : made.Roots())
        shown.emplace_back(Clone(*root, root->Get("UiTransform") ? s_Canvas : nullptr));
    PointerPlayer::Drag({960, 540}, {900, 500}, PointerPlayer::kFrame);
    // Each state gets a frame of its own, so that what components do on being switched off and on
    // again runs separately.
    for (const bool active : {false, true}) {
        for (const auto& object : shown)
            if (object)
                object->SetActive(active);
        Engine::RunFrame(0.3f);
    }
    for (const auto& object : shown)
        DestroyNow(object.Get());
}

} // namespace

// Called once by libFuzzer before the first input. The stock and the component classes have to be
// there before the seeds are made from them.
extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    StartClient();
    std::ranges::copy_if(Type::All(), std::back_inserter(s_Components), IsTried);
    std::vector<std::string> seeds, words{"Part", "_MainTex", "_Color", "LocalPosition", "two words"};
    for (const SourceFile& file : s_Stock)
        if (const auto value = Json::Parse(file.m_Bytes); value && SuffixOf(file.m_Path) != ".shader") {
            seeds.push_back("{\"my_" + file.m_Path + "\":" + Json::Write(*value) + "}");
            words.push_back(file.m_Path);
        }
    // Four seeds for each component, one per surroundings. The number of seeds so far serves as
    // the random seed, so each one differs and a second run makes the same ones.
    for (const Type* type : s_Components)
        for (const char* surroundings : kSurroundings)
            seeds.push_back(TemplateMutator(seeds.size()).Seed(*type, surroundings, 8));
    for (const auto& model : Type::Find("PostProcessingProfile")->m_Fields)
        for (int variant = 0; variant < 6; ++variant)
            seeds.push_back(TemplateMutator(seeds.size()).EffectSeed(*model));
    Fuzzing::Begin(argc, argv, seeds, words);
    return 0;
}

// A fresh mutator for each call keeps the parts and assets gathered for one input out of the next.
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t room, unsigned seed)
{
    return TemplateMutator(seed).Mutate(data, size, room);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const std::string text(data, data + size);
    const Value input = Json::Parse(text).value_or(Value());
    // Text that is no JSON map ends here too. The return value -1 tells libFuzzer to keep the
    // input out of its corpus.
    if (!input.As<Map>() || text.find("GameMain") != text.npos)
        return -1;
    std::vector<SourceFile> files;
    for (const auto& [name, value] : input.As<Map>()->Entries())
        files.push_back({name, Json::Write(value)});
    const Fuzzing::MemoryFile file(Pack(files));
    Bundle* bundle = Bundle::Open(file.Path());
    const std::vector<Asset*> assets = bundle->LoadAll();
    // The references are taken for all assets before the first template is shown, because its
    // frames may release assets that come later in the list. They are gone again before the bundle
    // is unloaded.
    for (const Ref<Asset>& asset : std::vector<Ref<Asset>>(assets.begin(), assets.end()))
        if (auto* made = dynamic_cast<Template*>(asset.Get()))
            Show(*made);
    bundle->Unload(true);
    // One more frame with the templates gone, so that work put off until the next frame still
    // happens within this input. Taking the render log keeps it from growing from input to input.
    Engine::RunFrame();
    RenderLog::Take();
    return 0;
}
