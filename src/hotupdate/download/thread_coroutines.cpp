/*
 * Keeps a list of routines and steps the ready ones on each tick. Every change of the list and
 * every step happens under one recursive lock, so a step may itself start or stop routines.
 */
#include "src/hotupdate/download/thread_coroutines.h"

#include "engine/core/log.h"

namespace TesselEx::NativeNetwork {

void ThreadCoroutines::Advance(ThreadCoroutine& record)
{
    try {
        record.m_Finished = record.m_Routine.Advance() == tessel::Routine::Status::Ended;
    } catch (...) {
        tessel::Log::CurrentException("a routine of ThreadCoroutines");
        record.m_Finished = true;
    }
}

ThreadCoroutines::Record ThreadCoroutines::StartCoroutine(tessel::Routine routine)
{
    std::lock_guard lock(m_Lock);
    auto record = std::make_shared<ThreadCoroutine>(std::move(routine));
    // Listed before its first step, so that a step which stops all routines finds this one too. If
    // it ends at once, it stays listed until the next tick.
    m_ThreadCoroutineList.push_back(record);
    Advance(*record);
    return record;
}

void ThreadCoroutines::StopCoroutine(const Record& record)
{
    std::lock_guard lock(m_Lock);
    record->m_Stopped = true;
    std::erase(m_ThreadCoroutineList, record); // a running tick holds it until its step is over
}

void ThreadCoroutines::StopAllCoroutines()
{
    std::lock_guard lock(m_Lock);
    for (const Record& record : m_ThreadCoroutineList)
        record->m_Stopped = true;
    m_ThreadCoroutineList.clear();
}

void ThreadCoroutines::OnDriver(float deltaTime)
{
    std::lock_guard lock(m_Lock);
    const std::vector<Record> records = m_ThreadCoroutineList; // a step may start and stop others
    // Goes from the newest to the oldest. The stop flag is read just before each step, so a
    // routine stopped earlier in this tick is skipped.
    for (size_t i = records.size(); i-- > 0;) {
        ThreadCoroutine& record = *records[i];
        if (!record.m_Stopped && !record.m_Finished && record.m_Routine.IsReady(deltaTime))
            Advance(record);
    }
    std::erase_if(m_ThreadCoroutineList, [](const Record& record) { return record->finished(); });
}

} // namespace TesselEx::NativeNetwork
