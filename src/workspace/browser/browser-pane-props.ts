export interface BrowserPaneProps {
  browserId: string;
  workspaceId: string;
  onFocusPane: () => void;
}
