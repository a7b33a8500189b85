// How stored bytes become assets, and when asynchronous work on assets ends.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/operation.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace tessel {

struct Assets {
    // Makes an asset from its stored bytes. None, with an error entry, when they are bad.
    using Maker = Asset* (*)(const std::string& name, std::string_view bytes);
    static void SetMaker(AssetKind kind, Maker maker); // counts for one run of the engine
    static Asset* Make(AssetKind kind, const std::string& name, std::string_view bytes);

    // Runs `work` in step 2 of the next frame, or so many frames later, or when somebody asks for the result before. An
    // operation that nobody holds any more is forgotten: nobody could let go of what it makes.
    template <class T>
    static std::shared_ptr<Operation<T>> Later(std::function<T()> work)
    {
        auto operation = std::make_shared<Operation<T>>(std::move(work));
        Enlist(operation);
        return operation;
    }
    inline static int s_DelayFrames = 0;

private:
    static void Enlist(std::shared_ptr<AsyncOp> operation);
};

} // namespace tessel
