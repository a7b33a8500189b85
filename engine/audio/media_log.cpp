/*
 * Collects media records in one shared queue until Take empties it, and hands each new one to the
 * handlers of s_OnRecord.
 */
#include "engine/audio/media_log.h"

#include "engine/audio/media.h"

#include <deque>

namespace tessel {

namespace {
constexpr size_t kMostRecords = 4096; // in a real run nobody takes them
std::deque<MediaRecord> s_Records;
} // namespace

void MediaLog::Write(MediaRecord::Kind kind, const std::string& name, float volume)
{
    const MediaRecord record{kind, name, volume, Media::Now()};
    if (s_Records.size() == kMostRecords)
        s_Records.pop_front();
    // Stored before the handlers run, so a handler that calls Take gets this record too.
    s_Records.push_back(record);
    s_OnRecord(record);
}

std::vector<MediaRecord> MediaLog::Take()
{
    auto records = std::exchange(s_Records, {});
    return {std::make_move_iterator(records.begin()), std::make_move_iterator(records.end())};
}

} // namespace tessel
