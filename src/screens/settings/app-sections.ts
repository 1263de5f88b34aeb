/*
 * Holds the table of the app's settings pages and the test whether one of them is offered where
 * the app now runs. An entry joins the slug of a route with an icon and a page that is imported on
 * demand. The table itself is not filtered: whoever shows or opens a section has to ask
 * `isSectionAvailable` about it.
 */
import type { ComponentType } from "react";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { isWeb } from "@/device/platform";
import type { SettingsSectionSlug } from "@/navigation/settings-routes";
import {
  Bell,
  CodeXml,
  Globe,
  Info,
  Keyboard,
  MessageSquare,
  Palette,
  PanelLeft,
  Puzzle,
  Settings,
  Shield,
  SquareTerminal,
  Stethoscope,
} from "@/ui/icons";
import { latePage } from "@/ui/late-page";

/**
 * The import has to stay inside the function given to `latePage`. A static import at the top would
 * load the page's code along with this table.
 */
interface AppSection {
  /**
   * A slug that the routes do not know fails to compile. The other way round nothing is checked: a
   * slug without an entry here goes unnoticed.
   */
  id: SettingsSectionSlug;
  icon: ComponentType<{ size: number; color: string }>;
  /** Draws its sections alone, one below the other. */
  Page: ComponentType<object>;
  /** "desktop": in the desktop window only. "web": in all pages, and not on phones. Left out: everywhere. */
  shell?: "desktop" | "web";
}

/** The app's own settings, in the order of the sidebar. Each has a folder of its own, and its code comes when needed. */
export const appSections: readonly AppSection[] = [
  { id: "general", icon: Settings, Page: latePage(async () => (await import("./general/general-page")).GeneralPage) },
  {
    id: "appearance",
    icon: Palette,
    Page: latePage(async () => (await import("./appearance/appearance-section")).AppearanceSection),
  },
  {
    id: "sidebar",
    icon: PanelLeft,
    Page: latePage(async () => (await import("./sidebar/sidebar-nav-section")).SidebarNavSection),
  },
  { id: "chat", icon: MessageSquare, Page: latePage(async () => (await import("./chat/chat-section")).ChatSection) },
  {
    id: "terminal",
    icon: SquareTerminal,
    Page: latePage(async () => (await import("./terminal/terminal-section")).TerminalSection),
  },
  {
    id: "browser",
    icon: Globe,
    shell: "desktop",
    Page: latePage(async () => (await import("./browser-data/browser-data-section")).BrowserDataSection),
  },
  {
    id: "editor",
    icon: CodeXml,
    shell: "web",
    Page: latePage(async () => (await import("./editor/editor-section")).EditorSection),
  },
  {
    id: "shortcuts",
    icon: Keyboard,
    shell: "desktop",
    Page: latePage(async () => (await import("./shortcuts/keyboard-shortcuts-section")).KeyboardShortcutsSection),
  },
  {
    id: "integrations",
    icon: Puzzle,
    shell: "desktop",
    Page: latePage(async () => (await import("./integrations/integrations-section")).IntegrationsSection),
  },
  {
    id: "notifications",
    icon: Bell,
    shell: "desktop",
    Page: latePage(async () => (await import("./notifications/notifications-section")).DesktopNotificationsSection),
  },
  {
    id: "permissions",
    icon: Shield,
    shell: "desktop",
    Page: latePage(async () => (await import("./permissions/permissions-section")).DesktopPermissionsSection),
  },
  {
    id: "diagnostics",
    icon: Stethoscope,
    Page: latePage(async () => (await import("./diagnostics/diagnostics-section")).DiagnosticsSection),
  },
  { id: "about", icon: Info, Page: latePage(async () => (await import("./about/about-page")).AboutPage) },
];

/**
 * Needs nothing but `shell`. An entry without it, such as "general", passes the last line
 * everywhere, since undefined is not "web". The "editor" entry fails that first half and so
 * depends on `isWeb`. The "browser" entry never gets there: the desktop shell alone decides.
 */
export function isSectionAvailable({ shell }: Pick<AppSection, "shell">): boolean {
  if (shell === "desktop") return isDesktopShellRuntime();
  return shell !== "web" || isWeb;
}
