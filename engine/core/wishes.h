// Wishes, for a setting that several want to change at once: a camera's layers, fog, a material's shader.
//
//   Wishes<bool> s_Fog(&Lightmaps::GetFog, &Lightmaps::SetFog);
//   m_Fog = s_Fog.Want(false);          // for as long as m_Fog is held; m_Fog = {} takes it back
//
// The setting follows from the wishes that are there, and with the last one it is as it was before the first. Nobody
// remembers a value to write it back. Main thread only.
#pragma once
#include "engine/core/object.h"

#include <algorithm>
#include <functional>
#include <list>
#include <memory>

namespace tessel {

using Wish = std::shared_ptr<const void>;

// The newest wish counts. What others set meanwhile holds until the wishes change, and is the value without any.
template <class T>
struct Newest {
    using Value = T;
    using Wanted = T;
    static T Fulfil(const T&, const T& wanted) { return wanted; }
    static T Original(const T& original, const T& written, const T& found)
    {
        return found == written ? original : found;
    }
};

// Each bit for itself: of two wishes for one bit the newer counts. Bits that nobody wants to change belong to others.
template <class T>
struct Bits {
    using Value = T;
    struct Wanted {
        T m_On{}, m_Off{};
    };
    static T Fulfil(T value, const Wanted& wanted) { return (value & ~wanted.m_Off) | wanted.m_On; }
    static T Original(T original, T written, T found)
    {
        const T changed = written ^ found;
        return (original & ~changed) | (found & changed);
    }
};

template <class T, class Kind = Newest<T>>
class Wishes {
public:
    using Wanted = typename Kind::Wanted;

    Wishes(std::function<T()> read, std::function<void(const T&)> write)
        : m_Setting(std::make_shared<Setting>(std::move(read), std::move(write)))
    {
    }

    [[nodiscard]] Wish Want(Wanted wanted)
    {
        auto place = m_Setting->Add(std::move(wanted));
        return Wish(&*place, [setting = m_Setting, place](const void*) { setting->Remove(place); });
    }
    // In place of `held`, which may be none, and as the newest: for what changes all the time.
    void Renew(Wish& held, const Wanted& wanted)
    {
        if (!m_Setting->Replace(held.get(), wanted))
            held = Want(wanted);
    }
    bool Any() const { return !m_Setting->m_Wanted.empty(); }
    T Original() const { return m_Setting->Original(); } // the value without any wish
    // For whoever decides on that. Wishes stay over it.
    void SetOriginal(const T& value) { m_Setting->SetOriginal(value); }

private:
    template <class O, class U, class K>
    friend class WishesOf;

    struct Setting {
        Setting(std::function<T()> read, std::function<void(const T&)> write)
            : m_Read(std::move(read)), m_Write(std::move(write))
        {
        }
        T Original() const { return m_Wanted.empty() ? m_Read() : Kind::Original(m_Original, m_Written, m_Read()); }
        void SetOriginal(const T& value)
        {
            m_Original = value;
            Write();
        }
        auto Add(Wanted wanted)
        {
            m_Original = Original();
            const auto place = m_Wanted.insert(m_Wanted.end(), std::move(wanted));
            Write();
            return place;
        }
        bool Replace(const void* held, const Wanted& wanted)
        {
            const auto place = std::ranges::find_if(m_Wanted, [&](const Wanted& one) { return &one == held; });
            if (place == m_Wanted.end())
                return false;
            m_Original = Original();
            *place = wanted;
            m_Wanted.splice(m_Wanted.end(), m_Wanted, place);
            Write();
            return true;
        }
        void Remove(typename std::list<Wanted>::iterator place)
        {
            m_Original = Original();
            m_Wanted.erase(place);
            Write();
        }
        void Write()
        {
            T value = m_Original;
            for (const Wanted& wanted : m_Wanted)
                value = Kind::Fulfil(value, wanted);
            m_Written = value; // whoever hears of the change may take a wish back
            m_Write(value);
            m_Written = m_Read(); // a setting may take a value in its own way, or not at all
        }

        const std::function<T()> m_Read;
        const std::function<void(const T&)> m_Write;
        std::list<Wanted> m_Wanted; // oldest first
        T m_Original{}, m_Written{};
    };

    explicit Wishes(std::shared_ptr<Setting> setting) : m_Setting(std::move(setting)) {}

    std::shared_ptr<Setting> m_Setting;
};

// What the classes below have in common: they stay out of clones.
class AWishesOf {
public:
    AWishesOf(const AWishesOf&) = delete;
    AWishesOf& operator=(const AWishesOf&) = delete;

    // For whoever clones: each copy gets what its source has without any wish.
    static void LeaveOutOf(const CopyMap& copies);

protected:
    AWishesOf();
    virtual ~AWishesOf();
    virtual void GiveOriginals(const CopyMap& copies) = 0;
};

// The same for a setting that every object of a class has:
//
//   WishesOf<Camera, int, Bits<int>> s_Layers(&Camera::GetCullingMask, &Camera::SetCullingMask);
//   m_Layers = s_Layers[camera].Want({.m_Off = mask});
//
// Wishes for an object that has ended are kept and do nothing.
template <class O, class T, class Kind = Newest<T>>
class WishesOf : public AWishesOf {
public:
    WishesOf(std::function<T(const O&)> read, std::function<void(O&, const T&)> write)
        : m_Read(std::move(read)), m_Write(std::move(write))
    {
    }

    Wishes<T, Kind> operator[](O& object)
    {
        if (m_Objects.size() >= m_SweepAt) {
            std::erase_if(m_Objects, [](const auto& entry) { return entry.second.expired(); });
            m_SweepAt = 2 * m_Objects.size() + 16;
        }
        std::weak_ptr<Setting>& known = m_Objects[object.Id()];
        std::shared_ptr<Setting> setting = known.lock();
        if (!setting) {
            const auto read = [self = Ref<O>(&object), get = m_Read] { return self ? get(*self) : T{}; };
            const auto write = [self = Ref<O>(&object), set = m_Write](const T& value) {
                if (self)
                    set(*self, value);
            };
            setting.reset(new Setting(read, write)); // in one piece with its counts it would stay until the next sweep
            known = setting;
        }
        return Wishes<T, Kind>(setting);
    }

protected:
    void GiveOriginals(const CopyMap& copies) override
    {
        if (m_Objects.empty())
            return;
        for (const auto& [id, copy] : copies)
            if (const auto known = m_Objects.find(id); known != m_Objects.end())
                if (const auto setting = known->second.lock(); setting && !setting->m_Wanted.empty())
                    m_Write(*static_cast<O*>(copy), setting->Original());
    }

private:
    using Setting = typename Wishes<T, Kind>::Setting;

    const std::function<T(const O&)> m_Read;
    const std::function<void(O&, const T&)> m_Write;
    // By id. Whoever has a wish holds the setting: here it would hold the object, and passing assets end unheld.
    std::unordered_map<int32_t, std::weak_ptr<Setting>> m_Objects;
    size_t m_SweepAt = 16;
};

} // namespace tessel
