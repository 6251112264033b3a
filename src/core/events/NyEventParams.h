#pragma once

#include "core/text/NyString.h"

class NyEventProcessor;
class NyObject;
class NyThread;

// What events carry. Each begins with the processor that it was posted on, null when it was sent, and the
// sender. A handler of plain notifications can be connected to any event that derives from them.
struct NyOnNotifyParams {
    NyEventProcessor* processor;
    NyObject* sender;
};

struct NyOnThreadNotifyParams {
    NyEventProcessor* processor;
    NyThread* sender;
};

struct NyOnClickParams : NyOnNotifyParams {
    int x;
    int y;
};

template <class Item>
struct NyOnItemParams : NyOnNotifyParams {
    Item item;
};

struct NyOnMenuParams : NyOnNotifyParams {
    NyObject* menu; // null when the item stands in the bar itself
    NyObject* item;
};

struct NyOnPluginParameterChangeParams : NyOnNotifyParams {
    NyObject* control;
    int parameter;
};

struct NyOnStringParams : NyOnNotifyParams {
    NyString text;
};
