/*
 * Turns the addresses of the app's own settings into a view for SettingsPage, or into a redirect
 * where another address is the right one. A section's name is first compared with "daemon", which
 * leads on to a host's page; any other name is narrowed to a section that can be shown here.
 */
import { Redirect, useLocalSearchParams } from "expo-router";
import { useEffect } from "react";
import { useLocalDaemonServerIdState } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useHostProfile } from "@/host-runtime/use-hosts";
import {
  buildSettingsHostSectionRoute,
  buildSettingsRoute,
  buildSettingsSectionRoute,
  isSettingsSectionSlug,
  type SettingsSectionSlug,
} from "@/navigation/settings-routes";
import { appSections, isSectionAvailable } from "@/screens/settings/app-sections";
import { useSettingsFrame } from "@/screens/settings/frame/settings-frame-context";
import { SettingsPage } from "@/screens/settings/frame/settings-page";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { HostRouteBootstrapBoundary } from "../start-up/bootstrap-boundary";
import { useHostRuntimeBootstrapState } from "../start-up/bootstrap-provider";
import { StartupSplashScreen } from "../start-up/startup-splash-screen";
import { textOf } from "../text-of";

/** A wide window has the list of pages beside each of them. */
export function SettingsIndexRoute() {
  const isCompact = useIsCompactFormFactor();
  return isCompact ? (
    <SettingsPage view={{ kind: "root" }} />
  ) : (
    <Redirect href={buildSettingsSectionRoute("general")} />
  );
}

/** An address may come from the desktop window, which has more sections than a browser. */
function findSection(slug: string): SettingsSectionSlug {
  // A section has to be both listed and available here. Any other name, such as a misspelt one,
  // ends at "general" and not at an empty page.
  const isThere = appSections.some((section) => section.id === slug && isSectionAvailable(section));
  return isThere && isSettingsSectionSlug(slug) ? slug : "general";
}

export function SettingsSectionRoute() {
  const params = useLocalSearchParams();
  const section = textOf(params["section"]);
  const request = textOf(params["addHost"]);
  const { addHostFor } = useSettingsFrame();
  // Depends on the request and the callback alone, so redrawing the page does not ask again. A new
  // identity of addHostFor would repeat the request.
  useEffect(() => {
    if (request) addHostFor(request);
  }, [addHostFor, request]);
  // Has to come before findSection, which may turn the name into "general". Only this branch waits
  // behind the boundary; the other sections are drawn without it.
  if (section === "daemon") {
    return (
      <HostRouteBootstrapBoundary>
        <SettingsDaemonRedirect />
      </HostRouteBootstrapBoundary>
    );
  }
  return <SettingsPage view={{ kind: "section", section: findSection(section) }} />;
}

/** Leads on to the page of the desktop shell's own daemon. */
function SettingsDaemonRedirect() {
  const bootstrapState = useHostRuntimeBootstrapState();
  const local = useLocalDaemonServerIdState();
  // Hooks must run on every drawing, so this one is called even before the local id is known.
  const host = useHostProfile(local.status === "resolved" ? (local.serverId ?? "") : "");
  // Without this wait the redirect could leave for the general address before the daemon's id has
  // been found.
  if (local.status === "loading") return <StartupSplashScreen bootstrapState={bootstrapState} />;
  return <Redirect href={host ? buildSettingsHostSectionRoute(host.serverId, "host") : buildSettingsRoute()} />;
}
