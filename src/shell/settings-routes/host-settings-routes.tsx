/*
 * Turns the addresses under a host into views for SettingsPage. Each route reads its ids from the
 * address and hands a view to HostSettingsPage, which holds it back until start-up allows it; the
 * index route only redirects.
 */
import { Redirect, useLocalSearchParams } from "expo-router";
import {
  buildSettingsHostSectionRoute,
  buildSettingsRoute,
  normalizeHostSectionSlug,
  normalizeProjectSettingsRouteId,
  type SettingsView,
} from "@/navigation/settings-routes";
import { SettingsPage } from "@/screens/settings/frame/settings-page";
import { HostRouteBootstrapBoundary } from "../start-up/bootstrap-boundary";
import { textOf } from "../text-of";

function HostSettingsPage({ view }: { view: SettingsView }) {
  return (
    <HostRouteBootstrapBoundary>
      <SettingsPage view={view} />
    </HostRouteBootstrapBoundary>
  );
}

export function SettingsHostIndexRoute() {
  // An id of nothing but spaces is trimmed to nothing and leads to the settings' own start.
  const serverId = textOf(useLocalSearchParams()["serverId"]).trim();
  return <Redirect href={serverId ? buildSettingsHostSectionRoute(serverId, "connections") : buildSettingsRoute()} />;
}

export function SettingsHostSectionRoute() {
  const params = useLocalSearchParams();
  const serverId = textOf(params["serverId"]).trim();
  // A name that the normalizer does not accept falls back to "connections", the section that the
  // index route leads to as well.
  const section = normalizeHostSectionSlug(textOf(params["hostSection"])) ?? "connections";
  return <HostSettingsPage view={{ kind: "host", serverId, section }} />;
}

export function SettingsHostProjectsRoute() {
  // Both project routes pass their ids through this normalizer, where the host routes above use
  // textOf and trim. The two must agree with each other, or the list and its detail could name
  // different hosts.
  const serverId = normalizeProjectSettingsRouteId(useLocalSearchParams()["serverId"]);
  return <HostSettingsPage view={{ kind: "host", serverId, section: "projects" }} />;
}

export function SettingsHostProjectDetailRoute() {
  const params = useLocalSearchParams();
  const serverId = normalizeProjectSettingsRouteId(params["serverId"]);
  const projectId = normalizeProjectSettingsRouteId(params["projectId"]);
  return <HostSettingsPage view={{ kind: "project", serverId, projectId }} />;
}

/**
 * The three ids go on just as textOf gives them, without the trimming that the host routes do.
 */
export function PluginSettingsRoute() {
  const params = useLocalSearchParams();
  const serverId = textOf(params["serverId"]);
  const pluginId = textOf(params["pluginId"]);
  const screenId = textOf(params["screenId"]);
  return <HostSettingsPage view={{ kind: "plugin", serverId, pluginId, screenId }} />;
}
