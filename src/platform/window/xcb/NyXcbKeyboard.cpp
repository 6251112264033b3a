/*
 * Turns the scan codes and raw state of key events into the program's own keys, modifiers and
 * characters, using xkbcommon and the keyboard map of the X server. The constructor subscribes to
 * changes of that map. Translate loads the map when a key first needs it, and Notice discards it
 * when the server announces a change, so that the next key loads the new one. Composing of
 * characters from several keys is kept in a separate state, which survives such a reload.
 */
#include "platform/window/xcb/NyXcbKeyboard.h"

#include <xkbcommon/xkbcommon-x11.h>

#define explicit isExplicit // the name of a field in this header of C
#include <xcb/xkb.h>
#undef explicit

namespace {

// The Delete key yields this as its character, but it is a command and not text, so Translate
// holds it back.
constexpr char32_t DeleteCharacter = 0x7F;

// In the state that comes with a key.
constexpr int ModifierBits = 0xFF;
constexpr int LayoutShift = 13;
// Bits 13 and 14, so 0x6000. A state of 0x2010 means layout 1 with modifier bit 0x10.
constexpr int LayoutBits = 3 << LayoutShift;

// Unused places in the list of symbols are 0, which is also XKB_KEY_NoSymbol; KeyOf has to allow
// for that.
struct NamedKey {
    int key;
    xkb_keysym_t symbols[3];
};

constexpr NamedKey NamedKeys[] = {
    {NyKey::Backspace, {XKB_KEY_BackSpace}},
    {NyKey::Tab, {XKB_KEY_Tab, XKB_KEY_KP_Tab, XKB_KEY_ISO_Left_Tab}},
    {NyKey::Enter, {XKB_KEY_Return, XKB_KEY_KP_Enter}},
    {NyKey::Shift, {XKB_KEY_Shift_L, XKB_KEY_Shift_R}},
    {NyKey::Ctrl, {XKB_KEY_Control_L, XKB_KEY_Control_R}},
    {NyKey::Alt, {XKB_KEY_Alt_L, XKB_KEY_Alt_R}},
    {NyKey::Pause, {XKB_KEY_Pause}},
    {NyKey::Escape, {XKB_KEY_Escape}},
    {NyKey::Space, {XKB_KEY_space, XKB_KEY_KP_Space}},
    {NyKey::PageUp, {XKB_KEY_Page_Up, XKB_KEY_KP_Page_Up}},
    {NyKey::PageDown, {XKB_KEY_Page_Down, XKB_KEY_KP_Page_Down}},
    {NyKey::End, {XKB_KEY_End, XKB_KEY_KP_End}},
    {NyKey::Home, {XKB_KEY_Home, XKB_KEY_KP_Home}},
    {NyKey::Left, {XKB_KEY_Left, XKB_KEY_KP_Left}},
    {NyKey::Up, {XKB_KEY_Up, XKB_KEY_KP_Up}},
    {NyKey::Right, {XKB_KEY_Right, XKB_KEY_KP_Right}},
    {NyKey::Down, {XKB_KEY_Down, XKB_KEY_KP_Down}},
    {NyKey::Insert, {XKB_KEY_Insert, XKB_KEY_KP_Insert}},
    {NyKey::Delete, {XKB_KEY_Delete, XKB_KEY_KP_Delete}},
    {NyKey::ContextMenu, {XKB_KEY_Menu}},
    {NyKey::Multiply, {XKB_KEY_KP_Multiply}},
    {NyKey::Divide, {XKB_KEY_KP_Divide}},
    {NyKey::Plus, {XKB_KEY_plus, XKB_KEY_KP_Add}},
    {NyKey::Comma, {XKB_KEY_comma, XKB_KEY_KP_Separator}},
    {NyKey::Minus, {XKB_KEY_minus, XKB_KEY_KP_Subtract}},
    {NyKey::Period, {XKB_KEY_period, XKB_KEY_KP_Decimal}},
};

// A run of symbols, both ends included, that maps to equally consecutive keys. XKB_KEY_c lies 2
// after XKB_KEY_a and so becomes 'C'.
struct KeyRow {
    int firstKey;
    xkb_keysym_t first;
    xkb_keysym_t last;
};

constexpr KeyRow KeyRows[] = {
    {'A', XKB_KEY_a, XKB_KEY_z},
    {'A', XKB_KEY_A, XKB_KEY_Z},
    {'0', XKB_KEY_0, XKB_KEY_9},
    {'0', XKB_KEY_KP_0, XKB_KEY_KP_9},
    {NyKey::F1, XKB_KEY_F1, XKB_KEY_F24},
};

int KeyOf(xkb_keysym_t symbol)
{
    for (const KeyRow& row : KeyRows) {
        if (symbol >= row.first && symbol <= row.last)
            return row.firstKey + static_cast<int>(symbol - row.first);
    }
    for (const NamedKey& named : NamedKeys) {
        // Without the first test, NoSymbol would match the empty places of the first entry and
        // pass for Backspace.
        if (symbol != XKB_KEY_NoSymbol && std::ranges::count(named.symbols, symbol) > 0)
            return named.key;
    }
    return NyKey::None;
}

std::uint8_t ModifierOf(int key)
{
    switch (key) {
    case NyKey::Shift:
        return NyModifier::Shift;
    case NyKey::Ctrl:
        return NyModifier::Ctrl;
    case NyKey::Alt:
        return NyModifier::Alt;
    default:
        return 0;
    }
}

// The host need not have set its locale. Only the tables of UTF-8 locales can be read.
const char* ComposeLocale()
{
    // A variable that names no UTF-8 locale is passed over instead of deciding: with LC_ALL=C and
    // LANG=de_DE.UTF-8 the result is de_DE.UTF-8.
    for (const char* variable : {"LC_ALL", "LC_CTYPE", "LANG"}) {
        const char* const locale = std::getenv(variable);
        if (locale && std::string_view(locale).ends_with(".UTF-8"))
            return locale;
    }
    return "en_US.UTF-8";
}

} // namespace

NyXcbKeyboard::NyXcbKeyboard(NyXcbConnection& connection)
    : server(connection)
{
    // This must precede all other requests to the extension. It also yields the event number, and
    // the other methods take 0 there to mean that the extension cannot be used.
    if (!xkb_x11_setup_xkb_extension(server, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
            XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &eventType, nullptr))
        return;
    constexpr std::uint16_t Changes = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr std::uint16_t WholeMap = 0xFF;
    xcb_xkb_select_events(server, XCB_XKB_ID_USE_CORE_KBD, Changes, 0, Changes, WholeMap, WholeMap, nullptr);
    // A held key then repeats as presses only. By default each repeat also brings a release, which
    // would look as if the key had been let go.
    constexpr std::uint32_t Repeat = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    xcb_discard_reply(
        server, xcb_xkb_per_client_flags(server, XCB_XKB_ID_USE_CORE_KBD, Repeat, Repeat, 0, 0, 0).sequence);
}

// Only discards the state. Several changes in a row thus cost a single reload, at the next key.
void NyXcbKeyboard::Notice(const xcb_generic_event_t& event)
{
    if (eventType != 0 && NyXcbConnection::TypeOf(event) == eventType)
        state.reset();
}

bool NyXcbKeyboard::LoadKeymap()
{
    // The context and the compose table are made once and kept across changes of the map. The
    // include paths are left out because the map comes from the server and not from files.
    if (!context && eventType != 0) {
        context.reset(xkb_context_new(XKB_CONTEXT_NO_DEFAULT_INCLUDES));
        LoadComposeTable();
    }
    if (!context)
        return false;
    const Owned<xkb_keymap> keymap(
        xkb_x11_keymap_new_from_device(
            context.get(), server, xkb_x11_get_core_keyboard_device_id(server), XKB_KEYMAP_COMPILE_NO_FLAGS),
        xkb_keymap_unref);
    // The state holds its own reference to the map, so the local one may go. After a failure the
    // state stays null, and the next key tries again.
    state.reset(keymap ? xkb_state_new(keymap.get()) : nullptr);
    return state != nullptr;
}

void NyXcbKeyboard::LoadComposeTable()
{
    if (!context)
        return;
    xkb_context_set_log_level(context.get(), XKB_LOG_LEVEL_CRITICAL);
    const Owned<xkb_compose_table> table(
        xkb_compose_table_new_from_locale(context.get(), ComposeLocale(), XKB_COMPOSE_COMPILE_NO_FLAGS),
        xkb_compose_table_unref);
    // Without a table there is no compose state, and Type then takes each key by itself.
    compose.reset(table ? xkb_compose_state_new(table.get(), XKB_COMPOSE_STATE_NO_FLAGS) : nullptr);
}

void NyXcbKeyboard::Translate(NyDisplayEvent& event)
{
    // Without a map the event keeps its raw scan code and state but gets no key and no text.
    if (!state && !LoadKeymap())
        return;
    const xkb_mod_mask_t modifiers = event.keyState & ModifierBits;
    const xkb_layout_index_t layout = (event.keyState & LayoutBits) >> LayoutShift;
    // The event's state replaces everything the last key left behind, so no earlier press or
    // release has to be tracked.
    xkb_state_update_mask(state.get(), modifiers, 0, 0, 0, 0, layout);
    event.key = FindKey(event.scanCode);
    if (event.kind == NyDisplayEvent::Kind::KeyUp) {
        // The server's state predates the key, so a released Shift still counts as held and must
        // be removed, just as a pressed one is added below.
        event.pointer.modifiers &= ~ModifierOf(event.key);
        return;
    }
    event.pointer.modifiers |= ModifierOf(event.key);
    // Called for every press, even if the character is then dropped, because it also advances the
    // compose sequence. Releases never get here, or each key would be fed twice.
    const char32_t character = Type(event.scanCode);
    if (character != 0 && character != DeleteCharacter && !(event.pointer.modifiers & NyModifier::Alt))
        event.text = character;
}

// Shift+1 is still the key 1, and Ctrl+C works with Cyrillic letters too.
int NyXcbKeyboard::FindKey(xkb_keycode_t scanCode) const
{
    // The symbol under the current modifiers comes first, so that keypad keys follow Num Lock.
    if (const int key = KeyOf(xkb_state_key_get_one_sym(state.get(), scanCode)))
        return key;
    xkb_keymap* const keymap = xkb_state_get_keymap(state.get());
    const xkb_layout_index_t current = xkb_state_key_get_layout(state.get(), scanCode);
    const xkb_layout_index_t layouts = xkb_keymap_num_layouts_for_key(keymap, scanCode);
    // Starts with the current layout and wraps around: with layout 1 of 3 the order is 1, 2, 0. In
    // each, the plain level precedes the shifted one, so that Shift+1, whose '!' is no known key,
    // is found as '1'. A key without layouts skips the loop, and with it the division by 0.
    for (xkb_layout_index_t i = 0; i < layouts; ++i) {
        for (const xkb_level_index_t level : {0, 1}) {
            const xkb_keysym_t* symbols = nullptr;
            const int count =
                xkb_keymap_key_get_syms_by_level(keymap, scanCode, (current + i) % layouts, level, &symbols);
            if (const int key = count == 1 ? KeyOf(*symbols) : NyKey::None)
                return key;
        }
    }
    return NyKey::None;
}

// 0 for a key that types nothing, or nothing yet.
char32_t NyXcbKeyboard::Type(xkb_keycode_t scanCode)
{
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state.get(), scanCode);
    // A dead acute accent leaves the sequence unfinished and gives 0; a following e completes it
    // and gives é. A key that breaks the sequence also gives 0. Modifier keys are not accepted by
    // the sequence, so Shift can be pressed in the middle of one.
    if (compose && xkb_compose_state_feed(compose.get(), symbol) == XKB_COMPOSE_FEED_ACCEPTED) {
        const xkb_compose_status status = xkb_compose_state_get_status(compose.get());
        if (status == XKB_COMPOSE_COMPOSED)
            return xkb_keysym_to_utf32(xkb_compose_state_get_one_sym(compose.get()));
        if (status != XKB_COMPOSE_NOTHING)
            return 0;
    }
    return xkb_state_key_get_utf32(state.get(), scanCode);
}
