import type { ComponentType } from "react";

// What the app hands to components that plugins bring. Plugins are written against these, so they only ever grow.

export interface PluginTheme {
  colors: {
    surface0: string;
    surface1: string;
    surface2: string;
    border: string;
    foreground: string;
    foregroundMuted: string;
    accent: string;
    accentForeground: string;
    statusSuccess: string;
    statusWarning: string;
    statusDanger: string;
  };
}

export interface PluginHostInfo {
  /** The server id. */
  id: string;
  label: string;
}

export interface PluginLayout {
  compact: boolean;
  /** "web" also in the desktop window. */
  platform: "web" | "ios" | "android";
}

/** Where the server id is left out, the host is the one that the component is drawn for. */
export interface PluginHostNavigation {
  openAgent: (target: { agentId: string; serverId?: string | null }) => void;
  openWorkspace: (target: { workspaceId: string; serverId?: string | null }) => void;
  /** Only where the app can show pages in tabs. */
  openBrowser?: (target: { url: string; workspaceId: string; serverId?: string | null }) => void;
}

interface PluginProps {
  theme: PluginTheme;
  host: PluginHostInfo;
  layout: PluginLayout;
}

export type PluginSettingsScreenProps = PluginProps;

export interface PluginSurfaceProps extends PluginProps {
  navigation: PluginHostNavigation;
}

export interface PluginWorkspacePanelProps extends PluginSurfaceProps {
  context: "workspace" | "agent";
  workspaceId: string;
  /** For a panel about an agent. */
  agentId?: string;
}

export interface PluginTimelineItemProps extends PluginProps {
  agentId: string;
  timestamp: Date;
  item: { type: "plugin"; kind: string; version: number; data: unknown };
}

export interface PluginButtonProps extends PluginProps {
  workspaceId: string;
  /** For a pill above an agent's composer. */
  agentId?: string;
}
export type PluginButtonIcon = string | ComponentType<PluginButtonProps & { size: number; color: string }>;
