/*
 * Drives the components that show a picture, a skeleton or an effect by its name, from Lua and
 * from C++, and checks what is shown, which callbacks came and whether resources stay loaded. The
 * common fixture builds the prefabs and materials and one object; the derived ones add a loader to
 * it and hand it to Lua as `loader`. Frames lets asynchronous loads arrive. Heard empties what it
 * returns, so a check covers only what came since the one before. ExpectNothingLeft destroys the
 * object, so its components must not be touched afterwards.
 */
#include "src/app/i_game_main.h"
#include "src/ui/core/components/load_alpha_post.h"
#include "src/ui/core/components/raw_image_loader.h"
#include "src/ui/core/components/template_loaders.h"
#include "src/ui/core/ui_core_test_base.h"
#include "src/ui/core/ui_helper.h"

using namespace tessel;

class NamedLoadersTest : public UiCoreTest {
protected:
    NamedLoadersTest()
    {
        std::vector<SourceFile> sources;
        for (const std::string name : {"sun", "moon", "star"}) {
            // By its first letter sun and star get a SkeletonGraphic and moon a
            // SkeletonMultiGraphic, so a test picks the kind of skeleton by the name it loads.
            const std::string skeleton = name[0] == 's' ? "SkeletonGraphic" : "SkeletonMultiGraphic";
            sources.push_back({name + ".mat", "{}"});
            sources.push_back({name + ".prefab", R"({"name": ")" + name + R"(", "children": [
                {"name": "Bones", "components": [{"type": ")" +
                                                     skeleton + R"("}]}]})"});
        }
        // Each of these prefabs holds an effect loader that loads the very same prefab by itself:
        // mirror at once, late_mirror asynchronously. Only AnEffectThatShowsItselfComesToAnEnd may
        // load them, as it expects the nesting and the complaint about it.
        for (const std::string name : {"mirror", "late_mirror"})
            sources.push_back(
                {name + ".prefab", R"({"name": "Mirror", "components": [{"type": "EffectLoader", "m_AutoLoad": true,
                "m_asyncLoad": )" + std::string(name == "mirror" ? "false" : "true") +
                                       R"(, "m_EffectName": ")" + name + "\"}]}"});
        PlaceTemplates(sources);
        m_Object->Add<UiTransform>();
        // Scripts append with `heard .. name`, which is an error in Lua while the variable is nil.
        m_Lua->SetGlobal("heard", "");
    }
    // Reads and empties in one script, so the same callback is not counted twice.
    std::string Heard() { return Run("local all = heard heard = '' return all"); }
    static std::string NameOf(const Object* object) { return object ? object->GetName() : "none"; }
    std::string Shown() // the instances below the object
    {
        std::string names;
        // Inactive children are left out, and a space follows each name. So Shown() + Heard()
        // gives "sun sun" when sun is shown and its callback came, and "sun " when it is shown but
        // no callback came.
        for (int i = 0; i < m_Object->GetTransform()->ChildCount(); ++i)
            if (SceneObject* child = m_Object->GetTransform()->Child(i)->GetOwner(); child->IsActiveInHierarchy())
                names += child->GetName() + " ";
        return names;
    }
    // The next load fails, and deletes the damaged file: the package has its own.
    void BreakBundle()
    {
        // The frames give unused bundles time to close. With one still open, the next load might
        // not open the damaged file at all, and the test would prove nothing.
        Frames(5);
        ASSERT_THAT(Bundle::OpenNames(), testing::IsEmpty());
        Download("ui.bundle", "broken");
    }
    void ExpectNothingLeft()
    {
        DestroyNow(m_Object);
        ExpectEmpty();
    }

    SceneObject* m_Object = new SceneObject("Named");
};

// ---- pictures

class RawImageLoaderTest : public NamedLoadersTest {
protected:
    RawImageLoaderTest() { m_Lua->SetGlobal("loader", m_Loader); }
    // "none" means that there is no material; an unnamed material gives an empty string instead.
    std::string Picture() { return NameOf(m_Image->GetMaterial()); }

    // The raw image is added before the loader. AMaterialGivenAwayEndsWithItsUse needs this order,
    // as it checks a loader that outlives its raw image.
    RawImage* m_Image = m_Object->Add<RawImage>();
    RawImageLoader* m_Loader = m_Object->Add<RawImageLoader>();
};

TEST_F(RawImageLoaderTest, OfThreePicturesOnTheirWayOnlyTheLastStays)
{
    ResourceConfig::s_Profiler = true;
    Run("for _, name in ipairs { 'sun', 'moon', 'star' } do "
        "loader:AsyncLoadImage(name, function() heard = heard .. name end) end");
    EXPECT_EQ(Picture(), "none");
    Frames(10);
    EXPECT_EQ(Picture(), "star");
    EXPECT_EQ(Heard(), "star");
    // Only the handle of star is left: those of sun and moon were disposed of when the next name
    // replaced them.
    EXPECT_EQ(Manager().GetResRequests().size(), 1u);
    ResourceConfig::s_Profiler = false;

    Run("loader:AsyncLoadImage('sun', nil) loader:LoadImage('moon')"); // at once, while the other is on its way
    EXPECT_EQ(Picture(), "moon");
    // Time enough for sun to arrive if it had not been given up; it must not replace moon
    // afterwards.
    Frames(10);
    EXPECT_EQ(Picture(), "moon");
    Run("loader:DestoryLastImage()");
    EXPECT_EQ(Picture(), "none");
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(RawImageLoaderTest, AnEndWhileAPictureIsOnItsWayReleasesIt)
{
    Run("loader:AsyncLoadImage('sun', function() heard = 'sun' end)");
    // OnDestroy logs the complaint expected below because the load is still under way, and then
    // gives it up, so the callback does not come.
    ExpectNothingLeft();
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(TakeComplaints(), "RawImageLoader:OnABLoad() Failed, this == null\n");
}

TEST_F(RawImageLoaderTest, TheShownNameChangesNothingAndAMissingOneLeavesNoPicture)
{
    // The second request for sun ends early in Load because that name is shown already. The
    // callback therefore comes twice for three requests, and reads the name that was set before
    // the load began.
    Run("loader.OnAsyncLoad = function() heard = heard .. loader.m_rawimage_name end "
        "loader:LoadImage('sun') loader:LoadImage('sun') loader:LoadImage('moon')");
    EXPECT_EQ(Heard(), "sunmoon");
    // Load takes moon down before it asks for the new name, so a failure leaves the raw image
    // empty instead of with the old picture. The callback stays silent.
    Run("loader:LoadImage('missing')");
    EXPECT_EQ(Picture(), "none");
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(TakeComplaints(), "can not find asset :missing.mat\n [res] RawImageLoader OnABLoad error  missing\n");
    ExpectNothingLeft();
}

TEST_F(RawImageLoaderTest, WhatWasGivenUpOrFailedIsAskedForAnew)
{
    auto* given = new Material;
    given->SetName("given");
    m_Lua->SetGlobal("given", given);
    Run("loader:LoadImage('sun') loader:SetMat('x', given, false)");
    EXPECT_EQ(Picture(), "given");
    // SetMat has emptied the shown name, so sun counts as new although it was the last name
    // loaded.
    Run("loader:LoadImage('sun')");
    EXPECT_EQ(Picture(), "sun");
    Run("loader:AsyncLoadImage('moon', nil) loader:SetMat('x', given, false)");
    // The given material must survive these frames: SetMat has given up the load of moon.
    Frames(10);
    EXPECT_EQ(Picture(), "given");

    Run("loader:DestoryLastImage()");
    BreakBundle();
    Run("loader:LoadImage('star')");
    EXPECT_EQ(Picture(), "none");
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("RawImageLoader OnABLoad error  star"));
    // The failure has emptied the shown name, so the same name is not taken for one already shown.
    // The damaged file is gone by now, and the load finds the one in the package.
    Run("loader:LoadImage('star')");
    EXPECT_EQ(Picture(), "star");
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(RawImageLoaderTest, WhatDisposeAllHasTakenIsShownAgainWhenItIsAskedForAgain)
{
    auto* pets = (new SceneObject("Pets"))->Add<SkeletonLoader>();
    m_Loader->LoadImage("sun");
    pets->LoadNow("star");
    // This reference turns null when its skeleton is destroyed. That it is null below proves that
    // a new instance was made and the old one not merely kept.
    const Ref<SkeletonGraphic> bare = pets->CurrentSkeleton();
    Manager().DisposeAll();
    // The name is the same as before, but the picture has lost its assets, and IsNew lets such a
    // name through.
    m_Loader->LoadImage("sun");
    pets->LoadNow("star");
    Frames(5);
    EXPECT_EQ(Picture(), "sun");
    EXPECT_TRUE(pets->CurrentSkeleton() && !bare);

    Run("loader:AsyncLoadImage('moon', nil)");
    Manager().DisposeAll(); // it is on its way
    // The first answer comes back without its assets. LoadLater notices this and asks a second
    // time, so moon still arrives.
    Frames(10);
    EXPECT_EQ(Picture(), "moon");
    // This loader sits on an object of its own, which ExpectNothingLeft does not destroy; its
    // skeleton would still be loaded then.
    DestroyNow(pets->GetOwner());
    ExpectNothingLeft();
}

TEST_F(RawImageLoaderTest, AClonesPictureOutlivesItsSource)
{
    struct Case {
        const char *m_Script, *m_Picture;
    };
    // Three ways for a clone to get its picture: a share in the loaded handle, a load of its own
    // in place of the one under way, and a copy of the material that the source owns.
    for (auto& [script, picture] :
         {Case{"loader:LoadImage('sun')", "sun"}, Case{"loader:AsyncLoadImage('moon')", "moon"},
          Case{"loader:SetMat('x', Material.New(nil), true)", ""}}) {
        SCOPED_TRACE(script);
        Run(script);
        SceneObject* copy = Clone(*m_Object);
        // The source lets go before the frames run, so it can no longer keep alive what the copy
        // shows.
        Run("loader:DestoryLastImage()");
        Frames(10);
        // The third case expects an empty name and not "none": the copy has a material, only an
        // unnamed one.
        EXPECT_EQ(NameOf(copy->Get<RawImage>()->GetMaterial()), picture);
        DestroyNow(copy);
        ExpectEmpty();
    }
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(RawImageLoaderTest, AMaterialGivenAwayEndsWithItsUse)
{
    Ref<Material> kept = new Material, first = new Material, second = new Material;
    m_Loader->SetMat("own", first.Get(), true);
    m_Loader->SetMat("own", first.Get(), true); // the same once more
    // Apply destroys an owned material only when a different one comes. Otherwise the raw image
    // would be handed a material that had just been destroyed.
    ASSERT_TRUE(first);
    m_Loader->SetMat("own", kept.Get(), false);
    EXPECT_FALSE(first);
    EXPECT_EQ(m_Image->GetMaterial(), kept.Get());
    // kept came with false, so replacing it does not end it; second comes with true and has to end
    // with the loader.
    m_Loader->SetMat("own", second.Get(), true);
    ExpectNothingLeft(); // the raw image ends before its loader
    EXPECT_TRUE(kept);
    // Without a raw image Apply returns early, but only after it has destroyed the owned material.
    EXPECT_FALSE(second);
}

TEST_F(RawImageLoaderTest, TheTextureMayComeWithoutItsMaterial)
{
    auto textured = [] {
        auto* material = new Material;
        material->SetMainTexture(new Texture(8, 8));
        return material;
    };
    Material *own = new Material, *first = textured(), *second = textured();
    m_Image->SetMaterial(own);
    m_Loader->m_only_load_image = true;
    // The material own was not put there by the loader, so Apply leaves it in place and sets only
    // the texture.
    m_Loader->SetMat("first", first, false);
    EXPECT_EQ(m_Image->GetTexture(), first->GetMainTexture());
    EXPECT_EQ(m_Image->GetMaterial(), own);
    m_Loader->m_only_load_image = false;
    // The way back to whole materials: Apply takes off the texture it had set itself, so the raw
    // image has none of its own.
    m_Loader->SetMat("second", second, false);
    EXPECT_EQ(m_Image->GetTexture(), nullptr);
    EXPECT_EQ(m_Image->GetMaterial(), second);
    // The flag alone changes nothing on the raw image; the next Apply acts on it and takes off
    // second, which the loader had put there.
    m_Loader->m_only_load_image = true;
    m_Loader->SetMat("first", first, false);
    EXPECT_EQ(m_Image->GetMaterial(), nullptr); // the default one

    auto* mask = new SceneObject("Mask");
    mask->Add<UiTransform>();
    auto* post = m_Object->Add<LoadAlphaPost>();
    post->SetData(); // without a mask nothing happens
    post->postMask = mask->Add<Image>();
    post->offset = {3, 4};
    (new Shader)->SetName("K4V/UI/Alpha");
    // The raw image now has two textures to offer: its own, still that of first, and the one in
    // the material second. SetData must prefer the material's.
    m_Image->SetMaterial(second);
    m_Image->GetRect()->SetSizeDelta({30, 40});
    post->SetData();
    EXPECT_EQ(post->postMask->GetMaterial()->GetMainTexture(), second->GetMainTexture());
    EXPECT_EQ(NameOf(post->postMask->GetMaterial()->GetShader()), "K4V/UI/Alpha");
    EXPECT_EQ(post->postMask->GetRect()->GetSizeDelta(), Vec2(30, 40));
    // The raw image's own position (0, 0) plus the offset (3, 4).
    EXPECT_EQ(post->postMask->GetRect()->GetAnchoredPosition(), Vec2(3, 4));
    m_Image->SetMaterial(nullptr); // only the texture is left
    post->SetData();
    EXPECT_EQ(post->postMask->GetMaterial()->GetMainTexture(), first->GetMainTexture());
}

// ---- skeletons and effects

class SkeletonLoaderTest : public NamedLoadersTest {
protected:
    SkeletonLoaderTest() { m_Lua->SetGlobal("loader", m_Loader); }
    std::string Playing()
    {
        // "nothing" stands for both cases: no skeleton at all, and a skeleton with no animation on
        // track 0.
        const auto state = m_Loader->AnimationState();
        const auto* track = state ? state->Find(0) : nullptr;
        return track ? track->m_Animation : "nothing";
    }
    SkeletonLoader* m_Loader = m_Object->Add<SkeletonLoader>();
};

TEST_F(SkeletonLoaderTest, TheOldOneStaysUntilTheLastOneAskedForArrives)
{
    Run("tell = function(name) heard = heard .. name end "
        "loader:LoadSkeleton('sun') loader:AsyncLoadSkeleton('moon', tell) loader:AsyncLoadSkeleton('star', tell)");
    // The asynchronous loads leave sun in place while they run, unlike a raw image loader, which
    // takes its picture down first.
    EXPECT_EQ(Shown(), "sun ");
    Frames(10);
    EXPECT_EQ(Shown(), "star ");
    EXPECT_EQ(Heard(), "star");
    Run("loader:AsyncLoadSkeleton('star', tell) loader:LoadSkeleton('missing')");
    // A missing prefab leaves the old skeleton standing.
    EXPECT_EQ(Shown(), "star ");
    Run("loader:AsyncLoadSkeleton('moon', tell) loader:DestroyCurrentSkeleton()");
    EXPECT_EQ(Shown(), "");
    Frames(10);
    EXPECT_EQ(Shown() + Heard(), "moon moon"); // only what was shown has ended
    // With nothing shown, the last DestroyCurrentSkeleton gives up the load itself. Before, with
    // star shown, it ended star and let moon arrive.
    Run("loader:DestroyCurrentSkeleton() loader:AsyncLoadSkeleton('moon', tell) loader:DestroyCurrentSkeleton()");
    Frames(10);
    EXPECT_EQ(Shown() + Heard(), "");
    // The callback destroys the skeleton it is told about. The second round shows that the loader
    // then takes the same name as new.
    for (int times = 0; times < 2; ++times) {
        Run("loader:AsyncLoadSkeleton('moon', function(name) tell(name) loader:DestroyCurrentSkeleton() end)");
        Frames(10);
        EXPECT_EQ(Shown() + Heard(), "moon");
    }
    ExpectEmpty();
    Run("loader:LoadSkeleton('sun') loader:AsyncLoadSkeleton('moon', tell)");
    // LoadSkeleton takes no callback of its own: the one from the loop is still set, reports sun
    // and destroys it.
    EXPECT_EQ(Heard(), "sun");
    ExpectNothingLeft();
    EXPECT_EQ(Heard(), "");
}

TEST_F(SkeletonLoaderTest, AnimationsWaitForTheirSkeleton)
{
    Run("loader:SetAnimation(0, 'early', true) loader:LoadSkeleton('star')");
    EXPECT_EQ(Playing(), "early");
    Run("loader:DestroyCurrentSkeleton() loader:SetAnimation(0, 'replaced', false) "
        "loader:AsyncLoadSkeleton('sun', function() loader:SetAnimation(0, 'wave', true) end) "
        "loader:SetAnimation(0, 'walk', true)");
    // The last animation asked for before the arrival was walk, yet wave is expected: what the
    // callback sets wins over what has waited.
    Frames(10);
    EXPECT_EQ(Playing(), "wave");
    Run("loader:SetAnimation(0, 'run', true)");
    EXPECT_EQ(Playing(), "run");
    // The callback goes first, or it would set wave on moon too. With it gone, moon plays nothing,
    // so earlier animations are not carried over to a new skeleton.
    Run("loader.mOnAysncLoad = nil loader:LoadSkeleton('moon')");
    EXPECT_EQ(Playing(), "nothing");
    // moon has the multi kind, so the plain property is nil; the other one sits on the child
    // Bones.
    EXPECT_EQ(Run("return tostring(loader.CurrentSkeleton) .. loader.CurrentMultiSkeleton.Owner.Name"), "nilBones");
    Run("loader.AnimationState:SetAnimation(0, 'rest', false)");
    EXPECT_EQ(Playing(), "rest");
}

namespace {
struct SkeletonObjectOfTest : Component {};
} // namespace

TEST_F(SkeletonLoaderTest, ColoursReachTheSkeletonUnlessItsWrapperKeepsThem)
{
    const Color red{1, 0, 0, 1};
    m_Loader->color = red;
    m_Loader->LoadNow("moon");
    EXPECT_EQ(m_Loader->CurrentMultiSkeleton()->GetDrawnTint(), red); // at once
    EXPECT_TRUE(m_Loader->CurrentMultiSkeleton()->GetOwnMaterials());
    m_Loader->color = Color::Black();
    // A colour set after the load needs a frame to reach the skeleton, while one set before it is
    // there at once.
    Frames(1);
    EXPECT_EQ(m_Loader->CurrentMultiSkeleton()->GetDrawnTint(), Color::Black());

    // Registered under the name SkeletonObject, this stands in for the wrapper whose presence
    // keeps the loader's colour away: the skeleton below stays white although the loader is red.
    Describe<SkeletonObjectOfTest, Component>("SkeletonObject");
    auto* wrapped = new SceneObject;
    wrapped->Add<SkeletonObjectOfTest>();
    auto* loader = wrapped->Add<SkeletonLoader>();
    Frames(1);
    loader->color = red;
    loader->LoadNow("sun");
    Frames(1);
    EXPECT_EQ(loader->CurrentSkeleton()->GetDrawnTint(), Color::White());
}

TEST_F(NamedLoadersTest, AnEffectLoadsByItselfAndACallbackMayEndItsLoader)
{
    // Switched off first, so that the fields are filled in before the loader starts; switching the
    // object on then triggers the load.
    m_Object->SetActive(false);
    auto* loader = m_Object->Add<EffectLoader>();
    loader->m_EffectName = "sun";
    loader->m_AutoLoad = true;
    m_Object->SetActive(true);
    EXPECT_EQ(Shown(), "sun ");
    // The object, and with it the loader, ends in the middle of its own load. The loader must not
    // touch itself after the callback returns.
    loader->mOnAysncLoad = [&](std::string name) {
        EXPECT_EQ(name, "moon");
        DestroyNow(m_Object);
    };
    loader->LoadNow("moon");
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(SkeletonLoaderTest, WhatHasFailedIsTriedAgainAndWhatIsShownIsNot)
{
    BreakBundle();
    Run("loader.mOnAysncLoad = function(name) heard = heard .. name end loader:LoadSkeleton('sun')");
    EXPECT_EQ(Shown() + Heard(), "");
    Run("loader:LoadSkeleton('sun')");
    EXPECT_EQ(Shown() + Heard(), "sun sun");
    // Already shown, so there is no new load and no callback: only "sun " with its space remains.
    Run("loader:LoadSkeleton('sun')");
    EXPECT_EQ(Shown() + Heard(), "sun ");
}

TEST_F(NamedLoadersTest, WhatScriptsPutIntoAHiddenPageStaysWhenItIsFirstShown)
{
    auto* page = new SceneObject("Page");
    page->SetActive(false);
    auto* skeletons = page->Add<SkeletonLoader>();
    skeletons->LoadNow("star");
    const Ref<SkeletonGraphic> star = skeletons->CurrentSkeleton();
    auto* image = page->Add<RawImage>();
    auto* pictures = page->Add<RawImageLoader>();
    pictures->m_auto_load = true;
    pictures->m_rawimage_name = "sun";
    auto* given = new Material;
    // SetMat also switches m_auto_load off. Otherwise the first activation would load sun over the
    // given material.
    pictures->SetMat("given", given, false);
    ASSERT_TRUE(star);
    page->SetActive(true);
    EXPECT_EQ(skeletons->CurrentSkeleton(), star.Get());
    EXPECT_EQ(image->GetMaterial(), given);
    DestroyNow(page);
    ExpectNothingLeft();
}

// A script that runs in the load may open another scene.
TEST_F(NamedLoadersTest, ALoadThatEndsItsLoaderLeavesNothing)
{
    // Six runs: three kinds of load, each with its object destroyed from either of the manager's
    // two hooks.
    for (const bool isReady : {false, true})
        for (const char* load : {"Add('EffectLoader'):LoadEffect('sun')", "Add('EffectLoader'):AsyncLoadEffect('sun')",
                                 "Add('RawImageLoader'):LoadImage('sun')"}) {
            SCOPED_TRACE(load);
            auto* object = new SceneObject("Short");
            object->Add<UiTransform>();
            object->Add<RawImage>();
            m_Lua->SetGlobal("object", object);
            (isReady ? Manager().m_OnLoadedResource : Manager().m_OnLoadResource) = [&](const ResRequestPtr&) {
                DestroyNow(object);
            };
            Run(std::string("object:") + load);
            Frames(10);
            // The hooks hold a reference to the local `object`, so they have to go before this
            // round ends; a later load would otherwise call them with a dead variable.
            Manager().m_OnLoadResource.Clear();
            Manager().m_OnLoadedResource.Clear();
            ExpectEmpty();
            EXPECT_FALSE(Scenes::Find("sun"));
        }
}

TEST_F(NamedLoadersTest, AnEffectsCloneHasOneInstanceThatOutlivesTheSource)
{
    m_Object->SetActive(false);
    auto* loader = m_Object->Add<EffectLoader>();
    loader->m_EffectName = "sun";
    loader->m_AutoLoad = true;
    m_Object->SetActive(true);
    // The copy brings the shown instance along and also has m_AutoLoad set. It must not load a
    // second one beside it.
    SceneObject* copy = Clone(*m_Object);
    DestroyNow(m_Object);
    Frames(5);
    ASSERT_EQ(copy->GetTransform()->ChildCount(), 1);
    // The copy has to know the child it was cloned with as its own, or this would leave it
    // standing.
    copy->Get<EffectLoader>()->DestroyCurrent();
    EXPECT_EQ(copy->GetTransform()->ChildCount(), 0);
    ExpectEmpty();
}

TEST_F(NamedLoadersTest, AnEffectThatHasEndedIsShownAgain)
{
    m_Lua->SetGlobal("loader", m_Object->Add<EffectLoader>());
    for (int times = 0; times < 2; ++times) {
        // Asking twice makes one instance, "sun " and not "sun sun ". In the second round the same
        // name has to load again, as its instance was destroyed behind the loader's back.
        Run("loader:LoadEffect('sun') loader:LoadEffect('sun')");
        ASSERT_EQ(Shown(), "sun ");
        DestroyNow(m_Object->GetTransform()->Child(0)->GetOwner()); // as effects do after their time
    }
    ExpectNothingLeft();
}

TEST_F(NamedLoadersTest, AnEffectThatShowsItselfComesToAnEnd)
{
    for (const char* name : {"mirror.prefab", "late_mirror.prefab"}) {
        SceneObject* outer = UIHelper::GetGameObject(name);
        // late_mirror nests over several frames, so its depth is counted only after these.
        Frames(20);
        EXPECT_EQ(outer->AllInChildren<EffectLoader>(true).size(), 10u) << name;
        EXPECT_NE(TakeComplaints().find("load each other without end"), std::string::npos) << name;
        UIHelper::DestroyGameObject(outer);
        ExpectEmpty();
    }
}
