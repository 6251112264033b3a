/*
 * Runs a function on a second thread while a modal window keeps the caller waiting. The end of the
 * thread closes the window with Ok, also after a failure, which is then thrown again in the
 * calling thread. Any other end of the window leaves it to the destructor of the worker to cancel
 * the work and wait for it.
 */
#include "controls/workers/RunOnWorker.h"

#include "controls/buttons/NyButton.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "core/NyException.h"
#include "core/threads/NyCancellation.h"
#include "core/threads/NyThread.h"

#include <exception>

namespace {

class Worker final : public NyThread {
public:
    explicit Worker(const std::function<void(const NyCancellation&)>& toDo)
        : work(toDo)
    {
        eventProcessor = &NyEventProcessor::Global();
    }
    // Has to wait here, while the members that the thread uses still exist.
    ~Worker() override { StopAndWait(); }

    void ThrowFailure()
    {
        // The thread writes the failure, so it may be read only after the thread has ended.
        Wait();
        if (failure)
            std::rethrow_exception(failure);
    }

private:
    int Thread() override
    {
        try {
            work(cancellation);
        } catch (...) {
            failure = std::current_exception();
        }
        return 0;
    }
    void WakeForStop() override { cancellation.Cancel(); }

    // Only a reference, so the function must outlive the worker. RunOnWorker sees to that by
    // keeping the worker as a local variable.
    const std::function<void(const NyCancellation&)>& work;
    NyCancellation cancellation;
    std::exception_ptr failure;
};

} // namespace

bool RunOnWorker(
    NyControl* owner, const NyString& information, const std::function<void(const NyCancellation&)>& work)
{
    constexpr int NoDefaultButton = -1;
    NyMessageDialogWindow window(owner, Translate("Wait please..."), NyContentHandle::FromString(information),
        NyContentHandle::FromStdBitmap(NyStdBitmap::Notice), 1, NoDefaultButton);
    NyButton& cancel = window.GetButton(0);
    cancel.SetContent(NyContentHandle::FromStringAndStdIcon(Translate("Cancel"), NyStdIcon::Cancel));
    cancel.modalValue = NyModalValue::Cancel;
    return RunOnWorker(window, work);
}

bool RunOnWorker(NyControl& window, const std::function<void(const NyCancellation&)>& work)
{
    window.WindowOptions().endsByItself = true;
    Worker worker(work);
    // Connected before the start, so that even work that ends at once closes the window.
    worker.finished.Connect(&window, [&] { window.EndModal(NyModalValue::Ok); });
    worker.Start();
    if (window.ShowModal() != NyModalValue::Ok)
        return false;
    worker.ThrowFailure();
    return true;
}
