#include "gui/NyControlInvalidator.h"

#include "gui/windows/NyWindows.h"

NyControlInvalidator::NyControlInvalidator(NyControl* repainted)
    : control(repainted)
{
    NyWindows::Get().Register(*this);
}

NyControlInvalidator::~NyControlInvalidator()
{
    if (NyWindows* windows = NyWindows::Find())
        windows->Unregister(*this);
}

void NyControlInvalidator::Process()
{
    if (isMarked.exchange(false, std::memory_order_acquire) && control)
        control->Invalidate();
}
