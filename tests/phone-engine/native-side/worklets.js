// Animated values. A phone has a second JavaScript engine for them, beside the thread that draws; here both are one, which
// changes its globals when it changes sides.
const nothing = () => {};
const REACT_NATIVE = 1;
const UI = 2;

/** What goes from one side to the other is packed first: here into how it is unpacked again. */
const unpacking = new WeakMap();
const packAs = (unpackIt) => {
  const packed = {};
  unpacking.set(packed, unpackIt);
  return packed;
};
const pack = (value) => packAs(() => value);
const unpack = (value) => (unpacking.has(value) ? unpacking.get(value)() : value);

/**
 * A worklet is packed as its source and what it closes over, and its function is only named where the result is kept for
 * the next time. There it is found.
 */
const functions = new WeakMap();
const packWorklet = () => {
  const packed = packAs(() => functions.get(packed));
  return packed;
};
globalThis.WeakMap = class extends WeakMap {
  set(key, value) {
    if (typeof key === "function" && unpacking.has(value)) functions.set(value, key);
    return super.set(key, value);
  }
};

let isOnUI = false;
const soon = [];
const later = setTimeout;
/** What the other side has in these places, whatever the library sets there. */
const own = {
  __RUNTIME_KIND: UI,
  queueMicrotask: (run) => void soon.push(run),
};
/** Here it has what the library sets. */
const others = [
  ..."console setTimeout clearTimeout setImmediate clearImmediate setInterval clearInterval".split(" "),
  ..."requestAnimationFrame cancelAnimationFrame requestAnimationFrameFinalizer".split(" "),
];
const set = {};

function onUI(run) {
  if (isOnUI) return run();
  const before = Object.fromEntries([...Object.keys(own), ...others].map((name) => [name, globalThis[name]]));
  Object.assign(globalThis, set, own);
  isOnUI = true;
  try {
    const result = run();
    while (soon.length > 0) soon.shift()();
    return result;
  } finally {
    isOnUI = false;
    for (const name of others) set[name] = globalThis[name];
    Object.assign(globalThis, before);
  }
}

/** A value that both sides hold. It lives on the other one. */
function share(initial, decorate) {
  const value = { isHost: true, __shareableRef: true, value: unpack(initial) };
  const host = onUI(() => unpack(decorate)?.(value) ?? value);
  const there = (run) => (isOnUI ? run() : phone.soon(() => onUI(run)));
  return new Proxy(
    {},
    {
      get: (_, name) => (name === "set" ? (next) => there(() => host.set(next)) : host[name]),
      set(_, name, next) {
        there(() => void (host[name] = next));
        return true;
      },
    },
  );
}

const quiet = (known) => new Proxy(known, { get: (_, name) => known[name] ?? nothing });
const run = (worklet) => unpack(onUI(unpack(worklet)));
const runSoon = (worklet) => phone.soon(() => run(worklet));
const worklets = quiet({
  createSerializableUndefined: () => pack(undefined),
  createSerializableNull: () => pack(null),
  ...Object.fromEntries(
    "ArrayBuffer Boolean BigInt HostObject NonWorkletFunction Number String"
      .split(" ")
      .map((kind) => [`createSerializable${kind}`, pack]),
  ),
  createSerializableArray: (items) => packAs(() => items.map(unpack)),
  createSerializableObject: (fields, _, source) => pack(source),
  createSerializableLEGACY: (fields, source) => pack(source),
  createSerializableSet: (items) => packAs(() => new Set(items.map(unpack))),
  createSerializableMap: (keys, values) =>
    packAs(() => new Map(keys.map((key, at) => [unpack(key), unpack(values[at])]))),
  createSerializableError: (name, message) => pack(Object.assign(new Error(message), { name })),
  createSerializableRegExp: (source, flags) => pack(new RegExp(source, flags)),
  createSerializableWorklet: packWorklet,
  createShareable: (_, initial, isAtOnce, decorate) => ({ initial, decorate }),
  createSynchronizable: (value) => ({ held: unpack(value) }),
  synchronizableGetDirty: (box) => box.held,
  synchronizableGetBlocking: (box) => box.held,
  synchronizableSetBlocking: (box, value) => void (box.held = unpack(value)),
  synchronizableSetDirty: (box, value) => void (box.held = unpack(value)),
  scheduleOnUI: (jobs, args) =>
    phone.soon(() =>
      onUI(() => {
        const each = unpack(args);
        unpack(jobs).forEach((job, at) => job(...(each?.[at] ?? [])));
      }),
    ),
  runOnUISync: run,
  runOnRuntimeSyncWithId: (_, worklet) => run(worklet),
  scheduleOnRuntimeWithId: (_, worklet) => runSoon(worklet),
  scheduleOnRN: (fun, args) => phone.soon(() => fun(...(unpack(args) ?? []))),
  createWorkletRuntime: () => ({}),
  getStaticFeatureFlag: () => false,
  getUIRuntimeHolder: () => ({}),
  getUISchedulerHolder: () => ({}),
  isRuntimeAlive: () => true,
  getCurrentThreadId: () => 0,
});

phone.modules.WorkletsModule = {
  installTurboModule() {
    Object.assign(globalThis, {
      __workletsModuleProxy: worklets,
      __RUNTIME_KIND: REACT_NATIVE,
      // The library asks for one frame after the other, and draws in it all that waits for one.
      __nativeRequestAnimationFrame: (draw) => later(() => onUI(() => draw(phone.now())), 16),
      __drainMicrotasks: nothing,
      _getAnimationTimestamp: phone.now,
      _updateProps: nothing,
      _maybeFlushUIUpdatesQueue: nothing,
      _dispatchCommand: nothing,
      _setGestureState: nothing,
      _measure: () => ({ ...phone.layout, pageX: 0, pageY: 0 }),
      ...Object.fromEntries(
        "BigInt Boolean HostObject Null Number String Synchronizable Undefined"
          .split(" ")
          .map((kind) => [`_createSerializable${kind}`, pack]),
      ),
      _createSerializableArray: worklets.createSerializableArray,
    });
    Object.defineProperty(globalThis, "__shareableGuestUnpacker", {
      get:
        () =>
        (_, { initial, decorate }) =>
          share(initial, decorate),
      set: nothing,
    });
    return true;
  },
  start: () => true,
  toggleSlowAnimationsOnUIRuntime: () => false,
};
phone.modules.ReanimatedModule = {
  installTurboModule() {
    let last = 0;
    const proxy = quiet({
      getStaticFeatureFlag: () => false,
      registerEventHandler: () => ++last,
      registerSensor: () => -1,
      subscribeForKeyboardEvents: () => ++last,
      getSettledUpdates: () => [],
    });
    Object.assign(globalThis, { __reanimatedModuleProxy: proxy });
    return true;
  },
};
