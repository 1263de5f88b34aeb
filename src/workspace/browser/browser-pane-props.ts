/**
 * The contract that the web and native panes both take.
 */
export interface BrowserPaneProps {
  browserId: string;
  serverId: string;
  workspaceId: string;
  onFocusPane: () => void;
}
