/*
 * Dialogs for the player's look, each with a pending choice that is sent through a PlayerModel.
 * They keep a reference to that model, so it must outlive them.
 */
#pragma once
#include "app/models/profile/PlayerModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace profile {

/// Chooses the player's avatar and its frame.
class HeadChooser : public LayerDialog
{
public:
    HeadChooser(PlayerModel& model, const msg::QueryAvatarRes& owned);
    void build() override;

private:
    struct Cell
    {
        // An avatar or a frame, depending on the tab for which the cell was made.
        int64_t entry;
        bool isNew;
        bool isLocked;
        int64_t name, description; // texts
    };
    vz::Ptr<vz::Node> cellOf(const Cell& cell);
    void showList(int tab);
    void choose(const Cell& cell, vz::Node& icon);
    void highlight(vz::Node& icon);
    void showChosen(const Cell& cell);

    PlayerModel& model_;
    // A copy, so the caller's answer may go away; showList() reads it at each change of tab.
    msg::QueryAvatarRes owned_;
    enum Tab { HEADS, FRAMES };
    int tab_ = HEADS;
    // Pending until the button is pressed, as is frame_.
    int64_t avatar_;
    int64_t frame_;
    vz::Node* chosen_ = nullptr;
    vz::Ref<vz::Node> light_; // behind the chosen one
    vz::GridView<Cell>* list_ = nullptr;
};

/// Chooses the figure that other players see.
class FigureChooser : public LayerDialog
{
public:
    explicit FigureChooser(PlayerModel& model);
    void build() override;

private:
    void choose(int64_t model);

    PlayerModel& model_;
    // The pending model; 0 until choose() is first called.
    int64_t chosen_ = 0;
    vz::Node* stage_ = nullptr;
    vz::Button* ok_ = nullptr;
};

}
