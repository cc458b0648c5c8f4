#pragma once
#include "app/views/common/Item.h"

namespace fame {

/// A letter: as long as a finger rests on it, one after the other is given away.
class FameItem : public vz::Node
{
public:
    explicit FameItem(int64_t letter);
    void build() override;

    /// So many while it is held, and how many it were when the finger has gone.
    std::function<void(int64_t count)> onProgress, onUse;
    /// Nothing more can be taken.
    void stop() { holding_.stop(); }

    bool touched(const vz::Touch& touch) override;
    void refresh();
    /// Off: grey, as he is already as famous as one can be.
    void setWanted(bool wanted);

private:
    void give();

    int64_t letter_;
    int64_t count_ = 0;
    bool isWanted_ = true;
    Item* item_ = nullptr;
    vz::Timer holding_;
};

}
