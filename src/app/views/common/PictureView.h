#pragma once
#include "vz/Node.h"
#include <string>

/// A picture above a darkened screen. Whoever opens it sets a callback, which has to remove it after a tap.
class PictureView : public vz::Node
{
public:
    enum Kind { Plain, Upgrade }; // Upgrade: with the light effects for a hero's new quality
    explicit PictureView(std::string picture, Kind kind = Plain);
    void build() override;

    void setCloseCallback(std::function<void()> close) { closeCallback_ = std::move(close); }
    Node* container() const { return container_; }

private:
    void callOpener() const;

    std::string picture_;
    Kind kind_;
    std::function<void()> closeCallback_;
    Node* container_ = nullptr;
};
