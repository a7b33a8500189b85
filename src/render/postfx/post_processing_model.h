// What a profile keeps of one effect: whether it is on, and its settings.
#pragma once
#include "engine/core/type.h"

class PostProcessingModel {
public:
    virtual ~PostProcessingModel() = default;
    virtual void Reset() = 0; // to the default settings; the switch stays
    virtual void OnValidate() {}

    bool enabled() const { return m_Enabled; }
    void SetEnabled(bool on) // cameras hear of it in their next frame
    {
        m_Enabled = on;
        if (on)
            OnValidate();
    }

    bool m_Enabled = false;
};

// Settings are a value, for scripts too: they read `settings`, change their copy and write it back.
template <class S>
class ModelWith : public PostProcessingModel {
public:
    using Settings = S;

    const Settings& settings() const { return m_Settings; }
    void SetSettings(const Settings& settings)
    {
        m_Settings = settings;
        OnValidate();
    }
    void Reset() override { SetSettings({}); }

private:
    Settings m_Settings;
};

// Describes the model, and begins the description of its settings as "<name>.Settings".
template <class Model>
tessel::Description<typename Model::Settings> DescribeModel(const std::string& name)
{
    using Settings = typename Model::Settings;
    tessel::Describe<Model, PostProcessingModel>(name.c_str())
        .template New<>()
        .Stored("m_Settings", &Model::settings, &Model::SetSettings)
        // A copy, and so is each record in it: change the copy, then assign it.
        .Property("settings", &Model::settings, &Model::SetSettings);
    auto settings = tessel::Describe<Settings>((name + ".Settings").c_str());
    settings.template New<>().StaticProperty(
        "defaultSettings", +[] { return Settings(); });
    return settings;
}
