import type { TFunction } from "i18next";
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import type { WorkspaceStatus } from "@/protocol/workspace-records";
import type { WorkspaceTabKind, WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";

export type PanelIcon = ComponentType<{ size: number; color: string }>;

/** How a kind looks whose title never changes. */
export interface PanelPresentation {
  label: (t: TFunction) => string;
  subtitle: (t: TFunction) => string;
  tooltip: (t: TFunction) => string;
  icon: PanelIcon;
}

/** What a tab shows of itself in the row of tabs. */
export interface PanelDescriptor {
  label: string;
  subtitle: string;
  tooltip: string;
  /** "loading" while the title is still to come. */
  titleState: "loading" | "ready";
  icon: PanelIcon;
  statusBucket: WorkspaceStatus | null;
}

interface PanelPlace {
  serverId: string;
  workspaceId: string;
  tabId: string;
}

/** How tabs of one kind are shown. */
export interface PanelRegistration {
  kind: WorkspaceTabKind;
  /** Takes everything from `usePaneContext`. */
  component: ComponentType;
  presentation?: PanelPresentation | undefined;
  /** For a target of this kind. Follows whatever its title depends on. */
  useDescriptor(target: WorkspaceTabTarget, place: PanelPlace): PanelDescriptor;
}

interface PanelOptions<Kind extends WorkspaceTabKind> {
  component: ComponentType;
  /** Needed by kinds without a descriptor of their own, and by those that a new tab offers. */
  presentation?: PanelPresentation;
  useDescriptor?: (target: Extract<WorkspaceTabTarget, { kind: Kind }>, place: PanelPlace) => PanelDescriptor;
}

export function definePanel<Kind extends WorkspaceTabKind>(
  kind: Kind,
  { useDescriptor, ...panel }: PanelOptions<Kind>,
): PanelRegistration {
  if (useDescriptor) return { kind, ...panel, useDescriptor };
  const { presentation } = panel;
  if (!presentation) throw new Error(`Panel ${kind} requires a presentation`);
  return { kind, ...panel, useDescriptor: () => usePresentation(presentation) };
}

function usePresentation({ label, subtitle, tooltip, icon }: PanelPresentation): PanelDescriptor {
  const { t } = useTranslation();
  return { label: label(t), subtitle: subtitle(t), tooltip: tooltip(t), titleState: "ready", icon, statusBucket: null };
}

const registrations = new Map<WorkspaceTabKind, PanelRegistration>();

/** Each feature registers its own panels when the app starts. The last one of a kind holds. */
export function registerPanel(registration: PanelRegistration): void {
  registrations.set(registration.kind, registration);
}

export function getPanelRegistration(kind: WorkspaceTabKind): PanelRegistration {
  const registration = registrations.get(kind);
  if (!registration) throw new Error(`No panel registration for kind: ${kind}`);
  return registration;
}

/** Every kind has hooks of its own: have the kind in the key of the component that calls this. */
export function usePanelDescriptor(target: WorkspaceTabTarget, place: PanelPlace): PanelDescriptor {
  return getPanelRegistration(target.kind).useDescriptor(target, place);
}
