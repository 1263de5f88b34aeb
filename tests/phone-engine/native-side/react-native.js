// The native half of React Native, without its views.
const size = given.isTablet ? { width: 1194, height: 834 } : { width: 390, height: 844 };
const screen = { ...size, scale: 3, fontScale: 1 };
const insets = { top: 47, right: 0, bottom: 34, left: 0 };
const nothing = () => {};
const emitter = { addListener: nothing, removeListeners: nothing };
const has = (constants) => ({ getConstants: () => constants });
const known = (value) => (success) => phone.soon(() => success(value));

const callable = new Map();
function call(name, method, ...args) {
  const target = callable.get(name)();
  return target[method](...args);
}
const emit = (name, event) => call("RCTDeviceEventEmitter", "emit", name, event);

Object.assign(globalThis, {
  RN$Bridgeless: true,
  RN$registerCallableModule: (name, factory) => void callable.set(name, factory),
});

const sockets = {
  open: (id) => emit("websocketOpen", { id, protocol: "" }),
  message: (id, data) => emit("websocketMessage", { id, type: "text", data }),
  binary: (id, data) => emit("websocketMessage", { id, type: "binary", data }),
  closed: (id, code, reason) => emit("websocketClosed", { id, code, reason }),
  failed: (id, message) => emit("websocketFailed", { id, message }),
};
phone.on("socket", (event, ...args) => sockets[event](...args));

const links = {
  ...emitter,
  getInitialURL: async () => given.launchUrl ?? null,
  canOpenURL: async () => true,
  openURL: async (url) => phone.write("native", `opens ${url}`),
  openSettings: async () => {},
  sendIntent: async () => {},
};

const marks = new Map();
const modules = {
  // What the two systems ask of their phones has different names, so one phone can be both.
  PlatformConstants: has({
    Version: 36,
    Release: "16",
    Serial: "unknown",
    Fingerprint: "",
    Model: "Phone",
    Brand: "",
    Manufacturer: "",
    uiMode: "normal",
    forceTouchAvailable: false,
    interfaceIdiom: "phone",
    isDisableAnimations: false,
    isTesting: false,
    osVersion: "26.0",
    reactNativeVersion: { major: 0, minor: 88, patch: 2, prerelease: null },
    systemName: "iOS",
  }),
  DeviceInfo: has({ Dimensions: { window: screen, screen }, isIPhoneX_deprecated: true }),
  SourceCode: has({ scriptURL: "file:///app/main.jsbundle" }),
  I18nManager: has({ isRTL: false, doLeftAndRightSwapInRTL: true, localeIdentifier: "en_US" }),
  SettingsManager: { ...has({ settings: {} }), ...emitter, setValues: nothing, deleteValues: nothing },
  StatusBarManager: { ...has({ HEIGHT: insets.top }), ...emitter, setStyle: nothing, setHidden: nothing },
  AppState: {
    ...has({ initialAppState: "active" }),
    ...emitter,
    getCurrentAppState: known({ app_state: "active" }),
  },
  Appearance: { ...emitter, getColorScheme: () => "light", setColorScheme: nothing },
  AccessibilityManager: {
    ...emitter,
    getCurrentBoldTextState: known(false),
    getCurrentGrayscaleState: known(false),
    getCurrentInvertColorsState: known(false),
    getCurrentReduceMotionState: known(false),
    getCurrentReduceTransparencyState: known(false),
    getCurrentVoiceOverState: known(false),
    announceForAccessibility: nothing,
    setAccessibilityFocus: nothing,
  },
  ExceptionsManager: {
    reportException: ({ message, stack, componentStack, isFatal }) =>
      phone.write(
        isFatal ? "fatal" : "soft",
        message,
        stack
          .slice(0, 12)
          .map(({ methodName, lineNumber }) => `\n    ${methodName}:${lineNumber}`)
          .join(""),
        (componentStack ?? "").split("\n").slice(0, 12).join("\n"),
      ),
  },
  AccessibilityInfo: {
    ...emitter,
    isReduceMotionEnabled: known(false),
    isTouchExplorationEnabled: known(false),
    isAccessibilityServiceEnabled: known(false),
    isInvertColorsEnabled: known(false),
    isGrayscaleEnabled: known(false),
    isHighTextContrastEnabled: known(false),
    setAccessibilityFocus: nothing,
    announceForAccessibility: nothing,
  },
  DeviceEventManager: { invokeDefaultBackPressHandler: () => phone.write("native", "leaves the app") },
  DialogManagerAndroid: {
    ...has({
      buttonClicked: "buttonClicked",
      dismissed: "dismissed",
      buttonPositive: -1,
      buttonNegative: -2,
      buttonNeutral: -3,
    }),
    showAlert({ title, message, ...buttons }, fail, choose) {
      const keys = { buttonPositive: -1, buttonNegative: -2, buttonNeutral: -3 };
      const names = Object.keys(keys).filter((name) => name in buttons);
      phone.write("alert", title, message, ...names.map((name) => `[${buttons[name]}]`));
      phone.answer = (words) => choose("buttonClicked", keys[names.find((name) => buttons[name] === words)]);
    },
  },
  ToastAndroid: {
    ...has({ SHORT: 0, LONG: 1, TOP: 49, BOTTOM: 81, CENTER: 17 }),
    show: (message) => phone.write("toast", message),
    showWithGravity: (message) => phone.write("toast", message),
    showWithGravityAndOffset: (message) => phone.write("toast", message),
  },
  ActionSheetManager: {
    showActionSheetWithOptions: (options, done) => phone.soon(() => done(options.cancelButtonIndex ?? 0)),
  },
  AlertManager: {
    alertWithArgs({ title, message, buttons }, choose) {
      phone.write("alert", title, message, ...buttons.map((button) => `[${Object.values(button)[0]}]`));
      phone.answer = (words) => choose(Object.keys(buttons.find((button) => Object.values(button)[0] === words))[0]);
    },
  },
  Clipboard: { getString: async () => "", setString: nothing },
  FileReaderModule: { readAsDataURL: async () => "", readAsText: async () => "" },
  KeyboardObserver: emitter,
  SegmentFetcher: { fetchSegment: nothing },
  ShareModule: {},
  Vibration: { vibrate: nothing, cancel: nothing },
  IntentAndroid: links,
  LinkingManager: links,
  ImageLoader: {
    ...has({}),
    getSize: async () => [100, 100],
    prefetchImage: async () => true,
    queryCache: async () => ({}),
  },
  UIManager: { ...has({}), getConstantsForViewManager: () => ({}) },
  Networking: { ...emitter, sendRequest: nothing, abortRequest: nothing, clearCookies: nothing },
  WebSocketModule: {
    ...emitter,
    connect: (url, protocols, options, id) => phone.ask("connect", id, url, protocols),
    send: (text, id) => phone.ask("send", id, text),
    sendBinary: (base64, id) => phone.ask("sendBinary", id, base64),
    ping: nothing,
    close: (code, reason, id) => phone.ask("close", id, code, reason),
  },
  NativePerformanceCxx: {
    now: phone.now,
    timeOrigin: () => Date.now() - phone.now(),
    reportMark: (name, at) => void marks.set(name, at),
    reportMeasure: nothing,
    getMarkTime: (name) => marks.get(name),
    clearMarks: nothing,
    clearMeasures: nothing,
    getEntries: () => [],
    getEntriesByName: () => [],
    getEntriesByType: () => [],
    getEventCounts: () => [],
    getSimpleMemoryInfo: () => ({}),
    getReactNativeStartupTiming: () => ({}),
    getSupportedPerformanceEntryTypes: () => [1, 2],
  },
  NativeReactNativeFeatureFlagsCxx: {},
  NativeMicrotasksCxx: { queueMicrotask: (run) => void Promise.resolve().then(run) },
  NativeIdleCallbacksCxx: {
    requestIdleCallback: (run) => setTimeout(() => run({ didTimeout: false, timeRemaining: () => 10 }), 1),
    cancelIdleCallback: clearTimeout,
  },
};

const turbo = (name) => modules[name] ?? phone.miss(name);
Object.assign(globalThis, {
  __turboModuleProxy: turbo,
  nativeModuleProxy: new Proxy({}, { get: (_, name) => (typeof name === "string" ? turbo(name) : undefined) }),
  __nativeComponentRegistry__hasComponent: () => true,
});

const priorities = {
  unstable_ImmediatePriority: 1,
  unstable_UserBlockingPriority: 2,
  unstable_NormalPriority: 3,
  unstable_LowPriority: 4,
  unstable_IdlePriority: 5,
};
globalThis.nativeRuntimeScheduler = {
  ...priorities,
  unstable_scheduleCallback(priority, callback) {
    const task = { callback };
    const run = () => {
      const work = task.callback;
      task.callback = null;
      const rest = work?.(false);
      if (typeof rest !== "function") return;
      task.callback = rest;
      phone.soon(run);
    };
    phone.soon(run);
    return task;
  },
  unstable_cancelCallback: (task) => void (task.callback = null),
  unstable_now: phone.now,
  unstable_getCurrentPriorityLevel: () => priorities.unstable_NormalPriority,
  unstable_shouldYield: () => false,
  unstable_requestPaint: nothing,
};

const layout = { x: 0, y: 0, width: screen.width, height: screen.height };
Object.assign(phone, { screen, insets, layout, modules, emitter, emit, call });
