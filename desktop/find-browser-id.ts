import type { Frame } from "playwright-core";

/** The browser tab in which a frame lies; the frames within its page belong to it too. */
export async function findBrowserId(frame: Frame): Promise<string | null> {
  const parent = frame.parentFrame();
  if (!parent) return null;
  if (parent.parentFrame()) return findBrowserId(parent);
  const element = await frame.frameElement();
  return element.evaluate(
    (owner) => (owner as Element).closest("[data-ruvak-browser-id]")?.getAttribute("data-ruvak-browser-id") ?? null,
  );
}
