import { isDesktopShellRuntime } from "./desktop-bridge";
import { getDesktopWindow } from "./desktop-window";

export interface DesktopWindowState {
  isFullscreen: boolean;
  isMaximized: boolean;
}

const RETRIES = 40;
const RETRY_MS = 250;

interface Follower {
  /** The window is there. */
  onFound: () => void;
  /** Called at once, and after every change. */
  onState: (state: DesktopWindowState) => void;
}

/**
 * The shell may put its window into the page some time after the app has started, so it is waited for. Gives back what
 * ends the waiting and the following.
 */
export function followDesktopWindow({ onFound, onState }: Follower): () => void {
  let hasEnded = false;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let unsubscribe: (() => void) | undefined;
  let reads = 0;

  function warn(problem: string, error?: unknown): void {
    if (!hasEnded) console.warn(`[DesktopWindow] ${problem}`, ...(error === undefined ? [] : [error]));
  }

  async function read(): Promise<void> {
    const window = getDesktopWindow();
    const number = ++reads;
    try {
      const [isFullscreen = false, isMaximized = false] = await Promise.all([
        window?.isFullscreen?.(),
        window?.isMaximized?.(),
      ]);
      // While a window is dragged larger the questions overtake each other.
      if (!hasEnded && number === reads) onState({ isFullscreen, isMaximized });
    } catch (error) {
      warn("Failed to read window state", error);
    }
  }

  async function connect(retriesLeft: number): Promise<void> {
    const window = getDesktopWindow();
    const isComplete = window?.isFullscreen !== undefined && window.onResized !== undefined;
    if (isComplete) {
      try {
        const stop = await window.onResized!(() => void read());
        if (hasEnded) return stop();
        unsubscribe = stop;
        onFound();
        return await read();
      } catch (error) {
        warn("Failed to subscribe to resize", error);
      }
    }
    if (hasEnded) return;
    if (retriesLeft > 0) retry = setTimeout(() => void connect(retriesLeft - 1), RETRY_MS);
    else if (!isComplete && isDesktopShellRuntime()) warn("Chrome bridge unavailable; window controls may overlap UI");
  }

  void connect(RETRIES);
  return () => {
    hasEnded = true;
    clearTimeout(retry);
    unsubscribe?.();
  };
}
