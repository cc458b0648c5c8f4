#pragma once
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace heroes {

/// A window with a list; each row can have a button.
class ChoiceDialog : public LayerDialog
{
public:
    struct Row
    {
        vz::Ptr<Node> icon;
        std::string name;
        int quality = 1; // colours the name
        std::string words;
        std::string action = {}; // empty: no button
        std::function<void()> act = {};
        bool isGray = false;
        bool staysOpen = false;
    };
    using List = std::function<std::vector<Row>()>;

    /// A button below the list.
    struct FooterButton
    {
        std::string title;
        std::function<void()> act;
    };

    ChoiceDialog(std::string title, List list, std::string whenEmpty = "", FooterButton footer = {})
        : LayerDialog(std::move(title), {620, 500}), list_(std::move(list)), whenEmpty_(std::move(whenEmpty)),
          footer_(std::move(footer))
    {}
    void build() override;
    void refresh();

private:
    vz::Ptr<Node> cellOf(const Row& row);

    List list_;
    std::string whenEmpty_;
    FooterButton footer_;
    vz::GridView<Row>* rows_ = nullptr;
    vz::Label* empty_ = nullptr;
    vz::Timer refreshing_;
};

}
