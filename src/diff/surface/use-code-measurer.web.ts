import { useCallback, useSyncExternalStore } from "react";
import { createDiffTextMeasurer, type DiffTextMeasurer } from "../model/text-measurer";
import { toCssFont } from "../painting/canvas-2d";
import { useDiffWorkspaceCache } from "./diff-workspace-cache-provider";

function createMeasurer(font: string): DiffTextMeasurer {
  const context = new OffscreenCanvas(1, 1).getContext("2d")!;
  context.font = font;
  return createDiffTextMeasurer((text) => context.measureText(text).width);
}

/** Another one when the font, which may come from afar, has arrived. */
export function useCodeMeasurer(typography: { family: string; size: number }): DiffTextMeasurer {
  const cache = useDiffWorkspaceCache();
  const font = toCssFont(typography);
  const subscribe = useCallback(
    (listener: () => void) => {
      document.fonts.addEventListener("loadingdone", listener);
      // A font that cannot be loaded has others in its place, and measures like them.
      document.fonts.load(font).catch(() => {});
      return () => document.fonts.removeEventListener("loadingdone", listener);
    },
    [font],
  );
  const isThere = useSyncExternalStore(subscribe, () => document.fonts.check(font));
  return cache.getMeasurer(`${font} ${isThere}`, () => createMeasurer(font));
}
