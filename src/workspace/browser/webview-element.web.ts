/** The desktop shell's element for a page of its own process. Until it is attached, its methods are missing or throw. */
export interface WebviewElement extends HTMLElement {
  getWebContentsId?: () => number;
  canGoBack?: () => boolean;
  canGoForward?: () => boolean;
  goBack?: () => void;
  goForward?: () => void;
  reload?: () => void;
  stop?: () => void;
  openDevTools?: () => void;
}
