import "./first";
// Sets up the loading of split pieces, so it comes before all that imports one.
import "expo";
import "@/ui/register-themes";
import { connectPluginPanels } from "@/plugins/registry/connect-plugin-panels";
import { syncPluginCatalogs } from "@/plugins/running/sync-plugin-catalogs";
import { hydrateLastWorkspaceSelection } from "@/replica/opening-workspaces/go-to-workspace";
import { connectPluginBrowserTabs } from "./connect-plugin-browser-tabs";
import { endCreateFlows } from "./end-create-flows";
import { keepImagesOfMessages } from "./keep-images";
import { migrateFavoritesOnEachHost } from "./migrations/migrate-favorites-on-each-host";
import { offerBrowserTabsToHosts } from "./offer-browser-tabs-to-hosts";
import { resumeMessages } from "./resume-messages";
import { RootApp } from "./root-app";
import { start } from "./start";

offerBrowserTabsToHosts();
migrateFavoritesOnEachHost();
connectPluginPanels();
connectPluginBrowserTabs();
syncPluginCatalogs();
keepImagesOfMessages();
endCreateFlows();
void hydrateLastWorkspaceSelection();
start(RootApp, resumeMessages);
