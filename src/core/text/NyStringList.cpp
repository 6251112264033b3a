/*
 * Joins the texts in list order; an empty list gives an empty text.
 */
#include "core/text/NyStringList.h"

NyString NyStringList::Join(const NyString& separator) const
{
    NyString joined;
    for (int i = 0; i < Count(); ++i) {
        if (i > 0)
            joined.Append(separator);
        joined.Append((*this)[i]);
    }
    return joined;
}
