#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "vz/Json.h"

namespace vz {
class ScrollView;
}

/// The operators' notices, a tab for each, with a picture and sections of text. They are loaded each time the dialog
/// opens.
class NoticeDialog : public BaseConfirmDialog
{
public:
    NoticeDialog();
    void build() override;
    void left() override;

private:
    /// Requests the sections of the notice with this id, or the WHOLE_LIST.
    void request(const std::string& id, std::function<void(const vz::Json& data)> show);
    void showList(const vz::Json& data);
    void choose(int index);
    void showSections(int index, const vz::Json& sections);
    void showBanner(const std::string& address);

    vz::Json first_;
    vz::Json notices_;
    vz::ScrollView* column_ = nullptr;
    bool isAsking_ = false;
};
