import type { OsNotification } from "./os-notification";

export type DesktopWindowChromeMode = "native-mac" | "custom-windows" | "custom-linux";

type Unsubscribe = () => void;

/** What an application of the user's machine is to open. */
export interface DesktopOpenInput {
  editorId: string;
  workspacePath: string;
  filePath?: string;
  line?: number;
}

type Answer<Value> = Value | Promise<Value>;

export interface DesktopWindow {
  isFullscreen?: () => Answer<boolean>;
  isMaximized?: () => Answer<boolean>;
  /**
   * Calls the listener whenever the window gets another size, also by being maximized, by filling the screen, or by
   * returning from either.
   */
  onResized?: (listener: () => void) => Answer<Unsubscribe>;
  minimize?: () => Answer<void>;
  /** Maximizes the window, or gives it the size from before. */
  toggleMaximize?: () => Answer<void>;
  close?: () => Answer<void>;
  /** How the system's own part of the title bar suits the page. */
  updateChrome?: (look: { backgroundColor: string; trafficLightOffsetY: number }) => Answer<void>;
  setBadgeCount?: (count?: number) => Promise<void>;
  /** Tells of files that are dragged over the window from elsewhere. A shell without it leaves them to the page. */
  onDragDropEvent?: (listener: (event: { payload: DesktopDrag }) => void) => Promise<Unsubscribe>;
}

export interface DesktopDrag {
  type: "enter" | "over" | "leave" | "drop";
  /** Of a drop: where the files lie. */
  paths?: string[];
}

export interface DesktopDialog {
  ask?: (
    message: string,
    options: { title: string; okLabel: string; cancelLabel: string; kind: "warning" | "info" },
  ) => Promise<boolean | null>;
  /** The same with a box to tick, for what is not to be asked again. */
  askWithCheckbox?: (
    message: string,
    options: { title: string; okLabel: string; cancelLabel: string; checkboxLabel: string },
  ) => Promise<{ confirmed: boolean; dontAskAgain: boolean }>;
  /** Gives the path, or null when the dialog was put away. */
  open?: (options: { directory: boolean; multiple: boolean; createDirectory: boolean }) => Promise<unknown>;
}

/** The pages in the tabs of workspaces. */
export interface DesktopBrowserHost {
  /** Says which keys the shell hands to the app, in "browser-shortcut-input", although a page in a tab has the focus. */
  setShortcutPolicy?: (policy: object) => Answer<unknown>;
  /** Where the pages keep what they store. Begins with "persist:". */
  profilePartition?: string;
  /** Says which browser a page belongs to, now that it has a process. */
  registerAttachedBrowser?: (page: {
    browserId: string;
    workspaceId: string;
    webContentsId: number;
  }) => Promise<unknown>;
  unregisterWorkspaceBrowser?: (browserId: string) => Answer<unknown>;
  /** Null while no page is in front. */
  setWorkspaceActiveBrowser?: (active: { workspaceId: string; browserId: string | null }) => void;
  /** Removes what the pages have stored, those of these browsers and all others that share their profile. */
  clearProfile?: (browserIds: string[]) => Promise<unknown>;
  /** Does with a page what an agent asks for. */
  executeAutomationCommand?: (request: object) => Promise<unknown>;
}

/**
 * What the desktop shell puts into the page before the app starts. A member may be missing in an older shell: then
 * its feature is not offered.
 */
export interface DesktopHost {
  platform: "darwin" | "win32" | "linux";
  invoke?: (command: string, args?: Record<string, unknown>) => Promise<unknown>;
  events?: { on?: (name: string, listener: (event: unknown) => void) => Unsubscribe | Promise<Unsubscribe> | void };
  dialog?: DesktopDialog;
  notification?: {
    sendNotification?: (notification: OsNotification) => Promise<boolean>;
    /** Whether the system shows notifications of the app. */
    isSupported?: () => Promise<unknown>;
  };
  /** While it is told true, the keys of the window's own menu do nothing, so that the app can hear them. */
  menu?: { setCapturingShortcut?: (isCapturing: boolean) => void };
  editor?: {
    listTargets?: () => Promise<unknown>;
    openTarget?: (input: DesktopOpenInput) => Promise<unknown>;
  };
  opener?: { openUrl?: (url: string) => Promise<void> };
  agentNavigation?: { ready?: () => Promise<unknown> };
  getPendingOpenProject?: () => Promise<unknown>;
  browser?: DesktopBrowserHost;
  window?: {
    getCurrentWindow?: () => DesktopWindow | undefined;
    /** Opens another window, which begins with this project. Rejects when it could not. */
    openNew?: (options: { pendingOpenProjectPath: string }) => Promise<unknown>;
  };
}

export function getDesktopHost(): DesktopHost | null {
  return (globalThis as { desktop?: DesktopHost }).desktop ?? null;
}

export function isDesktopShellRuntime(): boolean {
  return getDesktopHost() !== null;
}

const chromeModes: Record<DesktopHost["platform"], DesktopWindowChromeMode> = {
  darwin: "native-mac",
  win32: "custom-windows",
  linux: "custom-linux",
};

/** Who draws the window's buttons: macOS at the top left, or the app at the top right. */
export function getDesktopWindowChromeMode(): DesktopWindowChromeMode | null {
  const host = getDesktopHost();
  return host && chromeModes[host.platform];
}

/** The answer is the shell's own and not yet checked. */
export async function invokeDesktopCommand(command: string, args?: Record<string, unknown>): Promise<unknown> {
  const invoke = getDesktopHost()?.invoke;
  if (!invoke) throw new Error(`This needs the desktop app: ${command}`);
  return invoke(command, args);
}
