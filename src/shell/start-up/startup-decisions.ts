/*
 * Decides, from plain values and without side effects, what the app shows while it starts. The
 * daemon's state and any online host give a blocker, and the blocker feeds the readiness check,
 * the give-up timer and the route resolution. The route resolution treats the first address and a
 * host's address differently: while waiting, the former shows the splash and the latter renders. A
 * remembered workspace is preferred until it is known to be missing.
 */
import { buildOpenProjectRoute, WELCOME_ROUTE } from "@/navigation/app-routes";
import { buildHostRootRoute, buildHostWorkspaceRoute } from "@/navigation/host-routes";
import type { LastWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace-selection";

/** What keeps the app on its splash. */
export type StartupBlocker =
  | { kind: "none" }
  | { kind: "managed-daemon-starting" }
  | { kind: "managed-daemon-error"; message: string };

const none: StartupBlocker = { kind: "none" };
const starting: StartupBlocker = { kind: "managed-daemon-starting" };

/** Any host that answers is enough to begin with, however the desktop shell's own daemon fares. */
export function resolveStartupBlocker(input: {
  isDesktopRuntime: boolean;
  anyOnlineHostServerId: string | null;
  daemonStartIsRunning: boolean;
  daemonStartError: string | null;
}): StartupBlocker {
  // This comes before the error check, so a failed daemon does not hold up a start that already
  // has an online host.
  if (!input.isDesktopRuntime || input.anyOnlineHostServerId) return none;
  // An empty message falls through as if there were no error, and the running flag then decides.
  if (input.daemonStartError) return { kind: "managed-daemon-error", message: input.daemonStartError };
  return input.daemonStartIsRunning ? starting : none;
}

/** Whether screens beyond the splash may be reached. */
export function resolveStartupNavigationReady({ startupBlocker }: { startupBlocker: StartupBlocker }): boolean {
  // A failed daemon counts as ready too; only a daemon that is still starting holds navigation
  // back.
  return startupBlocker.kind !== "managed-daemon-starting";
}

export function shouldRunStartupGiveUpTimer(input: {
  startupBlocker: StartupBlocker;
  anyOnlineHostServerId: string | null;
  hasGivenUpWaitingForHost: boolean;
}): boolean {
  // Time counts towards giving up only while nothing else explains the wait: a daemon that is
  // starting or has failed keeps the timer off.
  return !input.anyOnlineHostServerId && !input.hasGivenUpWaitingForHost && input.startupBlocker.kind === "none";
}

/** "unknown" until the host's workspaces are there. */
export type WorkspaceSelectionStatus = "exists" | "missing" | "unknown";

export function resolveWorkspaceSelectionStatus(input: {
  hasHydratedWorkspaces: boolean;
  workspaceExists: boolean;
}): WorkspaceSelectionStatus {
  // Existence is asked first, so a workspace that is already known counts before the rest have
  // been hydrated.
  if (input.workspaceExists) return "exists";
  return input.hasHydratedWorkspaces ? "missing" : "unknown";
}

interface RememberedWorkspace {
  workspaceSelection: LastWorkspaceSelection | null;
  workspaceSelectionStatus: WorkspaceSelectionStatus;
}

function getRestorableSelection(remembered: RememberedWorkspace): LastWorkspaceSelection | null {
  // "unknown" keeps the selection, as the workspace may yet turn up; dropping it here would lose
  // the remembered place on every early call.
  return remembered.workspaceSelectionStatus === "missing" ? null : remembered.workspaceSelection;
}

/** Where a host's own address goes on to. */
export function resolveHostIndexRoute({ serverId, ...remembered }: RememberedWorkspace & { serverId: string }) {
  const selection = getRestorableSelection(remembered);
  // A null selection ends here as well, since undefined never equals a server id. A selection of
  // another host is not used.
  if (selection?.serverId !== serverId) return buildOpenProjectRoute();
  return buildHostWorkspaceRoute(serverId, selection.workspaceId);
}

interface StartupState {
  startupBlocker: StartupBlocker;
  hostRegistryStatus: "loading" | "ready";
  /** The saved hosts, in their order. */
  hosts: readonly { serverId: string }[];
  /** A daemon may still be found that was never added, such as the one that serves the page. */
  isLookingForHosts: boolean;
}

interface IndexRouteInput extends StartupState, RememberedWorkspace {
  route: { kind: "index"; pathname: string };
  anyOnlineHostServerId: string | null;
  isWorkspaceSelectionLoaded: boolean;
  hasGivenUpWaitingForHost: boolean;
}

/**
 * This form must stay without anyOnlineHostServerId, because resolveStartupRoute tells the two
 * forms apart by that key.
 */
interface HostRouteInput extends StartupState {
  route: { kind: "host"; serverId: string | null };
}

export type StartupRouteInput = IndexRouteInput | HostRouteInput;

type StartupHref = ReturnType<typeof buildHostRootRoute | typeof buildOpenProjectRoute> | typeof WELCOME_ROUTE;

/** Whether a route shows its own content, the splash, or sends the person elsewhere. */
export type StartupRouteResolution = { kind: "render" } | { kind: "splash" } | { kind: "redirect"; href: StartupHref };

const redirect = (href: StartupHref): StartupRouteResolution => ({ kind: "redirect", href });

export function resolveStartupRoute(input: StartupRouteInput): StartupRouteResolution {
  // A daemon error counts as waiting too, not only a daemon that is starting.
  const isWaiting = input.startupBlocker.kind !== "none" || input.hostRegistryStatus === "loading";
  // The key's presence decides, not its value: an index route with a null online host is still an
  // index route.
  if (!("anyOnlineHostServerId" in input)) return isWaiting ? { kind: "render" } : resolveHostRoute(input);
  return isWaiting ? { kind: "splash" } : resolveIndexRoute(input);
}

function resolveHostRoute({ route, hosts, isLookingForHosts }: HostRouteInput): StartupRouteResolution {
  // While the search goes on, an unlisted host is not turned away, as it may still be found. A
  // null id matches no saved host.
  if (isLookingForHosts || hosts.some(({ serverId }) => serverId === route.serverId)) return { kind: "render" };
  return redirect(hosts[0]?.serverId ? buildOpenProjectRoute() : WELCOME_ROUTE);
}

function resolveIndexRoute(input: IndexRouteInput): StartupRouteResolution {
  const { route, hosts } = input;
  // Both "/" and the empty path are the first address; another path renders its own content.
  if (route.pathname !== "/" && route.pathname !== "") return { kind: "render" };
  if (!input.isWorkspaceSelectionLoaded) return { kind: "splash" };
  const remembered = getRestorableSelection(input)?.serverId;
  const rememberedHost = hosts.find(({ serverId }) => serverId === remembered);
  // The remembered host must still be saved. With hosts "first" and "last", a remembered "last"
  // wins; a remembered "removed" gives way to the online host, and without one to "first".
  const serverId = rememberedHost?.serverId || input.anyOnlineHostServerId || hosts[0]?.serverId;
  if (serverId) return redirect(buildHostRootRoute(serverId));
  // With no host at all, the splash stays only while the search goes on and the wait has not been
  // given up.
  return input.hasGivenUpWaitingForHost || !input.isLookingForHosts ? redirect(WELCOME_ROUTE) : { kind: "splash" };
}
