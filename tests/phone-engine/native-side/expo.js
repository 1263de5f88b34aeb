// Expo's native modules.
const nothing = () => {};

class EventEmitter {
  #listeners = new Map();
  addListener(name, listener) {
    if (!this.#listeners.has(name)) this.#listeners.set(name, new Set());
    this.#listeners.get(name).add(listener);
    return { remove: () => this.removeListener(name, listener) };
  }
  removeListener(name, listener) {
    this.#listeners.get(name)?.delete(listener);
  }
  removeAllListeners(name) {
    this.#listeners.delete(name);
  }
  emit(name, ...args) {
    for (const listener of new Set(this.#listeners.get(name))) listener(...args);
  }
  listenerCount(name) {
    return this.#listeners.get(name)?.size ?? 0;
  }
}
class NativeModule extends EventEmitter {}
class SharedObject extends EventEmitter {
  release() {}
}
class SharedRef extends SharedObject {}

const module = (members) => Object.assign(new NativeModule(), members);
const random = (size) => phone.ask("random", size);
const secrets = phone.openShelf("secrets");
const uuid = () => phone.ask("uuid");

/** On the world's own SQLite, which answers at once. */
class NativeDatabase {
  constructor(path) {
    this.path = path;
  }
  async initAsync() {}
  async closeAsync() {}
  async isInTransactionAsync() {
    return phone.ask("isInTransaction", this.path);
  }
  async execAsync(source) {
    phone.ask("sql", this.path, source);
  }
  async prepareAsync(statement, source) {
    statement.source = source;
    return statement;
  }
}
class NativeStatement {
  async runAsync(database, values) {
    const { rows, ...result } = phone.ask("sql", database.path, this.source, Object.values(values));
    this.result = { ...result, rows: rows.slice(1) };
    return { ...result, firstRowValues: rows[0] ?? [] };
  }
  async stepAsync() {
    return this.result.rows.shift() ?? null;
  }
  async getAllAsync() {
    return this.result.rows.splice(0);
  }
  async getColumnNamesAsync() {
    return this.result.columns;
  }
  async resetAsync() {}
  async finalizeAsync() {}
}

const fonts = new Set();
let copied = "";
const granted = { granted: true, status: "granted", canAskAgain: true, expires: "never" };
const modules = {
  ExpoApplication: module({
    applicationId: "app",
    applicationName: "Phone",
    nativeApplicationVersion: "0",
    nativeBuildVersion: "0",
  }),
  ExpoAsset: module({ downloadAsync: async (url) => url }),
  ExpoClipboard: module({
    getStringAsync: async () => copied,
    setStringAsync: async (text) => {
      copied = text;
      return true;
    },
    hasStringAsync: async () => copied !== "",
  }),
  ExpoFontLoader: module({
    getLoadedFonts: () => [...fonts],
    loadAsync: async (name) => void fonts.add(name),
    loadFontFamilyAsync: async (name) => void fonts.add(name),
  }),
  ExpoGlassEffect: module({ isLiquidGlassAvailable: false, isGlassEffectAPIAvailable: false }),
  ExpoHead: module({
    activities: {},
    getLaunchActivity: () => null,
    createActivity: nothing,
    clearActivitiesAsync: async () => {},
    suspendActivity: nothing,
    revokeActivity: nothing,
  }),
  ExpoKeepAwake: module({ activate: async () => true, deactivate: async () => true }),
  ExpoLinking: module({ getLinkingURL: () => given.launchUrl ?? null, clearInitialURL: nothing }),
  ExpoLocalization: module({
    getLocales: () => [
      {
        languageTag: "en-US",
        languageCode: "en",
        languageScriptCode: null,
        regionCode: "US",
        languageRegionCode: "US",
        textDirection: "ltr",
        decimalSeparator: ".",
        digitGroupingSeparator: ",",
        measurementSystem: "us",
        temperatureUnit: "fahrenheit",
        currencyCode: "USD",
        currencySymbol: "$",
      },
    ],
    getCalendars: () => [{ calendar: "gregory", timeZone: "Europe/London", uses24hourClock: false, firstWeekday: 1 }],
  }),
  ExpoScreenOrientation: module({ lockAsync: async () => {}, getOrientationAsync: async () => 1 }),
  ExpoSplashScreen: module({
    setOptions: nothing,
    hide: nothing,
    hideAsync: async () => {},
    internalMaybeHideAsync: async () => {},
    preventAutoHideAsync: async () => true,
    internalPreventAutoHideAsync: async () => {},
  }),
  ExpoStatusBar: module({ getVerticalBarEdge: () => null, setVerticalBarBehavior: nothing }),
  ExpoNotificationsEmitter: module({
    getLastNotificationResponse: () =>
      given.tappedNotification
        ? {
            actionIdentifier: "expo.modules.notifications.actions.DEFAULT",
            notification: {
              date: Date.now(),
              request: { identifier: "tapped", content: { data: given.tappedNotification }, trigger: null },
            },
          }
        : null,
    clearLastNotificationResponse: nothing,
  }),
  ExpoNotificationsHandlerModule: module({ handleNotificationAsync: async () => {} }),
  ExpoNotificationPermissionsModule: module({
    getPermissionsAsync: async () => granted,
    requestPermissionsAsync: async () => granted,
  }),
  ExpoBackgroundNotificationTasksModule: module({}),
  ExpoNotificationCategoriesModule: module({}),
  ExpoNotificationChannelManager: module({
    getNotificationChannelsAsync: async () => [],
    setNotificationChannelAsync: async () => null,
  }),
  ExpoNotificationChannelGroupManager: module({}),
  ExpoNotificationPresenter: module({}),
  ExpoNotificationScheduler: module({}),
  ExpoRouterNativeLinkPreview: module({}),
  ExpoRouterToolbarModule: module({}),
  ExpoFetchModule: module({ NativeRequest: SharedObject, NativeResponse: SharedObject }),
  ExpoBadgeModule: module({ getBadgeCountAsync: async () => 0, setBadgeCountAsync: async () => true }),
  ExpoPushTokenManager: module({ getDevicePushTokenAsync: async () => "token" }),
  NotificationsServerRegistrationModule: module({
    getInstallationIdAsync: async () => uuid(),
    getRegistrationInfoAsync: async () => null,
    setRegistrationInfoAsync: async () => {},
  }),
  ExpoSQLite: module({
    NativeDatabase,
    NativeStatement,
    defaultDatabaseDirectory: "databases",
    bundledExtensions: {},
    ensureDatabasePathExistsAsync: async () => {},
  }),
  ExponentConstants: module({
    appOwnership: null,
    executionEnvironment: "bare",
    manifest: phone.ask("manifest"),
    sessionId: uuid(),
    statusBarHeight: phone.insets.top,
    systemFonts: [],
    deviceName: "Phone",
    platform: { ios: { buildNumber: "1", userInterfaceIdiom: "handset" } },
    getWebViewUserAgentAsync: async () => "",
  }),
  ExpoCrypto: module({
    getRandomValues: (array) => void array.set(random(array.length)),
    getRandomBytes: (size) => Uint8Array.from(random(size)),
    randomUUID: uuid,
  }),
  ExpoCryptoAES: module({ EncryptionKey: class extends SharedObject {}, SealedData: class extends SharedObject {} }),
  ExpoSecureStore: module({
    getValueWithKeyAsync: async (key) => secrets.get(key),
    setValueWithKeyAsync: async (value, key) => void secrets.set([[key, value]]),
    deleteValueWithKeyAsync: async (key) => void secrets.delete([key]),
  }),
};

globalThis.expo = {
  EventEmitter,
  NativeModule,
  SharedObject,
  SharedRef,
  modules: new Proxy(modules, {
    get: (_, name) => modules[name] ?? (typeof name === "string" ? phone.miss(name) : null),
  }),
  uuidv4: uuid,
  getViewConfig: (name) => ({
    validAttributes: {},
    directEventTypes: name === "ExpoCamera" ? { topBarcodeScanned: { registrationName: "onBarcodeScanned" } } : {},
  }),
  reloadAppAsync: async () => phone.write("native", "reloads"),
  installOnUIRuntime: nothing,
};
