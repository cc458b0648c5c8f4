#pragma once
#include "vz/Node.h"
#include <string>

/// One picture above a dark screen. Whoever opens it also closes it, when told to.
class PictureView : public vz::Node
{
public:
    enum Kind { Plain, Upgrade }; // Upgrade: a hero's rise in quality, with its lights
    explicit PictureView(std::string picture, Kind kind = Plain);
    void build() override;

    void setCloseCallback(std::function<void()> close) { close_ = std::move(close); }
    Node* container() const { return container_; }

private:
    void close() const;

    std::string picture_;
    Kind kind_;
    std::function<void()> close_;
    Node* container_ = nullptr;
};
