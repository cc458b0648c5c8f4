#pragma once
#include <memory>

/// The model in this place of `app`, made at the first call: `getOrMake(app.friendsModel).requestMainData()`.
template<class Model>
Model& getOrMake(std::shared_ptr<Model>& place)
{
    if (!place)
        place = std::make_shared<Model>();
    return *place;
}
