import { router } from "expo-router";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import {
  buildProjectsSettingsRoute,
  buildSettingsHostSectionRoute,
  buildSettingsRoute,
  type SettingsView,
} from "@/navigation/settings-routes";
import { navigateToLastWorkspace } from "./go-to-workspace";

function resolveParentRoute(view: SettingsView) {
  if (view.kind === "plugin") return buildSettingsHostSectionRoute(view.serverId, "plugins");
  if (view.kind === "project") return buildProjectsSettingsRoute(view.serverId);
  return buildSettingsRoute();
}

/** Back to the page that a settings page belongs to; from the first one to the workspace that was open before. */
export function returnFromSettings(view: SettingsView): void {
  if (view.kind !== "root") router.dismissTo(resolveParentRoute(view));
  else if (!navigateToLastWorkspace()) router.replace(buildOpenProjectRoute());
}
