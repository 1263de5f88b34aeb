/*
 * On native, shows a notice and leaves the props besides `browserId` unused.
 */
import type { BrowserPaneProps } from "./browser-pane-props";
import { BrowserUnavailable } from "./browser-unavailable";

export function BrowserPane({ browserId }: BrowserPaneProps) {
  return <BrowserUnavailable browserId={browserId} />;
}
