#include "gui/NyControlList.h"

#include "gui/NyControl.h"

void NyControlList::ActualiseAll() const
{
    for (NyControl* control : *this)
        control->Actualise();
}
