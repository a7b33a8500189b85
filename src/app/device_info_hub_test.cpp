/*
 * Checks the device facts against an Android whose answers the test sets by the name of a Java
 * class and member. Tell fixes one answer and TellSdk the platform level, which picks the branch
 * under test. As nothing is cached, a test can change an answer and ask again at once.
 */
#include "src/app/device_info_hub.h"

#include "src/app/app_test_base.h"

namespace {

using tessel::Android, tessel::Facts, tessel::JavaObject, tessel::List, tessel::Value;

class DeviceInfoHubTest : public AppTest {
protected:
    // The arguments are ignored, so each object of the class gives the same answer, for instance
    // both volumes of RomSizeMB.
    static void Tell(const std::string& member, Value value)
    {
        Android::SetAnswer(member, [value](const List&) { return value; });
    }
    static void TellSdk(int level) { Tell("android.os.Build$VERSION.SDK_INT", level); }
};

// `errors` is the number of error entries expected: 0 for a text that can be read, 1 for one that
// falls back to 0.0.
struct ReleaseCase {
    const char *name, *release, *version;
    size_t errors;
};
class DeviceRelease : public DeviceInfoHubTest, public testing::WithParamInterface<ReleaseCase> {};

TEST_P(DeviceRelease, ReadsAsAVersion)
{
    Tell("android.os.Build$VERSION.RELEASE", GetParam().release);
    EXPECT_EQ(DeviceInfoHub::OSVersion().ToString(), GetParam().version);
    EXPECT_EQ(m_Errors.size(), GetParam().errors);
}
INSTANTIATE_TEST_SUITE_P(Texts, DeviceRelease,
                         testing::Values(ReleaseCase{"OneNumber", "11", "11.0", 0},
                                         ReleaseCase{"Three", "8.1.0", "8.1.0", 0},
                                         ReleaseCase{"Letters", "S", "0.0", 1}, ReleaseCase{"Empty", "", "0.0", 1},
                                         ReleaseCase{"Negative", "-1.0", "0.0", 1},
                                         ReleaseCase{"Five", "1.2.3.4.5", "0.0", 1}),
                         [](const auto& c) { return std::string(c.param.name); });

TEST_F(DeviceInfoHubTest, TheInstructionSetComesFromWhereItsPlatformLevelKeepsIt)
{
    Tell("android.os.Build.CPU_ABI", "old");
    Tell("android.os.Build.SUPPORTED_ABIS", List{"new", "older"});
    // Levels 20 and 21 are the two sides of the border; both members have answers, so a wrong
    // branch would show.
    TellSdk(20);
    EXPECT_EQ(DeviceInfoHub::CpuInfo(), "old");
    TellSdk(21);
    EXPECT_EQ(DeviceInfoHub::CpuInfo(), "new");
    // An empty list is no failure, but its first element must not be touched.
    Tell("android.os.Build.SUPPORTED_ABIS", List());
    EXPECT_EQ(DeviceInfoHub::CpuInfo(), "");
}

TEST_F(DeviceInfoHubTest, StorageIsCountedIn64BitsOnOldPlatformsToo)
{
    // 4096 bytes times 4,194,304 blocks are 16 GiB per volume, and data and system volume together
    // make 32,768 MB. In 32 bits the product would wrap to 0.
    Tell("android.os.StatFs.getBlockSize", 4096);
    Tell("android.os.StatFs.getBlockCount", 4 << 20);
    TellSdk(17);
    EXPECT_EQ(DeviceInfoHub::RomSizeMB(), 32768u);
}

TEST_F(DeviceInfoHubTest, OnlyARemovableVolumeIsTheCard)
{
    // Before any answer is set no folder counts as a card.
    EXPECT_EQ(DeviceInfoHub::SDCardSizeMB(), 0u);
    Tell("java.io.File.listFiles",
         List{JavaObject("java.io.File", {"/storage/emulated"}), JavaObject("java.io.File", {"/storage/card"})});
    // The first folder makes the platform throw, the second is removable: the search has to
    // survive the one to find the other.
    Android::SetAnswer("android.os.Environment.isExternalStorageRemovable", [](const List& arguments) -> Value {
        const auto path = arguments.at(0).To<JavaObject>().Call("getPath").To<std::string>();
        if (path != "/storage/card")
            throw std::runtime_error("no storage");
        return true;
    });
    // 262,144 blocks of 4096 bytes are 1 GiB, hence 1024.
    Tell("android.os.StatFs.getBlockCountLong", 1 << 18);
    EXPECT_EQ(DeviceInfoHub::SDCardSizeMB(), 1024u);
    TellSdk(19);
    EXPECT_EQ(DeviceInfoHub::SDCardSizeMB(), 0u); // the one folder of that time is none
    // Refusals during the search leave no error entries.
    EXPECT_TRUE(m_Errors.empty());
}

TEST_F(DeviceInfoHubTest, UnknownFactsReadAsEmpty)
{
    auto& system = Facts::Now().SystemInfo;
    system.DeviceModel = system.ProcessorType = "n/a";
    EXPECT_EQ(DeviceInfoHub::Model() + DeviceInfoHub::RuntimeCPUType(), "");
    // The limit itself still counts as saving, a little above does not, and -1 stands for an
    // unknown battery.
    for (auto [level, isSaving] : {std::pair{0.2f, true}, {0.21f, false}, {-1.0f, false}}) {
        system.Battery = level;
        EXPECT_EQ(DeviceInfoHub::IsPowerSavingMode(), isSaving) << level;
    }
}

} // namespace
