import { useEffect } from "react";
import { View } from "react-native";
import { createStore, useStore } from "zustand";
import { Bot } from "@/ui/icons";
import type { ProviderIcon, ProviderIconProps } from "./provider-icon-props";
import { SvgDrawing } from "./svg-provider-icon";

/** The catalog's drawings: nothing until the first screen that shows one has fetched them, null if that has failed. */
const drawings = createStore<{ byName?: ReadonlyMap<string, string> | null }>()(() => ({}));
let isLoading = false;

async function loadDrawings(): Promise<void> {
  if (isLoading || drawings.getState().byName) return;
  isLoading = true;
  try {
    const { ACP_PROVIDER_ICON_SVGS } = await import("../catalog/provider-icon-svgs");
    drawings.setState({ byName: ACP_PROVIDER_ICON_SVGS });
  } catch (error) {
    console.warn("[ProviderIcons] The logos can't be loaded", error);
    drawings.setState({ byName: null });
  } finally {
    isLoading = false;
  }
}

export function createCatalogIcon(name: string): ProviderIcon {
  function CatalogIcon({ size = 16, color = "currentColor" }: ProviderIconProps) {
    const byName = useStore(drawings, (state) => state.byName);
    useEffect(() => void loadDrawings(), []);
    // It takes its room at once, so that nothing moves when the drawing comes.
    if (byName === undefined) return <View style={{ width: size, height: size }} />;
    const svg = byName?.get(name);
    return svg ? <SvgDrawing svg={svg} size={size} color={color} /> : <Bot size={size} color={color} />;
  }
  CatalogIcon.displayName = `SvgProviderIcon(${name})`;
  return CatalogIcon;
}
