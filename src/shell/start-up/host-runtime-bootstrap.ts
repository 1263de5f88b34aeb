import type { DaemonStartService, ShouldStart } from "@/host-runtime/desktop-daemon/daemon-start-service";

/** Starts the hosts' connections and then, where that is wanted, the desktop shell's own daemon. */
export function startHostRuntimeBootstrap(options: {
  store: { boot(): Promise<unknown> };
  daemonStartService: Pick<DaemonStartService, "startIfEnabled">;
  shouldStartDaemon: ShouldStart;
}): void {
  const { store, daemonStartService, shouldStartDaemon } = options;
  const booted = store.boot();
  // Asked at once, so that the service counts as running while this is still being decided.
  void daemonStartService.startIfEnabled({
    async shouldStart() {
      await booted;
      return typeof shouldStartDaemon === "boolean" ? shouldStartDaemon : shouldStartDaemon();
    },
  });
}

interface AppStateSource {
  currentState?: string | null | undefined;
  addEventListener(type: "change", listener: (state: string) => void): { remove(): void };
}

/** Tells the hosts' connections whether anyone is looking. Gives back what ends that. */
export function bindHostRuntimeAppState(
  store: { setAppVisible(visible: boolean): void },
  appState: AppStateSource,
): () => void {
  const tell = (state: string | null | undefined) => store.setAppVisible(state === "active");
  const subscription = appState.addEventListener("change", tell);
  tell(appState.currentState);
  return () => subscription.remove();
}
