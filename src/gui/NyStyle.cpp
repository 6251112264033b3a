/*
 * Finds the folder of the style definitions: the one set, else a default under the data path.
 */
#include "gui/NyStyle.h"

#include "core/files/NyFile.h"
#include "core/files/Paths.h"

NyString NyStyle::GetStyleDirectory() const
{
    if (!directory.IsEmpty())
        return directory;
    return CombinePath(NyFile::GetSystemPath(NyFile::SystemPathKind::Data), "NyStyles");
}
