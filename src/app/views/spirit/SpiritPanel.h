#pragma once
#include "app/models/spirit/SpiritModel.h"
#include "app/views/common/LayerDialog.h"

namespace spirit {

/// Base of the windows of this feature. They are updated after each change.
class SpiritPanel : public LayerDialog
{
public:
    SpiritPanel(SpiritModel& model, std::string title, vz::Size size);
    void build() override;
    virtual void updateUI() = 0;

protected:
    /// The window's content, rebuilt after each change.
    vz::Node* sheet = nullptr;
    SpiritModel& model;
};

/// Where rows stand, one below the other.
struct Column
{
    vz::Vec2 at; // upper left corner of the first row
    float width, rowHeight;
};
/// The attributes that something grants, a row for each; with `next` also the values after an upgrade. Returns the y
/// at which another row can follow.
float attributeRows(vz::Node& on, const Column& column, const AttributeBonuses& now,
                    const AttributeBonuses* next = nullptr);
/// A row for anything else with a name and a value; unless `next` is empty, also the value after an upgrade.
void valueRow(vz::Node& on, vz::Vec2 at, vz::Size size, const std::string& name, const std::string& now,
              const std::string& next);

/// The items that a price in a table consists of.
Prizes itemsOf(std::string_view price);
/// The icons of a price, centred. A tap on one shows where to get more.
void showPrice(vz::Node& on, vz::Vec2 at, std::string_view price, float width = 82, float gap = 42);
bool canPay(std::string_view price);
/// Calls `act` if the player can pay; else shows where to get what is missing.
void pay(std::string_view price, const std::function<void()>& act);
/// A button for something that has a price. It is grey while the player can't pay; a tap then shows where to get what
/// is missing.
vz::Button* payButton(vz::Node& on, vz::Vec2 at, const std::string& title, std::string_view price,
                      std::function<void()> act, float width = 0);

}
