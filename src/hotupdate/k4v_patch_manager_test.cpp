/*
 * Tests which script patches get loaded, depending on signature, manual setting and stored
 * application version. Loads leaves a patch in the download folder and in the saved list and has
 * the manager load it; the count of loaded patches is the verdict. Where the choice made at
 * construction matters, the tests clear the patches and go through Stop and Start.
 */
#include "src/hotupdate/k4v_patch_manager.h"

#include "engine/data/files.h"
#include "engine/lua/patches.h"
#include "src/app/local_db.h"
#include "src/hotupdate/hot_update_test_base.h"
#include "tests/fixtures/signing_key.h"

namespace {

using tessel::Digest, tessel::Files, tessel::Patches;

class PatchTest : public HotUpdateTest, protected SigningKey {
protected:
    PatchTest() : HotUpdateTest(std::vector<SourceFile>{})
    {
        tessel::Describe<Shop>("SignedShop").Static("Price", &Shop::Price);
    }
    ~PatchTest() override { Patches::Clear(); }

    // As the hot update leaves it behind.
    static bool Loads(const std::string& patch)
    {
        // Cleared first, so that a count of one can only come from this patch.
        Patches::Clear();
        const std::string longName = Digest::Md5Hex(patch) + "@shop-patch.bytes";
        // The subfolder is the first two characters of the digest, which is where GetFilePath has
        // to find the file.
        Files::WriteAtomic(ResourceConfig::ABPath() + "/" + longName.substr(0, 2) + "/" + longName, patch);
        LocalDB::SetString(K4vPatchManager::s_PatchDBKey, "shop-patch.bytes," + longName + ";");
        K4vPatchManager::Instance()->LoadPatchs();
        return Patches::Count() == 1;
    }

    struct Shop {
        static int Price() { return 1; }
    };
    const std::string m_Patch = "Patch('SignedShop', 'Price', function() return 2 end)\n";
};

TEST_F(PatchTest, WithAKeyOnlySignedPatchesRun)
{
    EXPECT_TRUE(Loads(m_Patch));
    Configure({{"PatchPublicKey", PublicKey()}});
    EXPECT_TRUE(Loads(m_Patch + Signature(m_Patch)));
    // In turn: no signature, the signature of another text, text added in front, text added
    // behind, and a signature mark with nothing after it.
    for (const std::string& forged :
         {m_Patch, m_Patch + Signature("another one\n"), "-- more\n" + m_Patch + Signature(m_Patch),
          m_Patch + Signature(m_Patch) + "os.exit()", m_Patch + "--signature:\n"})
        EXPECT_FALSE(Loads(forged)) << forged;
    // A key that cannot be used refuses even a correctly signed patch instead of switching the
    // check off.
    Configure({{"PatchPublicKey", "no key"}});
    EXPECT_FALSE(Loads(m_Patch + Signature(m_Patch)));
}

TEST_F(PatchTest, OneFromHandNeedsTheSettingAndGoesFirst)
{
    EXPECT_TRUE(Loads(m_Patch));
    Files::WriteAtomic(ResourceConfig::ManualPath() + "/" + K4vPatchManager::s_ManualPatch, "-- replaces nothing");
    for (const char* setting : {"true", "false"}) {
        Configure({{"TMPLoginSwitch", "false"}, {"ManualPatch", setting}});
        Patches::Clear();
        Stop();
        Start();
        // With "true" the manual patch, which replaces nothing, keeps the saved one out, hence 0.
        // With "false" the saved one loads, hence 1.
        EXPECT_EQ(Patches::Count(), setting == std::string("true") ? 0 : 1) << setting;
    }
}

TEST_F(PatchTest, ThoseOfAnotherApplicationAreForgotten)
{
    EXPECT_TRUE(Loads(m_Patch));
    LocalDB::SetString(K4vPatchManager::TESSEL_BUNDLE_VERSION_LOCAL_DB_KEY, "the version before");
    Patches::Clear();
    Stop();
    Start();
    EXPECT_EQ(Patches::Count(), 0);
}

} // namespace
