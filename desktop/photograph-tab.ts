import type { Frame } from "playwright-core";

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * As a PNG, in base64. A page that lies out of sight has to come before all else for a moment: nothing is moved for
 * that, or the page would load anew.
 */
export async function photographTab(frame: Frame, area?: Area): Promise<string> {
  const element = await frame.frameElement();
  const size = await element.evaluate((owner) => {
    const view = (owner as HTMLElement).parentElement!;
    const { offsetWidth: width, offsetHeight: height } = view;
    view.dataset["style"] = view.style.cssText;
    view.popover = "manual";
    view.showPopover();
    Object.assign(view.style, { left: "0", top: "0", margin: "0", padding: "0", overflow: "hidden" });
    return { width: Math.min(width, innerWidth), height: Math.min(height, innerHeight) };
  });
  try {
    const { x = 0, y = 0, width = size.width, height = size.height } = area ?? {};
    const clip = {
      x: Math.max(0, x),
      y: Math.max(0, y),
      width: Math.max(1, Math.min(width, size.width - x)),
      height: Math.max(1, Math.min(height, size.height - y)),
    };
    return (await frame.page().screenshot({ clip })).toString("base64");
  } finally {
    await element.evaluate((owner) => {
      const view = (owner as HTMLElement).parentElement!;
      view.hidePopover();
      view.popover = null;
      view.style.cssText = view.dataset["style"] ?? "";
      delete view.dataset["style"];
    });
  }
}
