/** What the app's page and the frames in its browser tabs share with the window that plays the desktop shell. */
export interface WebviewGlobals {
  /** Only for the app itself. */
  desktopTabs: (call: string, args: object) => Promise<unknown>;
  /** Lets a tab's element tell the app of something that has happened to its page. */
  desktopTellTab: (browserId: string, name: string, details: object) => void;
  /** For the pages in the tabs. */
  desktopGuest: (event: "focus" | "title" | "open", text?: string) => Promise<void>;
}

/** What a page in a tab has said in its console. */
export interface GuestGlobals {
  desktopLogs: { level: string; text: string }[];
}

/**
 * Runs in the app's page before its own code, and can therefore use nothing of this file. Puts a sandboxed frame into
 * each guest-page element, and gives it the methods and events that the element has in a real desktop shell.
 */
export function playWebviews(): void {
  if (self !== top) return;
  const page = globalThis as unknown as WebviewGlobals;
  const create = document.createElement.bind(document);
  const idName = "data-ruvak-browser-id";
  let attached = 0;

  function play(view: HTMLElement): void {
    const frame = create("iframe");
    // Not as its own origin: a page with the app's address would reach the app.
    frame.setAttribute("sandbox", "allow-scripts allow-forms");
    frame.style.cssText = "flex: 1; border: 0; background: white;";
    view.append(frame);
    const call = (name: string, args: object = {}) =>
      page.desktopTabs(name, { browserId: view.getAttribute(idName), ...args });

    const addresses: string[] = [];
    let at = -1;
    let contentsId: number | undefined;
    // The browser's own history would take the app back, too.
    const load = (url = "about:blank") => frame.contentWindow?.location.replace(url);
    view.addEventListener("did-navigate", (event) => {
      const { url } = event as Event & { url: string };
      if (addresses[at] !== url) addresses.splice((at += 1), addresses.length, url);
    });
    frame.addEventListener("load", () => void call("loaded"));
    new MutationObserver(() => {
      const url = view.getAttribute("src") ?? "about:blank";
      if (contentsId !== undefined) return load(url);
      contentsId = attached += 1;
      frame.src = url;
      view.dispatchEvent(new Event("did-attach"));
    }).observe(view, { attributeFilter: ["src"] });

    Object.assign(view, {
      getWebContentsId: () => contentsId,
      canGoBack: () => at > 0,
      canGoForward: () => at < addresses.length - 1,
      goBack: () => at > 0 && load(addresses[(at -= 1)]),
      goForward: () => at < addresses.length - 1 && load(addresses[(at += 1)]),
      reload: () => load(addresses[at]),
      focus: () => frame.focus(),
      stop: () => void call("run", { code: "stop()" }).catch(() => {}), // the page has gone by itself
      openDevTools: () => console.info("This window has one set of developer tools for all its pages: press F12."),
      executeJavaScript: (code: string) => call("run", { code }),
      capturePage: async (area?: object) => {
        const picture = await call("photograph", { area });
        return { toDataURL: () => picture };
      },
    });
  }

  document.createElement = (name: string, options?: ElementCreationOptions) => {
    const element = create(name, options);
    if (name === "webview") play(element);
    return element;
  };

  page.desktopTellTab = (browserId, name, details) => {
    const view = [...document.querySelectorAll(`[${idName}]`)].find((each) => each.getAttribute(idName) === browserId);
    view?.dispatchEvent(Object.assign(new Event(name), details));
  };
}

/** The same for the pages in the tabs: they open no windows of their own. */
export function watchGuest(): void {
  if (self === top) return;
  const { desktopGuest } = globalThis as unknown as WebviewGlobals;
  const logs: GuestGlobals["desktopLogs"] = [];
  (globalThis as unknown as GuestGlobals).desktopLogs = logs;
  function keep(level: string, said: unknown[]): void {
    const words = said.map((one) => {
      if (typeof one === "string" || one instanceof Error) return String(one);
      try {
        return JSON.stringify(one);
      } catch {
        return Object.prototype.toString.call(one); // It leads back to itself.
      }
    });
    logs.push({ level, text: words.join(" ") });
    if (logs.length > 500) logs.shift();
  }
  for (const level of ["debug", "log", "info", "warn", "error"] as const) {
    const say = console[level].bind(console);
    console[level] = (...said: unknown[]) => {
      keep(level, said);
      say(...said);
    };
  }
  addEventListener("error", ({ message }) => keep("error", [message]));
  addEventListener("unhandledrejection", ({ reason }) => keep("error", [reason]));
  const openTab = (url: string | URL = "about:blank") => void desktopGuest("open", new URL(url, document.baseURI).href);
  window.open = (url) => {
    openTab(url);
    return null;
  };
  addEventListener("click", (event) => {
    const link = event.target instanceof Element && event.target.closest<HTMLAnchorElement>("a[target=_blank]");
    if (!link || event.defaultPrevented) return;
    event.preventDefault();
    openTab(link.href);
  });
  addEventListener("focus", () => void desktopGuest("focus"));
  addEventListener("DOMContentLoaded", () => {
    const title = document.querySelector("title");
    const changes = new MutationObserver(() => void desktopGuest("title", document.title));
    if (title && self.parent === top) changes.observe(title, { childList: true });
  });
}
