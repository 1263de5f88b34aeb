import type { Frame, Page } from "playwright-core";
import { findBrowserId } from "./find-browser-id.ts";
import type { BrowserKeyboardPolicy, BrowserShortcutPrefix } from "../src/ui/shortcuts/browser-keyboard-policy.ts";

type PressedKey = Pick<BrowserShortcutPrefix, "alt" | "control" | "meta" | "shift"> & Record<"code" | "key", string>;

interface FrameGlobals {
  /** Gives nothing to frames that belong to no browser tab. */
  desktopKeyPolicy: () => Promise<BrowserKeyboardPolicy | undefined>;
  desktopTakeKeyPolicy?: (policy: BrowserKeyboardPolicy | undefined) => void;
  desktopKey: (key: PressedKey & { repeat: boolean }) => Promise<void>;
}

/**
 * Runs in every frame before its own code, and can therefore use nothing of this file. A key that the app has asked for
 * does not reach the page of the tab.
 */
function watchKeys(): void {
  if (self === top) return;
  const frame = globalThis as unknown as FrameGlobals;
  let policy: BrowserKeyboardPolicy | undefined;
  frame.desktopTakeKeyPolicy = (next) => void (policy = next);
  void frame.desktopKeyPolicy().then(frame.desktopTakeKeyPolicy);

  function handleKey(event: KeyboardEvent): void {
    const { code, key, altKey: alt, ctrlKey: control, metaKey: meta, shiftKey: shift, repeat } = event;
    const digit = code.startsWith("Digit") ? code.slice("Digit".length) : key;
    const says = key.toLowerCase();
    const saysItself = key.length === 1 ? /[a-z[\]{}\\|.,`?/;=+-]/.test(says) : says !== "dead";
    const isInField = document.activeElement?.matches("input, textarea, [contenteditable]");

    /**
     * Matches keys as the app does: by the character that they type, or by their place on the keyboard where no
     * shortcut uses that character.
     */
    function isPressed(wanted: BrowserShortcutPrefix): boolean {
      if (wanted.control !== control || wanted.meta !== meta || wanted.alt !== alt || wanted.shift !== shift)
        return false;
      if ((wanted.repeat === false && repeat) || (wanted.editable === false && isInField)) return false;
      if (wanted.code === "Digit") return /^[1-9]$/.test(digit);
      if (wanted.code.startsWith("Digit")) return wanted.code === `Digit${digit}`;
      if (says === wanted.key || (shift && says === wanted.shiftedKey)) return true;
      if (wanted.code !== code) return false;
      return wanted.key === undefined || (!saysItself && (wanted.codeFallback === true || code.startsWith("Key")));
    }

    const isForApp = policy?.prefixes.some(isPressed);
    // In the middle of a shortcut, what would begin another one may not reach the window either: Ctrl+W would close it.
    if (!isForApp && !policy?.menuPrefixes.some(isPressed)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (isForApp) void frame.desktopKey({ code, key, alt, control, meta, shift, repeat });
  }
  addEventListener("keydown", handleKey, true);
}

/**
 * Hands the keys of browser tabs to the app, as far as it asks for them. A tab is a frame in an element with the tab's
 * id. The returned function takes what the app asks for from now on.
 */
export async function handOverBrowserKeys(page: Page, emit: (name: string, payload: unknown) => void) {
  let policy: BrowserKeyboardPolicy | undefined;
  await page.exposeBinding("desktopKeyPolicy", async ({ frame }) =>
    (await findBrowserId(frame)) ? policy : undefined,
  );
  await page.exposeBinding("desktopKey", async ({ frame }, key: PressedKey) => {
    const browserId = await findBrowserId(frame);
    if (browserId) emit("browser-shortcut-input", { browserId, ...key });
  });
  await page.addInitScript(watchKeys);
  return async (next: BrowserKeyboardPolicy): Promise<void> => {
    policy = next;
    const giveTo = async (frame: Frame) => {
      if (await findBrowserId(frame))
        await frame.evaluate((value) => (globalThis as unknown as FrameGlobals).desktopTakeKeyPolicy?.(value), next);
    };
    await Promise.allSettled(page.frames().map(giveTo)); // Some may be gone by now.
  };
}
