// What sounds and movies share: the clock, the sound project, and the base of components that the frame drives.
#pragma once
#include "engine/scene/component.h"

#include <string>

namespace tessel {

struct DecrypterConfig {
    std::string m_Key;
    std::string m_AuthenticationFile;
    bool m_ForAudio = false, m_ForMovies = false;
};

struct Media {
    // Seconds, neither scaled nor capped. It moves in step 1 and stands still while the application is paused.
    static double Now();

    // Our files are not encrypted: this only notes that there is a key.
    static void InitDecrypter(const DecrypterConfig& config);
    static bool HasDecrypter();

    static bool RegisterProject(const std::string& path); // false, with an error entry, for a missing or faulty file
    static void UnregisterProject();
    static bool HasControl(const std::string& name); // the registered project names it

    static SceneObject* ManagerObject(); // the middleware's own object in the scene, made at first use
    static void Shutdown();              // every cue stops; project and key are forgotten
};

class MediaDriver : public Component {
public:
    virtual void InternalUpdate() {}
    virtual void InternalLateUpdate() {}

    void OnFrame() final { InternalUpdate(); }
    void OnLateFrame() final { InternalLateUpdate(); }
};

} // namespace tessel
