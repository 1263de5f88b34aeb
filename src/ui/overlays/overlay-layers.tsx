import { createContext, use, useLayoutEffect, useMemo, type ReactNode } from "react";

export type OverlayKind = "floating" | "modal";

/** Between two modals there is room for what opens inside the lower one. */
const STEP: Record<OverlayKind, number> = { floating: 1, modal: 100 };

export const OVERLAY_Z = { toast: 1_000_000 };

/** The layer of the overlay that one stands in. */
export const OverlayLayerContext = createContext(0);

/** Makes `layer` the one that overlays opened from inside the children stand above. */
export function OverlayLayerProvider({ layer, children }: { layer: number; children: ReactNode }) {
  return <OverlayLayerContext value={layer}>{children}</OverlayLayerContext>;
}

/** The stacking number for an overlay that opens here: above the one that it opens in. */
export function useOverlayLayer(kind: OverlayKind): number {
  return use(OverlayLayerContext) + STEP[kind];
}

const openLayers: number[] = [];

/** The stacking number of a top-level overlay: while enabled it keeps a place above all that took one before it. */
export function useGlobalWebOverlayLayer(kind: OverlayKind, enabled: boolean): number {
  const layer = useMemo(() => (enabled ? Math.max(0, ...openLayers) + STEP[kind] : 0), [enabled, kind]);
  useLayoutEffect(() => {
    if (layer === 0) return;
    openLayers.push(layer);
    return () => {
      openLayers.splice(openLayers.indexOf(layer), 1);
    };
  }, [layer]);
  return layer;
}
