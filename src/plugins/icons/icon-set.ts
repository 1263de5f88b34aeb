import type { ComponentType } from "react";
import { Listeners } from "@/base/listeners";

export type PluginIconComponent = ComponentType<{ size: number; color: string }>;

const changed = new Listeners();
let icons: Record<string, PluginIconComponent> | null = null;
let loading: Promise<void> | null = null;

/** Brings all icons, once: some 2,000, so only plugins get them. */
export function loadPluginIcons(): Promise<void> {
  loading ??= import("lucide-react-native/icons").then(
    (all) => {
      icons = all;
      changed.call();
    },
    (error: unknown) => {
      loading = null; // The next call tries again.
      throw error;
    },
  );
  return loading;
}

export function subscribePluginIcons(listener: () => void): () => void {
  return changed.add(listener);
}

/** Nothing for a name that does not exist, and for all names until the icons are loaded. */
export function findPluginIcon(name: string): PluginIconComponent | undefined {
  if (!/^[a-z\d]+(-[a-z\d]+)*$/.test(name)) return undefined;
  const key = name.replace(/(?:^|-)([a-z\d])/g, (_, first: string) => first.toUpperCase());
  // Reading an icon makes it, so only this one is read.
  return icons && Object.hasOwn(icons, key) ? icons[key] : undefined;
}

/** For what a plugin registers. */
export function assertPluginIcon(name: string): void {
  if (!findPluginIcon(name)) throw new Error(`Unknown icon: ${name}`);
}
