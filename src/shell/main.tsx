/*
 * Connects the parts that work beside the interface, then hands the root component to `start`. The
 * calls run once, in this order, when the module is loaded.
 */
import "./first";
// Sets up the loading of split pieces, so it comes before all that imports one.
import "expo";
import "@/ui/register-themes";
import { announceTab } from "@/device/other-tabs";
import { connectPluginPanels } from "@/plugins/registry/connect-plugin-panels";
import { syncPluginCatalogs } from "@/plugins/running/sync-plugin-catalogs";
import { hydrateLastWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { followSettingsOfOtherTabs } from "@/ui/settings/app-settings";
import { connectBrowserTabs } from "./connect-browser-tabs";
import { endCreateFlows } from "./end-create-flows";
import { migrateFavoritesOnEachHost } from "./migrations/migrate-favorites-on-each-host";
import { offerBrowserTabsToHosts } from "./offer-browser-tabs-to-hosts";
import { RootApp } from "./root-app";
import { start } from "./start";

offerBrowserTabsToHosts();
// Only registers the work; a migration begins when a host reports that it is connected.
migrateFavoritesOnEachHost();
connectPluginPanels();
connectBrowserTabs();
syncPluginCatalogs();
announceTab();
followSettingsOfOtherTabs();
endCreateFlows();
// Not awaited, so the start does not wait for the stored selection to be read.
void hydrateLastWorkspaceSelection();
start(RootApp);
