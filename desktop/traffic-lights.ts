import type { DesktopHost } from "../src/device/desktop-bridge.ts";

/**
 * Stands for the buttons that macOS draws over the page. Runs in the page, and can therefore use nothing of this file.
 */
export function drawTrafficLights(): void {
  if (self !== top) return;
  const { desktop } = globalThis as unknown as { desktop: DesktopHost };
  const lights = document.createElement("div");
  lights.id = "traffic-lights";
  lights.style.cssText = "position: fixed; left: 16px; top: 16px; z-index: 9999; display: flex; gap: 8px;";
  for (const color of ["#ff5f57", "#febc2e", "#28c840"]) {
    const light = document.createElement("div");
    light.style.cssText = `width: 12px; height: 12px; border-radius: 6px; background: ${color};`;
    lights.append(light);
  }
  const showOrHide = async () => {
    const isFullscreen = await desktop.window?.getCurrentWindow?.()?.isFullscreen?.();
    lights.style.visibility = isFullscreen ? "hidden" : "visible";
  };
  addEventListener("resize", () => void showOrHide());
  addEventListener("DOMContentLoaded", () => document.documentElement.append(lights));
}
