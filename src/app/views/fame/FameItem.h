#pragma once
#include "app/views/common/Item.h"

namespace fame {

/// The letters for a hero. While the player holds a finger on them, they are given one after the other.
class FameItem : public vz::Node
{
public:
    explicit FameItem(int64_t letter);
    void build() override;

    /// `onProgress`: the number of letters so far, while the finger is down; `onUse`: the final number.
    std::function<void(int64_t count)> onProgress, onUse;
    /// Ends giving, when the hero can't take more.
    void stop() { holding_.stop(); }

    bool touched(const vz::Touch& touch) override;
    void refresh();
    /// Grey letters are for a hero with the highest level. The player can still tap them, and is told so.
    void setGray(bool gray);

private:
    void give();

    int64_t letter_;
    int64_t count_ = 0;
    bool isGray_ = false;
    Item* item_ = nullptr;
    vz::Timer holding_;
};

}
