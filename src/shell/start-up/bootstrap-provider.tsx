/*
 * Starts the host store and the daemon service when the provider mounts, and condenses their
 * progress into one state that splash, boundary and routes read through context. Both live outside
 * React and are watched by subscription. What they report becomes a startup blocker, and from that
 * follow the error text, the readiness and whether the give-up timer runs.
 */
import { createContext, use, useEffect, useMemo, useState, useSyncExternalStore, type ReactNode } from "react";
import { AppState } from "react-native";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { subscribeNetworkReturn } from "@/device/network-return";
import { getDaemonStartService } from "@/host-runtime/desktop-daemon/daemon-start-service";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { loadSettingsFromStorage } from "@/ui/settings/app-settings";
import { bindHostRuntimeAppState, startHostRuntimeBootstrap } from "./host-runtime-bootstrap";
import {
  resolveStartupBlocker,
  resolveStartupNavigationReady,
  shouldRunStartupGiveUpTimer,
  type StartupBlocker,
} from "./startup-decisions";

/**
 * Milliseconds without a break: an interrupted wait starts over from zero.
 */
const GIVE_UP_MS = 5000;

export interface HostRuntimeBootstrapState {
  /** Why the desktop shell's own daemon could not be started. */
  splashError: string | null;
  /** Starts it again. */
  retry: () => void;
  /** No host came online in time. For good. */
  hasGivenUpWaitingForHost: boolean;
  /** Whether screens beyond the splash may be reached. */
  storeReady: boolean;
  startupBlocker: StartupBlocker;
}

/**
 * Read only where no provider is above: nothing blocks, yet nothing counts as ready.
 */
const BootstrapContext = createContext<HostRuntimeBootstrapState>({
  splashError: null,
  retry: () => {},
  hasGivenUpWaitingForHost: false,
  storeReady: false,
  startupBlocker: { kind: "none" },
});

export function useHostRuntimeBootstrapState(): HostRuntimeBootstrapState {
  return use(BootstrapContext);
}

/**
 * Spares the caller the rest of the state, but not its redraws: a change to any part of the
 * context value redraws it.
 */
export function useStoreReady(): boolean {
  return use(BootstrapContext).storeReady;
}

/** Of the hosts that are connected, the one that has been for longest. */
export function useEarliestOnlineHostServerId(): string | null {
  const store = getHostRuntimeStore();
  return useSyncExternalStore(
    (listener) => {
      // The answer may change with a connection or with the list of hosts, so both are watched,
      // and both must be ended together.
      const stops = [store.subscribeAll(listener), store.subscribeHostList(listener)];
      return () => stops.forEach((stop) => stop());
    },
    () => store.getEarliestOnlineHostServerId(),
  );
}

/**
 * Outside the desktop shell this is false before any settings are loaded.
 */
async function shouldStartBuiltInDaemon(): Promise<boolean> {
  return isDesktopShellRuntime() && (await loadSettingsFromStorage()).manageBuiltInDaemon;
}

const startService = () => getDaemonStartService({ store: getHostRuntimeStore() });

/**
 * Nobody waits for the promise; the outcome comes back through the service's error and running
 * flag. Being outside the component, the function keeps one identity and can be left out of the
 * memo's list below.
 */
function retry(): void {
  void startService().startIfEnabled({ shouldStart: shouldStartBuiltInDaemon });
}

/**
 * Only the yes or no of isWaiting reaches the effect, so redraws with a new callback leave the
 * timer alone. A no clears it, and the next yes waits the full time: after 3000 ms, a host and its
 * loss, another 5000 are needed. Nothing sets hasGivenUp back to false.
 */
function useHasGivenUp(isWaiting: (hasGivenUp: boolean) => boolean): boolean {
  const [hasGivenUp, setHasGivenUp] = useState(false);
  const isTimerOn = isWaiting(hasGivenUp);
  useEffect(() => {
    if (!isTimerOn) return;
    const timer = setTimeout(() => setHasGivenUp(true), GIVE_UP_MS);
    return () => clearTimeout(timer);
  }, [isTimerOn]);
  return hasGivenUp;
}

/** Brings the hosts to life and says how far that is. */
export function HostRuntimeBootstrapProvider({ children }: { children: ReactNode }) {
  useEffect(() => bindHostRuntimeAppState(getHostRuntimeStore(), AppState), []);
  useEffect(() => subscribeNetworkReturn(() => void getHostRuntimeStore().runProbeCycleNow()), []);
  // Gives back no cleanup, so unmounting does not undo the boot. Effects run in the order written,
  // so the store has been told about visibility before it boots.
  useEffect(
    () =>
      startHostRuntimeBootstrap({
        store: getHostRuntimeStore(),
        daemonStartService: startService(),
        shouldStartDaemon: shouldStartBuiltInDaemon,
      }),
    [],
  );

  // Passed as an initializer: asked once, and fixed from then on.
  const [isDesktopRuntime] = useState(isDesktopShellRuntime);
  const anyOnlineHostServerId = useEarliestOnlineHostServerId();
  const service = startService();
  // These methods are handed over without their object, so they must work without "this". React
  // would also subscribe anew if subscribe changed its identity between drawings.
  const daemonStartError = useSyncExternalStore(service.subscribe, service.getLastError);
  const daemonStartIsRunning = useSyncExternalStore(service.subscribe, service.isRunning);
  // Keeps the same object while its inputs stay equal; otherwise the state below would be new on
  // every drawing and redraw all its readers.
  const startupBlocker = useMemo(
    () => resolveStartupBlocker({ isDesktopRuntime, anyOnlineHostServerId, daemonStartIsRunning, daemonStartError }),
    [isDesktopRuntime, anyOnlineHostServerId, daemonStartIsRunning, daemonStartError],
  );
  const hasGivenUpWaitingForHost = useHasGivenUp((hasGivenUp) =>
    shouldRunStartupGiveUpTimer({ startupBlocker, anyOnlineHostServerId, hasGivenUpWaitingForHost: hasGivenUp }),
  );
  const state = useMemo(
    () => ({
      splashError: startupBlocker.kind === "managed-daemon-error" ? startupBlocker.message : null,
      retry,
      hasGivenUpWaitingForHost,
      storeReady: resolveStartupNavigationReady({ startupBlocker }),
      startupBlocker,
    }),
    [startupBlocker, hasGivenUpWaitingForHost],
  );
  return <BootstrapContext value={state}>{children}</BootstrapContext>;
}
