import { getDesktopHost, type DesktopWindow } from "./desktop-bridge";

export function getDesktopWindow(): DesktopWindow | undefined {
  return getDesktopHost()?.window?.getCurrentWindow?.();
}

/** The person sees whether the window has obeyed; only the log can tell why it has not. */
function order(command: "minimize" | "toggleMaximize" | "close"): void {
  const obey = async () => getDesktopWindow()?.[command]?.();
  obey().catch((error: unknown) => console.warn(`[DesktopWindow] Failed to ${command}`, error));
}

export const minimizeDesktopWindow = () => order("minimize");
export const toggleDesktopMaximize = () => order("toggleMaximize");
export const closeDesktopWindow = () => order("close");

export async function updateDesktopWindowChrome(look: {
  backgroundColor: string;
  trafficLightOffsetY: number;
}): Promise<void> {
  await getDesktopWindow()?.updateChrome?.(look);
}
