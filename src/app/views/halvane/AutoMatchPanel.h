#pragma once
#include "app/models/halvane/HalvaneModel.h"
#include "app/views/common/kit.h"

namespace halvane {

/// Shown while the server looks for an opponent. Covers everything; the leader can cancel.
class AutoMatchPanel : public vz::Node
{
public:
    /// `since` is in seconds of the server's time.
    AutoMatchPanel(std::shared_ptr<HalvaneModel> model, int64_t since);
    void build() override;

private:
    void close(double seconds);

    std::shared_ptr<HalvaneModel> model_;
    int64_t since_;
    vz::Label* title_ = nullptr;
    vz::Button* cancel_ = nullptr;
};

}
