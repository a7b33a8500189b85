// Loads resources by their names for a component: only the one asked for last counts.
#pragma once
#include "engine/core/turn.h"
#include "src/resource/res_request.h"

class NewestLoad {
public:
    explicit NewestLoad(const tessel::Component* owner) : m_Loads(owner) {}

    // Gives up what is under way. `arrived` gets the handle, without an object when there is none, and keeps it; it
    // does not come when this load is given up, replaced or outlived. Scripts run in a load, and in what is made of it:
    // the turn tells `arrived` whether it still counts.
    using Arrived = std::function<void(const ResRequestPtr& request, const tessel::Turn& turn)>;
    void Start(const std::string& name, LoadType loadType, bool isAsync, Arrived arrived);
    void GiveUp();
    bool IsUnderWay() const { return m_Loads.IsTaken(); } // until `arrived` has ended

private:
    static tessel::Routine LoadLater(std::string name, LoadType loadType, ResRequestPtr request, tessel::Turn turn,
                                     NewestLoad* self, Arrived arrived);
    void Arrive(const ResRequestPtr& request, const tessel::Turn& turn, const Arrived& arrived);

    tessel::Turns m_Loads;
    ResRequestPtr m_Request; // on its way over some frames
};
