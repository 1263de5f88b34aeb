import { Port } from "@/base/port";

/** Makes a page for a tab that is yet to be opened. Such pages belong to the workspaces, which stand higher. */
export const pluginBrowserTabs = new Port<(page: { initialUrl: string }) => { browserId: string }>();
