// The growable byte buffer that everything on the wire is written to and read from. One thread at a time.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace BaseUtil {

class NetBuffer {
public:
    static constexpr int32_t kLargest = 1 << 30; // growth beyond it throws std::length_error

    explicit NetBuffer(int32_t size = 256);                  // so much room, no bytes yet
    NetBuffer(uint8_t* array, int32_t size, int32_t length); // borrows the array until it has to grow
    NetBuffer(const NetBuffer& other);
    NetBuffer& operator=(const NetBuffer& other);

    uint8_t* bytes() { return m_Bytes; }
    const uint8_t* bytes() const { return m_Bytes; }
    int32_t length() const { return m_Length; }     // valid bytes
    int32_t capacity() const { return m_Capacity; } // behind `length` lies stale data

    void Clear() { m_Length = 0; }
    void Copy(const NetBuffer& source);
    void Resize(int32_t size);    // empties it, with exactly this capacity
    void Realloc(int32_t size);   // at least this capacity, by doubling; keeps the bytes
    void ResetTo(int32_t length); // sets the length, shorter too; new bytes are whatever lay there
    void ExpandTo(int32_t length) // never shortens
    {
        if (length > m_Capacity)
            Realloc(length);
        if (length > m_Length)
            m_Length = length;
    }
    void Append(const uint8_t* array, int32_t count); // of another buffer
    void Remove(int32_t index, int32_t count);        // moves what follows down

    std::string ToString() const; // "length 28"

private:
    std::unique_ptr<uint8_t[]> m_Own;
    uint8_t* m_Bytes = nullptr;
    int32_t m_Capacity = 0, m_Length = 0;
};

} // namespace BaseUtil
