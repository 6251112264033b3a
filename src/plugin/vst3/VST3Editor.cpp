/*
 * Shows the plug-in's one editor in the views that a host makes. A view keeps the adapter alive by
 * a reference, and adapter.attachedView names the view that has the editor at present; another
 * view can neither close nor resize it. While that view is attached and its frame offers a run
 * loop, a timer on the host's loop empties the adapter's outbox, sends changes and asks for wanted
 * sizes. The host may call setFrame and attached in either order, as each starts the timer once
 * the other has been called.
 */
#include "plugin/vst3/VST3Editor.h"

using namespace Steinberg;
using VST3Editor = NyAudioPluginVST3Adapter::NyEditor;

namespace {

// In milliseconds, as registerTimer takes it: about 50 turns a second.
constexpr int TimerPeriod = 20;

// For an object that has one interface.
template <class Interface>
tresult Answer(Interface& self, const char* id, void** object)
{
    if (!id || !object)
        return kInvalidArgument;
    *object = FUnknown::Id.Equals(id) || Interface::Id.Equals(id) ? &self : nullptr;
    if (!*object)
        return kNoInterface;
    // The pointer handed out carries a reference of its own, which the caller has to release.
    self.addRef();
    return kResultOk;
}

int Distance(std::int64_t from, std::int64_t to)
{
    // Taken in 64 bits, so that edges far apart cannot overflow. A reversed rectangle has no
    // extent: from 300 to 100 gives -200, which becomes 0.
    return static_cast<int>(std::clamp<std::int64_t>(to - from, 0, NySizeLimits::Largest));
}

NyEditorSize SizeOf(const ViewRect& rect)
{
    return {Distance(rect.left, rect.right), Distance(rect.top, rect.bottom)};
}

} // namespace

// An object of its own, so that the host's hold on it keeps no view alive.
class VST3Editor::Timer final : public Linux::ITimerHandler {
public:
    explicit Timer(NyEditor& ofView)
        : view(&ofView)
    {
    }

    tresult queryInterface(const char* id, void** object) override
    {
        return Answer<ITimerHandler>(*this, id, object);
    }
    std::uint32_t addRef() override { return ++references; }
    std::uint32_t release() override
    {
        const std::uint32_t left = --references;
        if (left == 0)
            delete this;
        return left;
    }

    void onTimer() override
    {
        // Null once StopTimer has run, so a late tick from a host that still holds the timer does
        // nothing.
        if (view)
            Hold(view)->OnTimer(); // the host may let go of it in a call from there
    }

    NyEditor* view;

private:
    std::atomic<std::uint32_t> references = 1;
};

VST3Editor::NyEditor(NyAudioPluginVST3Adapter& ofAdapter)
    : adapter(ofAdapter)
{
    // The editor belongs to the adapter's plug-in, so the adapter must outlive each view that the
    // host still holds.
    adapter.addRef();
}

VST3Editor::~NyEditor()
{
    // For a host that drops the view without removing it. After a proper removal this finds
    // neither a timer nor the editor and changes nothing. It needs the adapter, whose reference
    // therefore goes last.
    removed();
    adapter.release();
}

tresult VST3Editor::queryInterface(const char* id, void** object)
{
    return Answer<IPlugView>(*this, id, object);
}

std::uint32_t VST3Editor::release()
{
    // Kept in a local, as the member is gone after the deletion.
    const std::uint32_t left = --references;
    if (left == 0)
        delete this;
    return left;
}

tresult VST3Editor::isPlatformTypeSupported(const char* type)
{
    return type && std::string_view(type) == kPlatformTypeX11EmbedWindowID ? kResultTrue : kResultFalse;
}

tresult VST3Editor::setFrame(IPlugFrame* newFrame)
{
    // The timer is registered with the run loop of the old frame, so it has to go before the frame
    // changes. A null frame leaves it stopped.
    StopTimer();
    frame = newFrame;
    if (HasEditor())
        StartTimer();
    return kResultOk;
}

tresult VST3Editor::attached(void* parent, const char*)
{
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::NyEditor::attached", kResultFalse, [&] {
        // The view that had the editor loses its timer first, so that two of them never serve the
        // outbox. If opening fails below, no view has the editor.
        if (NyEditor* const before = std::exchange(adapter.attachedView, nullptr))
            before->StopTimer();
        if (!Editor().Open(reinterpret_cast<std::uintptr_t>(parent)))
            return kResultFalse;
        adapter.attachedView = this;
        adapter.userThread = std::this_thread::get_id();
        StartTimer();
        return kResultOk;
    });
}

tresult VST3Editor::removed()
{
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::NyEditor::removed", kResultFalse, [&] {
        StopTimer();
        if (HasEditor()) {
            // Only the view that has the editor may close it: one that lost it to a later view
            // gets here too.
            adapter.attachedView = nullptr;
            Editor().Close();
            // No further tick will come, so what still waits is sent now.
            adapter.EmptyOutbox();
            adapter.SendChange();
        }
        return kResultOk;
    });
}

// The only way onto the host's thread. A descriptor would be quicker, but hosts treat those too differently.
void VST3Editor::StartTimer()
{
    void* found = nullptr;
    // Without a frame or a run loop hasTimer stays false, and values leave with the audio blocks
    // instead.
    if (!frame || frame->queryInterface(Linux::IRunLoop::Id.bytes, &found) != kResultOk || !found)
        return;
    runLoop.reset(static_cast<Linux::IRunLoop*>(found));
    timer.reset(new Timer(*this));
    adapter.hasTimer = runLoop->registerTimer(timer.get(), TimerPeriod) == kResultOk;
}

void VST3Editor::StopTimer()
{
    if (!timer)
        return;
    // The order matters: the timer is cut off from the view first, then unregistered while the run
    // loop is still held, and only then are both let go.
    adapter.hasTimer = false;
    timer->view = nullptr;
    runLoop->unregisterTimer(timer.get());
    timer.reset();
    runLoop.reset();
}

void VST3Editor::OnTimer()
{
    GuardEntrance("NyAudioPluginVST3Adapter::ChangeEditorSize", [&] {
        adapter.EmptyOutbox();
        adapter.SendChange();
        if (!timer) // the host has removed the view meanwhile
            return;
        // A timer exists only with a frame, so the check above covers the frame as well.
        if (const auto size = Editor().TakeWantedSize()) {
            ViewRect rect{0, 0, size->width, size->height};
            frame->resizeView(this, &rect);
        }
    });
}

tresult VST3Editor::getSize(ViewRect* rect)
{
    if (!rect)
        return kInvalidArgument;
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::NyEditor::NyEditor", kResultFalse, [&] {
        const std::optional<NyEditorSize> size = Editor().GetSize();
        if (!size)
            return kResultFalse;
        *rect = {0, 0, size->width, size->height};
        return kResultOk;
    });
}

tresult VST3Editor::onSize(ViewRect* rect)
{
    if (!rect)
        return kInvalidArgument;
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::NyEditor::NyEditor", kResultFalse, [&] {
        // A view without the editor may set the size only while no other view shows it.
        if (HasEditor() || !adapter.attachedView)
            Editor().SetSize(SizeOf(*rect));
        return kResultOk;
    });
}

tresult VST3Editor::checkSizeConstraint(ViewRect* rect)
{
    const std::optional<NyEditorSize> least = Editor().GetMinimalSize();
    if (!rect || !least)
        return kResultFalse;
    // The upper left corner stays. With a least width of 400, a rectangle from 10 to 200 gets its
    // right edge at 410.
    rect->right = std::max(rect->right, rect->left + least->width);
    rect->bottom = std::max(rect->bottom, rect->top + least->height);
    return kResultOk;
}

tresult VST3Editor::onKeyDown(char16_t key, std::int16_t keyCode, std::int16_t)
{
    return PassKey("NyAudioPluginVST3Adapter::NyEditor::onKeyDown", {true, keyCode, key});
}

tresult VST3Editor::onKeyUp(char16_t key, std::int16_t keyCode, std::int16_t)
{
    return PassKey("NyAudioPluginVST3Adapter::NyEditor::onKeyUp", {false, keyCode, key});
}

tresult VST3Editor::PassKey(const char* entrance, const HostKey& key)
{
    return GuardEntrance(entrance, false, [&] { return Editor().PassKey(key); }) ? kResultTrue : kResultFalse;
}
