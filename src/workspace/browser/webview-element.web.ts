export interface PageArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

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
  /** Gives what the code gives, or what that resolves with. */
  executeJavaScript?: (code: string) => Promise<unknown>;
  /** What is painted there, in px of the page. */
  capturePage?: (area: PageArea) => Promise<{ toDataURL: () => string }>;
}
