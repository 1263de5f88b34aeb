import { createElement, useSyncExternalStore } from "react";
import { Puzzle } from "@/ui/icons";
import { findPluginIcon, subscribePluginIcons, type PluginIconComponent } from "./icon-set";

interface Props {
  /** Lucide's, in kebab case. */
  name: string;
  size: number;
  color: string;
}

/** A puzzle piece stands for what is not loaded yet, and for a name that does not exist. */
export function PluginIcon({ name, size, color }: Props) {
  const read = () => findPluginIcon(name);
  return createElement(useSyncExternalStore(subscribePluginIcons, read, read) ?? Puzzle, { size, color });
}

const components = new Map<string, PluginIconComponent>();

/** The icon as a component: the same one for the same name, for ever. Never throws. */
export function resolvePluginIcon(name: string): PluginIconComponent {
  const known = components.get(name);
  if (known) return known;
  const component: PluginIconComponent = ({ size, color }) => <PluginIcon name={name} size={size} color={color} />;
  components.set(name, component);
  return component;
}
