#pragma once
#include "vz/ScrollView.h"
#include <iterator>

namespace vz {

struct GridOptions
{
    Size view;
    Size cell;       // empty: the size of the first cell
    int columns = 1; // in a grid that scrolls sideways: rows
    Vec2 gap;        // between cells; negative lets them overlap
    Insets margin;
    ScrollView::Way way = ScrollView::Way::Down;
    int atOnce = 8;   // cells created at once; the others follow, one a frame
    double pause = 0; // seconds between those that follow
};

/// A scrolling list or grid with a cell for each record. The cells of long lists are created over several frames, so
/// that a screen opens at once.
template<class Record>
class GridView : public ScrollView
{
public:
    using MakeCell = std::function<Ptr<Node>(const Record& record, int index)>;

    GridView(const GridOptions& options, MakeCell makeCell)
        : ScrollView(options.view, options.way), options_(options), makeCell_(std::move(makeCell))
    {
        options_.columns = std::max(options_.columns, 1); // callers may compute 0 for a narrow view
    }

    /// Replaces all records and scrolls to the top.
    template<class Records>
    void fill(const Records& records)
    {
        clear();
        refill(records);
    }
    /// Replaces all records and keeps the scroll position.
    template<class Records>
    void refill(const Records& records)
    {
        removeAll();
        for (auto& record : records)
            items_.push_back({record, nullptr});
        startFilling();
    }
    void insert(Record record, int index = -1)
    {
        auto at = index < 0 || index > count() ? items_.end() : items_.begin() + index;
        items_.insert(at, {std::move(record), nullptr});
        startFilling();
    }
    void removeAt(int index)
    {
        if (index < 0 || index >= count())
            return;
        if (items_[index].cell)
            items_[index].cell->remove();
        items_.erase(items_.begin() + index);
        arrange();
    }
    void clear()
    {
        removeAll();
        arrange();
        scrollTo(0);
    }
    /// Replaces the cell of a record that has changed.
    void refresh(int index, const Record& record)
    {
        if (index < 0 || index >= count())
            return;
        if (items_[index].cell)
            items_[index].cell->remove();
        items_[index] = {record, nullptr};
        createCell(index);
        arrange();
    }

    /// The room that so many records need in the direction in which the list scrolls.
    float lengthOf(int records) const
    {
        auto& o = options_;
        int lines = (records + o.columns - 1) / o.columns; // rows or, in a grid that scrolls sideways, columns
        float margins = isSideways() ? o.margin.left + o.margin.right : o.margin.top + o.margin.bottom;
        float cell = isSideways() ? o.cell.w : o.cell.h, gap = isSideways() ? o.gap.x : o.gap.y;
        return margins + static_cast<float>(lines) * (cell + gap) - (lines ? gap : 0);
    }
    int count() const { return static_cast<int>(items_.size()); }
    const Record& record(int index) const { return items_[index].record; }
    /// Null while the cell hasn't been created yet.
    template<class Cell = Node>
    Cell* cell(int index) const
    {
        return index >= 0 && index < count() ? static_cast<Cell*>(items_[index].cell.get()) : nullptr;
    }

    /// Called after all cells have been created.
    std::function<void()> onFilled;

private:
    struct Item
    {
        Record record;
        Ptr<Node> cell;
    };

    void removeAll()
    {
        filling_.stop();
        for (auto& item : items_)
            if (item.cell)
                item.cell->remove();
        items_.clear();
    }
    void startFilling()
    {
        filling_.stop();
        for (int made = 0; made < options_.atOnce; made++)
            if (!createNextCell())
                break;
        arrange();
        continueFilling();
    }
    void continueFilling()
    {
        if (std::ranges::all_of(items_, [](auto& item) { return item.cell != nullptr; })) {
            if (onFilled)
                nextFrame([this] { // when the screen that fills the list exists completely
                    if (onFilled)  // it may have been taken back
                        onFilled();
                });
            return;
        }
        filling_ = after(options_.pause, [this] {
            createNextCell();
            arrange();
            continueFilling();
        });
    }
    /// Creates the next missing cell, beginning with those in view. False when none is missing.
    bool createNextCell()
    {
        int first = firstInView();
        for (int i = 0; i < count(); i++)
            if (int next = (first + i) % count(); !items_[next].cell) {
                createCell(next);
                return true;
            }
        return false;
    }
    /// The first record that is in view, or 0 when the list is scrolled beyond its records.
    int firstInView() const
    {
        auto& o = options_;
        float step = isSideways() ? o.cell.w + o.gap.x : o.cell.h + o.gap.y;
        float passed = offset() - (isSideways() ? o.margin.left : o.margin.top);
        int first = step > 0 && passed > 0 ? static_cast<int>(passed / step) * o.columns : 0;
        return first < count() ? first : 0;
    }
    /// Creates the cell of a record. `arrange` then places it.
    void createCell(int index)
    {
        auto cell = makeCell_(items_[index].record, index);
        if (!cell) // the record has nothing to show; its place stays free
            cell = make<Node>();
        if (options_.cell.w <= 0) // no size was given: all cells get the room of the first one
            options_.cell = cell->size;
        items_[index].cell = cell;
        content()->attach(cell);
    }
    /// Sets the size of the content and places the cells.
    void arrange()
    {
        float length = lengthOf(count());
        if (isSideways())
            setContentSize({std::max(size.w, length), size.h});
        else
            setContentSize({size.w, std::max(size.h, length)});
        for (int i = 0; i < count(); i++)
            if (auto& cell = items_[i].cell)
                cell->position = cornerOf(i) + Vec2{options_.cell.w * cell->anchor.x, options_.cell.h * cell->anchor.y};
    }
    /// The lower left corner of a record's cell.
    Vec2 cornerOf(int index) const
    {
        auto& o = options_;
        int column = index % o.columns, row = index / o.columns;
        if (isSideways())
            std::swap(column, row);
        return {o.margin.left + static_cast<float>(column) * (o.cell.w + o.gap.x),
                content()->size.h - o.margin.top - static_cast<float>(row) * (o.cell.h + o.gap.y) - o.cell.h};
    }

    GridOptions options_;
    MakeCell makeCell_;
    std::vector<Item> items_;
    Timer filling_;
};

}
