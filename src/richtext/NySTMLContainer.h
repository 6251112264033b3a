/*
 * Holds a list of items and is an item itself, so that containers can nest.
 */
#pragma once

#include "richtext/NySTMLItem.h"

#include <memory>
#include <vector>

// Items, one below the other.
class NySTMLContainer : public NySTMLItem {
public:
    // The reference stays valid while a container holds the item, so the caller can go on filling
    // it in.
    template <class Item, class... Arguments>
    Item& Append(Arguments&&... arguments)
    {
        const auto item = std::make_shared<Item>(std::forward<Arguments>(arguments)...);
        children.push_back(item);
        return *item;
    }

    Size SizeForWidth(const NySTMLContext& context, int width) const override;
    int MinimalWidth(const NySTMLContext& context) const override;
    int SingleLineHeight(const NySTMLContext& context) const override;
    bool CanWrap() const override;
    // What does not fit is drawn below the rectangle.
    void Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const override;

protected:
    int ComputeHeight(const NySTMLContext& context, Size room) const override;

private:
    // Copying a container copies the pointers, so both share the items; const keeps them from
    // being changed through here.
    std::vector<std::shared_ptr<const NySTMLItem>> children;
};
