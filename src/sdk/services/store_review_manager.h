// Asks the player to rate the game: in the store's own card, or on its page when that does not come.
#pragma once
#include "engine/core/routine.h"

#include <string>

namespace GameStore {

class StoreReviewManager {
public:
    void RequestSystemBasedReview(const std::string& storeID);
    void RequestStoreBasedReview(const std::string& storeID);
};

void DescribeStoreReview();

} // namespace GameStore
