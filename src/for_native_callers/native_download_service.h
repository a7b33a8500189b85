// The first-application zips through a native download library, in place of DownloadService. The edition that we build
// has no such library, so nobody makes one; the processor of those zips treats both alike.
#pragma once
#include "engine/core/routine.h"
#include "src/for_native_callers/buffer_pool.h"
#include "src/hotupdate/download/i_first_app_download_service.h"

namespace TesselEx::NativeNetwork {

enum class CallBackEvent { Fail, Error, Finish };
struct CallBackCommand {
    CallBackEvent m_CallBackEvent;
    std::string m_Season; // the reason
};

// The library's entry points. This one stands for a missing library: each of them throws.
struct NativeDownloadLibDummy {
    virtual ~NativeDownloadLibDummy() = default;
    virtual void Init(const std::string& url, const std::string& localFileUrl, const std::string& appVersion,
                      bool allow);
    virtual void FillInDownloadTask(const IDownloadableObj& file, bool isForce);
    virtual void StartRequests();
    virtual void Retry();
    virtual void Tick();
    virtual uint64_t DownloadedSize();
    virtual uint64_t TotalSize();
    virtual uint64_t GetDownloadedTmpFilesSize(const DownloadList& files);
    virtual void UnInit();
    virtual std::vector<CallBackCommand> TakeCommands(); // what it reported since the last call
};

class NativeDownloadService : public IFirstAppDownloadService {
public:
    enum class State { Idle, Work, CanceledDownload, Error };

    explicit NativeDownloadService(NativeDownloadLibDummy& library) : m_Library(library) {}
    ~NativeDownloadService() override { UnInit(); }

    // False: it is not to be used.
    bool Init(const std::string& urlPrefix, const std::string& localFileUrl, const std::string& appVersion,
              bool allowNativeDownload);
    void UnInit();

    void StartDownload(DownloadList fileList) override;
    void CancelDownload(bool notify) override;
    void RetryDownload() override;
    void Reset(const std::string&, const std::string&, int, bool, int, int) override {} // Init said it all
    uint64_t GetDownloadedBytesByStreaming() const override { return m_CurrDownloadedSize; }
    uint64_t TotalDownloadBytes() const override { return m_TotalSize; }
    uint64_t GetDeltaDownloadsInByte() override; // mean of the last five questions
    bool CheckTimeOut(float deltaTime) override;
    uint64_t NormalizedDownloadedSize(uint64_t size, const DownloadList& files) override;

    State GetState() const { return m_State; }

private:
    void GrabNativeDownloadData(); // one sample of the library's byte counts
    tessel::Routine Run();         // every frame until UnInit
    tessel::Routine CheckFiles();  // digests what came
    void End(State state, const tessel::Delegate<void()>& callback);

    NativeDownloadLibDummy& m_Library;
    std::string m_DownloadFolderPath;
    bool m_AllowNativeDownload = false;
    State m_State = State::Idle;
    DownloadList m_CacheFileList, m_NeedForceRetryFiles;
    FixedQueue<uint64_t> m_SoftDelaySizeQueue{5};
    uint64_t m_CurrDownloadedSize = 0, m_TotalSize = 0;
    float m_TimeOutAcc = 0; // milliseconds without a byte
    int m_Task = -1;
};

struct NativeDownloadUtil {
    // Fills ComputedMd5 of each, with so many background threads; zeros for what cannot be read.
    static tessel::Routine CalculateMd5InMultithread(DownloadList fileList, std::string downloadFolderPath,
                                                     int threadCnt);
};

} // namespace TesselEx::NativeNetwork
