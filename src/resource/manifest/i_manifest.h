// A table that says where a short name is to be found.
#pragma once
#include <map>
#include <string>

struct IManifest {
    virtual ~IManifest() = default;
    virtual std::string GetPath(const std::string& name) const = 0; // empty: none
    // Adds the names that end with `pattern`, each with its place; the first place seen for a name stays.
    virtual void GetNames(const std::string& pattern, std::map<std::string, std::string>& files) const = 0;

protected:
    // Scripts that start the client are left out: nobody may load them like others.
    static bool IsStart(std::string_view name, const std::string& pattern)
    {
        return pattern.find(".lua") != pattern.npos && (name == "start" + pattern || name == "launch" + pattern);
    }
};
